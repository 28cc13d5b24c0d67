// Changes the player's formation and shows the formations of other players.
#include "Contract/Game/BattleData/FormationInspectInput.pb.h"
#include "Contract/Game/BattleData/FormationInspectOutput.pb.h"
#include "Contract/Game/UserData/HeroSwitchInput.pb.h"
#include "Contract/Game/UserData/HeroSwitchOutput.pb.h"
#include "Contract/Game/UserData/PlayerFormationSetInput.pb.h"
#include "Contract/Game/UserData/PlayerFormationSetOutput.pb.h"
#include "sandbox/Bots.h"

namespace sandbox {

using namespace qorv::pb::contract::game::battle_data;
using namespace qorv::pb::contract::game::user_data;

namespace {

void addHeroToFormation(CallContext& context, const HeroSwitchInput& input, HeroSwitchOutput& output) {
    auto& queue = *context.player->mutable_formation()->mutable_queue();
    const unsigned heroId = input.data().selected_hero_id(), slot = input.data().position();
    if (!findHero(*context.player, heroId) || slot >= unsigned(queue.size()))
        return context.fail(output, kInvalidRequest, "无法上阵 || This hero can't join your team there");
    if (std::find(queue.begin(), queue.end(), heroId) != queue.end())
        return context.fail(output, kInvalidRequest, "这位英雄已经上阵 || This hero is already in your team");
    queue[int(slot)] = heroId;
    startGiftTutorial(context, *output.mutable_events(), false);
}

/// Changes the order of the heroes. The request omits the empty slots at the end of the formation.
void reorderFormation(CallContext& context, const PlayerFormationSetInput& input, PlayerFormationSetOutput& output) {
    auto& queue = *context.player->mutable_formation()->mutable_queue();
    auto newQueue = input.current_formation().queue();
    if (newQueue.size() > queue.size()) return context.fail(output, kInvalidRequest, "位置不足 || Not enough slots");
    while (newQueue.size() < queue.size()) newQueue.Add(0);
    if (!std::is_permutation(newQueue.begin(), newQueue.end(), queue.begin()))
        return context.fail(output, kInvalidRequest, "阵容不符 || Your team has changed");
    queue = newQueue;
}

void inspectFormation(CallContext& context, const FormationInspectInput& input, FormationInspectOutput& output) {
    const auto player = findAnyPlayer(context.world, context.serverId, input.data().player_id());
    if (!player) return context.fail(output, kInvalidRequest, "找不到这位玩家 || Player not found");
    *output.mutable_data()->mutable_player() = *player;
}

}  // namespace

void registerFormationHandlers(World& world) {
    world.registerPlayerHandler<HeroSwitchInput, HeroSwitchOutput>("UserData/HeroSwitch", addHeroToFormation);
    world.registerPlayerHandler<PlayerFormationSetInput, PlayerFormationSetOutput>("UserData/PlayerFormationSet",
                                                                                   reorderFormation);
    world.registerPlayerHandler<FormationInspectInput, FormationInspectOutput>("UserData/FormationInspect",
                                                                               inspectFormation);
}

}  // namespace sandbox
