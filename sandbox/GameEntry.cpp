// A player is made, and comes to a game server.
#include "Contract/Game/Config/RandomPlayerNamesGetInput.pb.h"
#include "Contract/Game/Config/RandomPlayerNamesGetOutput.pb.h"
#include "Contract/Game/Server/GameEnterInput.pb.h"
#include "Contract/Game/Server/GameEnterOutput.pb.h"
#include "Contract/Game/UserData/PlayerCreateInput.pb.h"
#include "Contract/Game/UserData/PlayerCreateOutput.pb.h"
#include "sandbox/Levels.h"
#include "sandbox/Rewards.h"

namespace sandbox {

using namespace qorv::pb::contract::game::config;
using namespace qorv::pb::contract::game::server;
using namespace qorv::pb::contract::game::user_data;
using qorv::pb::entity::game::event_data::EventList;

namespace {

void proposeNames(Session& session, const RandomPlayerNamesGetInput&, RandomPlayerNamesGetOutput& output) {
    for (const char* name : {"阿塔兰忒 || Atalanta", "伊阿宋 || Jason", "卡珊德拉 || Cassandra", "帕里斯 || Paris",
                             "赫克托耳 || Hector"}) {
        auto& entry = *output.mutable_player_names()->add_names();
        entry.set_name(session.world.text(name));
        entry.set_gender(true);
    }
}

void createPlayer(Session& session, const PlayerCreateInput& input, PlayerCreateOutput& output) {
    const std::string& name = input.data().player_name();
    const bool possible = !session.player && !name.empty() && !session.world.isNameTaken(session.serverId, name);
    if (possible) session.world.addPlayer(*session.account, session.serverId, input.data().hero_class_id(), name);
    output.mutable_result()->set_success(possible);
}

/// A new player is led through his first two battles, however often he leaves in between.
void teachToFight(const Player& player, EventList& events) {
    if (isWon(player, kSecondLevel)) return;
    events.add_events()->set_event(isWon(player, kFirstLevel) ? EventList::FIRST_TIME_CHALLENGE_SECOND_LEVEL
                                                              : EventList::FIRST_TIME_CHALLENGE_FIRST_LEVEL);
}

void enterGame(Session& session, const GameEnterInput&, GameEnterOutput& output) {
    session.account->set_last_server(session.serverId);
    settleForge(*session.state);  // he may have left the game in the middle of it
    giveLoginReward(session, *output.mutable_events());
    teachToFight(*session.player, *output.mutable_events());
    teachToDraw(session, *output.mutable_events(), true);
    teachToTakeGifts(session, *output.mutable_events(), true);
    *output.mutable_player() = *session.player;
}

}  // namespace

void addGameEntry(World& world) {
    world.handle<RandomPlayerNamesGetInput, RandomPlayerNamesGetOutput>("Config/RandomPlayerNamesGet", proposeNames);
    world.handle<PlayerCreateInput, PlayerCreateOutput>("UserData/PlayerCreate", createPlayer);
    world.handleForPlayer<GameEnterInput, GameEnterOutput>("game/Enter", enterGame);
}

}  // namespace sandbox
