// The way out of scenes that change those who fight.
#pragma once
#include "net/contract/Player.h"
#include "panel/ServerCall.h"

namespace qorv::scene {

/// `leave` follows at once, or, when a fighter `hasChanged`, once the server has counted the formation anew. While that
/// fails the player stays, and his next way back tries again.
template <class Scene>
void leaveWithFormation(Scene* scene, bool hasChanged, std::function<void()> leave) {
    using net::remote_api::contract::game::user_data::FormationRefresh;
    if (!hasChanged) return leave();
    panel::callServer<FormationRefresh>(scene, "REFRESHING_FORMATION", [leave](const auto&) { leave(); }, {});
}

}  // namespace qorv::scene
