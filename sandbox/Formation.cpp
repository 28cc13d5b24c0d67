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

void switchHero(CallContext& context, const HeroSwitchInput& input, HeroSwitchOutput& output) {
    auto& queue = *context.player->mutable_formation()->mutable_queue();
    const unsigned heroId = input.data().selected_hero_id(), place = input.data().position();
    if (!findHero(*context.player, heroId) || place >= unsigned(queue.size()))
        return context.refuse(output, kNotPossible, "无法上阵 || This hero can't join your team there");
    if (std::find(queue.begin(), queue.end(), heroId) != queue.end())
        return context.refuse(output, kNotPossible, "这位英雄已经上阵 || This hero is already in your team");
    queue[int(place)] = heroId;
    teachToTakeGifts(context, *output.mutable_events(), false);
}

/// Changes the order of the heroes. The request omits the empty slots at the end of the formation.
void orderFormation(CallContext& context, const PlayerFormationSetInput& input, PlayerFormationSetOutput& output) {
    auto& queue = *context.player->mutable_formation()->mutable_queue();
    auto wanted = input.current_formation().queue();
    if (wanted.size() > queue.size()) return context.refuse(output, kNotPossible, "位置不足 || Not enough slots");
    while (wanted.size() < queue.size()) wanted.Add(0);
    if (!std::is_permutation(wanted.begin(), wanted.end(), queue.begin()))
        return context.refuse(output, kNotPossible, "阵容不符 || Your team has changed");
    queue = wanted;
}

void inspectFormation(CallContext& context, const FormationInspectInput& input, FormationInspectOutput& output) {
    const auto player = findAnyPlayer(context.world, context.serverId, input.data().player_id());
    if (!player) return context.refuse(output, kNotPossible, "找不到这位玩家 || Player not found");
    *output.mutable_data()->mutable_player() = *player;
}

}  // namespace

void addFormation(World& world) {
    world.handleForPlayer<HeroSwitchInput, HeroSwitchOutput>("UserData/HeroSwitch", switchHero);
    world.handleForPlayer<PlayerFormationSetInput, PlayerFormationSetOutput>("UserData/PlayerFormationSet",
                                                                             orderFormation);
    world.handleForPlayer<FormationInspectInput, FormationInspectOutput>("UserData/FormationInspect", inspectFormation);
}

}  // namespace sandbox
