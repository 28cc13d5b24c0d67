#pragma once
#include "Routes.h"
#include "net/contract/Battle.h"
#include "panel/ServerCall.h"

namespace qorv::scene {

/// Shows another player's formation in a new scene on top of `scene`. Pass 0 as `serverId` if the player's server is
/// unknown, as it is for friends.
template <class Scene>
void showPlayerFormation(Scene* scene, std::uint32_t playerId, std::uint32_t serverId) {
    using net::remote_api::contract::game::battle_data::FormationInspect;
    const auto openPreview = [](const auto& response) { routes::pushFormationPreview(response.player()); };
    panel::callServer<FormationInspect>(scene, "GETTING_FORMATION", openPreview, {}, playerId, serverId);
}

}  // namespace qorv::scene
