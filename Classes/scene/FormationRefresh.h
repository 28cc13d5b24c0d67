#pragma once
#include "net/contract/Player.h"
#include "panel/ServerCall.h"

namespace qorv::scene {

/// Leaves a scene that can change the attributes of heroes in the formation. If `hasChanged` is true, first requests
/// the heroes' new attributes from the server. If that request fails, the player stays in the scene and can retry.
template <class Scene>
void refreshFormationAndLeave(Scene* scene, bool hasChanged, std::function<void()> leaveScene) {
    using net::remote_api::contract::game::user_data::FormationRefresh;
    if (!hasChanged) return leaveScene();
    const auto leaveAfterResponse = [leaveScene](const auto&) { leaveScene(); };
    panel::callServer<FormationRefresh>(scene, "REFRESHING_FORMATION", leaveAfterResponse, {});
}

}  // namespace qorv::scene
