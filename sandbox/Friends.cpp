// Friends and enemies: searching for players, inviting them, answering their requests, and ending friendships.
#include "Contract/Game/Friendship/FellowListInput.pb.h"
#include "Contract/Game/Friendship/FellowListOutput.pb.h"
#include "Contract/Game/Friendship/FriendFindInput.pb.h"
#include "Contract/Game/Friendship/FriendFindOutput.pb.h"
#include "Contract/Game/Friendship/FriendshipEstablishInput.pb.h"
#include "Contract/Game/Friendship/FriendshipEstablishOutput.pb.h"
#include "Contract/Game/Friendship/FriendshipRemoveInput.pb.h"
#include "Contract/Game/Friendship/FriendshipRemoveOutput.pb.h"
#include "Contract/Game/Friendship/FriendshipRequestInput.pb.h"
#include "Contract/Game/Friendship/FriendshipRequestOutput.pb.h"
#include "Entity/Game/EventData/Feature.pb.h"
#include "sandbox/Bots.h"
#include "sandbox/Growth.h"

namespace sandbox {

using namespace qorv::pb::contract::game::friendship;
using namespace qorv::pb::entity::game::message_data;
using qorv::pb::entity::game::friendship::Fellow;

namespace {

/// Returns another player's entry in a list of friends, enemies or search results. The ID of the friendship is the
/// other player's ID.
Fellow fellowFrom(const Player::Status& player, Fellow::Status status) {
    Fellow fellow;
    fellow.set_friendship_id(player.player_id());
    fellow.set_player_id(player.player_id());
    fellow.set_player_name(player.name());
    fellow.set_avatar_class_id(player.avatar_class_id());
    fellow.set_player_level(player.level());
    fellow.set_player_vip_level(player.vip_level());
    fellow.set_status(status);
    return fellow;
}

/// Returns the status of the player's friendship with another player. Most bots accept an invitation after a short
/// delay.
Fellow::Status statusOf(const CallContext& context, unsigned playerId) {
    constexpr std::int64_t kThinking = 20;  // seconds until a bot accepts an invitation
    const auto* const asked = find(context.state->friends(), &Friendship::player_id, playerId);
    if (!asked) return Fellow::STRANGER;
    const bool agrees = asked->has_agreed() || (findBot(playerId) && playerId % 10 != 0);
    return agrees && context.world.now() >= asked->asked_at() + kThinking ? Fellow::ESTABLISHED : Fellow::REQUESTED;
}

void listFellows(CallContext& context, const FellowListInput&, FellowListOutput& output) {
    for (const Friendship& friendship : context.state->friends())
        if (const auto other = findAnyPlayer(context.world, context.serverId, friendship.player_id()))
            *output.add_fellows() = fellowFrom(other->status(), statusOf(context, friendship.player_id()));
    const auto addEnemy = [&](unsigned playerId, auto cause) {
        Fellow& enemy = *output.add_enemies();
        enemy = fellowFrom(playerFor(*findBot(playerId), context.world).status(), Fellow::ENEMY);
        enemy.set_enemy_cause_type(cause);
    };
    // Every player has two bots as enemies. Cassandra robbed the player, who can take revenge immediately. Hector
    // defeated the player in the arena, so he is only listed once the player has unlocked the arena.
    if (isOpen(*context.player, context.world.tables, qorv::pb::entity::game::event_data::ARENA))
        addEnemy(kHectorId, Fellow::DefeatedInArena);
    addEnemy(kCassandraId, Fellow::RobSkillFragment);
}

/// Searches for players by level, or by part of their name.
void findPlayers(CallContext& context, const FriendFindInput& input, FriendFindOutput& output) {
    constexpr int kMax = 12;
    const std::string& criteria = input.data().criteria();
    const bool isLevel = criteria.find_first_not_of("0123456789") == std::string::npos;
    const auto add = [&](const Player::Status& player) {
        const bool fits =
            isLevel ? std::to_string(player.level()) == criteria : player.name().find(criteria) != std::string::npos;
        const bool isOwn = player.player_id() == context.player->status().player_id();
        if (fits && !isOwn && output.candidates_size() < kMax)
            *output.add_candidates() = fellowFrom(player, statusOf(context, player.player_id()));
    };
    for (const Account& account : context.world.state.accounts())
        for (const PlayerState& state : account.players())
            if (state.server_id() == context.serverId) add(state.player().status());
    for (const auto* const list : {&bots(), &rivals()})
        for (const Bot& bot : *list) add(statusFor(bot, context.world));
}

void invite(CallContext& context, const FriendshipRequestInput& input, FriendshipRequestOutput& output) {
    const unsigned playerId = input.data().player_id();
    if (!findAnyPlayer(context.world, context.serverId, playerId))
        return context.refuse(output, kNotPossible, "找不到这位玩家 || Player not found");
    if (find(context.state->friends(), &Friendship::player_id, playerId)) return;
    Friendship& friendship = *context.state->add_friends();
    friendship.set_player_id(playerId);
    friendship.set_asked_at(context.world.now());
}

Message* findFriendRequest(PlayerState& state, unsigned id) {
    for (Message& mail : *state.mutable_mails())
        if (mail.type() == FRIEND_REQUEST && mail.unknown_id() == id) return &mail;
    return nullptr;
}

/// Handles the player's answer to a friend request. The client may answer the same request more than once: if the first
/// response was lost, or if an older version of the server stored the request as several mail messages.
void answerFriend(CallContext& context, const FriendshipEstablishInput& input, FriendshipEstablishOutput& output) {
    const bool agrees = input.data().agree();
    Message* const request = context.state ? findFriendRequest(*context.state, input.data().friendship_id()) : nullptr;
    if (!request) return;
    auto& friends = *context.state->mutable_friends();
    // Cassandra is the only bot that sends friend requests.
    Friendship* const known = find(friends, &Friendship::player_id, kCassandraId);
    if (!agrees && known && known->has_agreed())
        return context.refuse(output, kNotPossible, "你们已经是好友了 || You're already friends");
    request->set_handled(true);
    request->set_handle_method(agrees ? ACCEPTED : REJECTED);
    output.mutable_result()->set_success(true);
    output.mutable_result()->set_fellow_name(request->sender_name());
    if (!agrees) return;
    Friendship& friendship = known ? *known : *friends.Add();
    friendship.set_player_id(kCassandraId);
    friendship.set_has_agreed(true);
    friendship.clear_asked_at();
}

void part(CallContext& context, const FriendshipRemoveInput& input, FriendshipRemoveOutput&) {
    erase(*context.state->mutable_friends(), &Friendship::player_id, input.data().friendship_id());
}

}  // namespace

void addFriends(World& world) {
    world.handleForPlayer<FellowListInput, FellowListOutput>("Friendship/FellowList", listFellows);
    world.handleForPlayer<FriendFindInput, FriendFindOutput>("Friendship/Find", findPlayers);
    world.handleForPlayer<FriendshipRequestInput, FriendshipRequestOutput>("Friendship/FriendRequest", invite);
    world.handle<FriendshipEstablishInput, FriendshipEstablishOutput>("Friendship/Establish", answerFriend);
    world.handleForPlayer<FriendshipRemoveInput, FriendshipRemoveOutput>("Friendship/Remove", part);
}

}  // namespace sandbox
