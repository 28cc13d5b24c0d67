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

/// Suggested names for new players. They are shorter than the limit of eight characters, so that `proposeNames()` can
/// append a number.
constexpr const char* kNames[] = {"帕里斯 || Paris",     "海伦 || Helen",      "卡斯托耳 || Castor", "赫卡柏 || Hecuba",
                                  "普里阿摩斯 || Priam", "达佛涅 || Daphne",   "伊卡洛斯 || Icarus", "狄多 || Dido",
                                  "达蒙 || Damon",       "伊斯墨涅 || Ismene", "珀罗普斯 || Pelops", "提斯柏 || Thisbe",
                                  "透克洛斯 || Teucer",  "俄里翁 || Orion"};

/// Proposes the names that are still available. If all names are taken, appends the number 2 to each one, then 3, and
/// so on.
void proposeNames(CallContext& context, const RandomPlayerNamesGetInput&, RandomPlayerNamesGetOutput& output) {
    auto& names = *output.mutable_player_names()->mutable_names();
    for (unsigned number = 1; names.empty(); ++number) {
        for (const char* const baseName : kNames) {
            const std::string name = context.world.localize(baseName) + (number > 1 ? std::to_string(number) : "");
            if (context.world.isNameTaken(context.serverId, name)) continue;
            names.Add()->set_name(name);
        }
    }
}

void createPlayer(CallContext& context, const PlayerCreateInput& input, PlayerCreateOutput& output) {
    if (context.player)
        return context.fail(output, kInvalidRequest, "你在这里已经有英雄了 || You already have a character here");
    const std::string& name = input.data().player_name();
    const bool isNameAvailable = !name.empty() && !context.world.isNameTaken(context.serverId, name);
    if (isNameAvailable)
        context.world.addPlayer(*context.account, context.serverId, input.data().hero_class_id(), name);
    output.mutable_result()->set_success(isNameAvailable);
}

/// Starts the next of the two tutorial battles, unless the player has already won both. Called each time the player
/// enters the game.
void startBattleTutorial(const Player& player, EventList& events) {
    if (isLevelWon(player, kSecondLevel)) return;
    events.add_events()->set_event(isLevelWon(player, kFirstLevel) ? EventList::FIRST_TIME_CHALLENGE_SECOND_LEVEL
                                                                   : EventList::FIRST_TIME_CHALLENGE_FIRST_LEVEL);
}

/// Restarts the tutorial step that was interrupted when the player left the game.
void resumeTeamTutorial(const CallContext& context, EventList& events) {
    constexpr bool kIsEnteringGame = true;
    Player& player = *context.player;
    const auto& formation = player.formation().queue();
    const bool hasDrawnHero = context.playerState->hero_draws().is_tutorial_done();
    const auto* const firstHero = findHero(player, formation.empty() ? 0 : formation[0]);
    const bool isFirstHeroUnarmed = firstHero && firstHero->equipped_weapon_id() == 0;
    if (isLevelWon(player, kSecondLevel) && !hasDrawnHero && isFirstHeroUnarmed)
        events.add_events()->set_event(EventList::FIRST_TIME_EQUIP_HERO);
    startDrawTutorial(context, events, kIsEnteringGame);
    const auto emptySlotCount = std::count(formation.begin(), formation.end(), 0u);
    const bool hasOnlyOneHero = emptySlotCount == formation.size() - 1;
    if (hasDrawnHero && !context.playerState->is_gift_tutorial_started() && hasOnlyOneHero)
        events.add_events()->set_event(EventList::FIRST_TIME_SET_FORMATION);
    startGiftTutorial(context, events, kIsEnteringGame);
}

void enterGame(CallContext& context, const GameEnterInput&, GameEnterOutput& output) {
    context.account->set_last_server(context.serverId);
    // Apply any outstanding equipment upgrades to the heroes. The client requests this when the player leaves the
    // forge, but the player may have quit the game there.
    applyForgeBonuses(*context.playerState);
    giveLoginReward(context, *output.mutable_events());
    startBattleTutorial(*context.player, *output.mutable_events());
    resumeTeamTutorial(context, *output.mutable_events());
    // Update the affections (attribute boosts from bonds between heroes) now: this response contains the complete
    // player, so the regular update after the handler would be too late.
    updateAffections(*context.player, context.world.tables);
    // Must come last, because the steps above change the player.
    *output.mutable_player() = *context.player;
    context.containsWholePlayer = true;
}

}  // namespace

void registerGameEntryHandlers(World& world) {
    world.registerHandler<RandomPlayerNamesGetInput, RandomPlayerNamesGetOutput>("Config/RandomPlayerNamesGet",
                                                                                 proposeNames);
    world.registerHandler<PlayerCreateInput, PlayerCreateOutput>("UserData/PlayerCreate", createPlayer);
    world.registerPlayerHandler<GameEnterInput, GameEnterOutput>("game/Enter", enterGame);
}

}  // namespace sandbox
