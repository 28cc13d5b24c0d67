// A look at the team of another player.
#pragma once
#include "Routes.h"
#include "net/contract/Battle.h"
#include "panel/ServerCall.h"

namespace qorv::scene {

/// Over the scene, which comes back afterwards. Friends are asked for with server 0.
template <class Scene>
void lookAtFormation(Scene* scene, std::uint32_t playerId, std::uint32_t serverId) {
    using net::remote_api::contract::game::battle_data::FormationInspect;
    const auto show = [scene](const auto& answer) { routes::pushFormationPreview(scene->ident(), answer.player()); };
    panel::callServer<FormationInspect>(scene, "GETTING_FORMATION", show, {}, playerId, serverId);
}

}  // namespace qorv::scene
