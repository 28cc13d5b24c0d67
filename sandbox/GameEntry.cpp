// Creates players and lets them enter a game server.
#include "Contract/Game/Config/RandomPlayerNamesGetInput.pb.h"
#include "Contract/Game/Config/RandomPlayerNamesGetOutput.pb.h"
#include "Contract/Game/Server/GameEnterInput.pb.h"
#include "Contract/Game/Server/GameEnterOutput.pb.h"
#include "Contract/Game/UserData/PlayerCreateInput.pb.h"
#include "Contract/Game/UserData/PlayerCreateOutput.pb.h"
#include "sandbox/Growth.h"
#include "sandbox/Inventory.h"
#include "sandbox/Levels.h"
#include "sandbox/Rewards.h"

namespace sandbox {

using namespace qorv::pb::contract::game::config;
using namespace qorv::pb::contract::game::server;
using namespace qorv::pb::contract::game::user_data;
using qorv::pb::entity::game::event_data::EventList;

namespace {

/// Suggested player names. A name can have up to eight characters, so these leave room for a number.
constexpr const char* kNames[] = {"帕里斯 || Paris",     "海伦 || Helen",      "卡斯托耳 || Castor", "赫卡柏 || Hecuba",
                                  "普里阿摩斯 || Priam", "达佛涅 || Daphne",   "伊卡洛斯 || Icarus", "狄多 || Dido",
                                  "达蒙 || Damon",       "伊斯墨涅 || Ismene", "珀罗普斯 || Pelops", "提斯柏 || Thisbe",
                                  "透克洛斯 || Teucer",  "俄里翁 || Orion"};

/// Proposes names that aren't taken. If all of them are taken, appends the number 2 to each name, then 3, and so on.
void proposeNames(CallContext& context, const RandomPlayerNamesGetInput&, RandomPlayerNamesGetOutput& output) {
    auto& names = *output.mutable_player_names()->mutable_names();
    for (unsigned number = 1; names.empty(); ++number) {
        for (const char* const first : kNames) {
            const std::string name = context.world.text(first) + (number > 1 ? std::to_string(number) : "");
            if (context.world.isNameTaken(context.serverId, name)) continue;
            names.Add()->set_name(name);
        }
    }
}

void createPlayer(CallContext& context, const PlayerCreateInput& input, PlayerCreateOutput& output) {
    if (context.player)
        return context.refuse(output, kNotPossible, "你在这里已经有英雄了 || You already have a character here");
    const std::string& name = input.data().player_name();
    const bool possible = !name.empty() && !context.world.isNameTaken(context.serverId, name);
    if (possible) context.world.addPlayer(*context.account, context.serverId, input.data().hero_class_id(), name);
    output.mutable_result()->set_success(possible);
}

/// Starts the tutorial's first or second battle. This is repeated each time the player enters the game, until both
/// battles are won.
void teachToFight(const Player& player, EventList& events) {
    if (isWon(player, kSecondLevel)) return;
    events.add_events()->set_event(isWon(player, kFirstLevel) ? EventList::FIRST_TIME_CHALLENGE_SECOND_LEVEL
                                                              : EventList::FIRST_TIME_CHALLENGE_FIRST_LEVEL);
}

/// Repeats an unfinished tutorial step for players who left the game in the middle of it.
void teachToBuildATeam(const CallContext& context, EventList& events) {
    Player& player = *context.player;
    const auto& team = player.formation().queue();
    const bool hasDrawn = context.state->hero_draws().is_taught();
    const auto* const first = findHero(player, team.empty() ? 0 : team[0]);
    if (isWon(player, kSecondLevel) && !hasDrawn && first && first->equipped_weapon_id() == 0)
        events.add_events()->set_event(EventList::FIRST_TIME_EQUIP_HERO);
    teachToDraw(context, events, true);
    const bool isAlone = std::count(team.begin(), team.end(), 0u) == team.size() - 1;
    if (hasDrawn && !context.state->is_invited_to_gifts() && isAlone)
        events.add_events()->set_event(EventList::FIRST_TIME_SET_FORMATION);
    teachToTakeGifts(context, events, true);
}

void enterGame(CallContext& context, const GameEnterInput&, GameEnterOutput& output) {
    context.account->set_last_server(context.serverId);
    settleForge(*context.state);  // the player may have left before the latest upgrades were applied to the heroes
    giveLoginReward(context, *output.mutable_events());
    teachToFight(*context.player, *output.mutable_events());
    teachToBuildATeam(context, *output.mutable_events());
    renewBonds(*context.player, context.world.tables);
    *output.mutable_player() = *context.player;
    context.containsWholePlayer = true;
    context.idempotencyKey.clear();
}

}  // namespace

void addGameEntry(World& world) {
    world.handle<RandomPlayerNamesGetInput, RandomPlayerNamesGetOutput>("Config/RandomPlayerNamesGet", proposeNames);
    world.handle<PlayerCreateInput, PlayerCreateOutput>("UserData/PlayerCreate", createPlayer);
    world.handleForPlayer<GameEnterInput, GameEnterOutput>("game/Enter", enterGame);
}

}  // namespace sandbox
