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
    auto& formation = *context.player->mutable_formation()->mutable_queue();
    const unsigned heroId = input.data().selected_hero_id(), slotIndex = input.data().position();
    if (!findHero(*context.player, heroId) || slotIndex >= unsigned(formation.size()))
        return context.fail(output, kInvalidRequest, "无法上阵 || This hero can't join your team there");
    const bool isInFormation = std::find(formation.begin(), formation.end(), heroId) != formation.end();
    if (isInFormation)
        return context.fail(output, kInvalidRequest, "这位英雄已经上阵 || This hero is already in your team");
    formation[int(slotIndex)] = heroId;
    // In the tutorial, the player claims a gift after adding a second hero to the formation. Start this step if it is
    // due.
    constexpr bool kIsEnteringGame = false;
    startGiftTutorial(context, *output.mutable_events(), kIsEnteringGame);
}

/// Changes the order of the heroes. The request omits the empty slots at the end of the formation.
void reorderFormation(CallContext& context, const PlayerFormationSetInput& input, PlayerFormationSetOutput& output) {
    constexpr unsigned kEmptySlot = 0;
    auto& formation = *context.player->mutable_formation()->mutable_queue();
    auto newFormation = input.current_formation().queue();
    if (newFormation.size() > formation.size())
        return context.fail(output, kInvalidRequest, "位置不足 || Not enough slots");
    while (newFormation.size() < formation.size()) newFormation.Add(kEmptySlot);
    const bool hasSameHeroes = std::is_permutation(newFormation.begin(), newFormation.end(), formation.begin());
    if (!hasSameHeroes) return context.fail(output, kInvalidRequest, "阵容不符 || Your team has changed");
    formation = newFormation;
}

void inspectFormation(CallContext& context, const FormationInspectInput& input, FormationInspectOutput& output) {
    const auto player = findPlayerOrBot(context.world, context.serverId, input.data().player_id());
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
