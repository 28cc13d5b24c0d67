#pragma once
#include "net/contract/Player.h"
#include "panel/ServerCall.h"

namespace qorv::scene {

/// Leaves a scene in which the player can change the heroes of the formation. If `hasChanged` is true, the server must
/// first recalculate the formation, and `leave` is only called if this request succeeds. Otherwise the player stays in
/// the scene and can try to leave again.
template <class Scene>
void leaveWithFormation(Scene* scene, bool hasChanged, std::function<void()> leave) {
    using net::remote_api::contract::game::user_data::FormationRefresh;
    if (!hasChanged) return leave();
    panel::callServer<FormationRefresh>(scene, "REFRESHING_FORMATION", [leave](const auto&) { leave(); }, {});
}

}  // namespace qorv::scene
