#pragma once
#include "net/contract/Player.h"
#include "panel/ServerCall.h"

namespace qorv::scene {

/// Calls `leaveScene` to close a scene in which the player can change the heroes in the formation. If `hasChanged` is
/// true, first asks the server to recalculate the formation. If that request fails, the player stays in the scene and
/// can try again.
template <class Scene>
void refreshFormationAndLeave(Scene* scene, bool hasChanged, std::function<void()> leaveScene) {
    using net::remote_api::contract::game::user_data::FormationRefresh;
    if (!hasChanged) return leaveScene();
    const auto leaveAfterResponse = [leaveScene](const auto&) { leaveScene(); };
    panel::callServer<FormationRefresh>(scene, "REFRESHING_FORMATION", leaveAfterResponse, {});
}

}  // namespace qorv::scene
