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

constexpr const char* kAlreadyFriends = "你们已经是好友了 || You're already friends";

/// Creates another player's entry for the list of friends, enemies or search results. The other player's ID is also the
/// friendship ID.
Fellow createFellow(const Player::Status& player, Fellow::Status status) {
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
Fellow::Status friendshipStatus(const CallContext& context, unsigned playerId) {
    constexpr std::int64_t kBotReplySeconds = 20;  // seconds until a bot accepts an invitation
    const auto* const friendship = find(context.playerState->friends(), &Friendship::player_id, playerId);
    if (!friendship) return Fellow::STRANGER;
    const bool isFriendlyBot = findBot(playerId) && playerId % 10 != 0;
    const bool hasBotAccepted = isFriendlyBot && context.world.now() >= friendship->requested_at() + kBotReplySeconds;
    return friendship->is_accepted() || hasBotAccepted ? Fellow::ESTABLISHED : Fellow::REQUESTED;
}

void listFellows(CallContext& context, const FellowListInput&, FellowListOutput& output) {
    for (const Friendship& friendship : context.playerState->friends())
        if (const auto otherPlayer = findPlayerOrBot(context.world, context.serverId, friendship.player_id()))
            *output.add_fellows() =
                createFellow(otherPlayer->status(), friendshipStatus(context, friendship.player_id()));
    const auto addEnemy = [&](unsigned playerId, auto cause) {
        Fellow& enemy = *output.add_enemies();
        enemy = createFellow(createBotStatus(*findBot(playerId), context.world), Fellow::ENEMY);
        enemy.set_enemy_cause_type(cause);
    };
    // Every player has two bots as enemies. Cassandra robbed the player, who can take revenge immediately. Hector
    // defeated the player in the arena, so he is only listed once the player has unlocked the arena.
    if (isFeatureUnlocked(*context.player, context.world.tables, qorv::pb::entity::game::event_data::ARENA))
        addEnemy(kHectorId, Fellow::DefeatedInArena);
    addEnemy(kCassandraId, Fellow::RobSkillFragment);
}

/// Searches for players by level, or by part of their name.
void findPlayers(CallContext& context, const FriendFindInput& input, FriendFindOutput& output) {
    constexpr int kMaxResults = 12;
    const std::string& criteria = input.data().criteria();
    const bool isLevel = criteria.find_first_not_of("0123456789") == std::string::npos;
    const auto addIfMatching = [&](const Player::Status& player) {
        const bool isMatch =
            isLevel ? std::to_string(player.level()) == criteria : player.name().find(criteria) != std::string::npos;
        const bool isCurrentPlayer = player.player_id() == context.player->status().player_id();
        if (isMatch && !isCurrentPlayer && output.candidates_size() < kMaxResults)
            *output.add_candidates() = createFellow(player, friendshipStatus(context, player.player_id()));
    };
    for (const Account& account : context.world.state.accounts())
        for (const PlayerState& state : account.players())
            if (state.server_id() == context.serverId) addIfMatching(state.player().status());
    for (const auto* const list : {&specialBots(), &rankedBots()})
        for (const Bot& bot : *list) addIfMatching(createBotStatus(bot, context.world));
}

void sendFriendRequest(CallContext& context, const FriendshipRequestInput& input, FriendshipRequestOutput& output) {
    const unsigned playerId = input.data().player_id();
    if (!findPlayerOrBot(context.world, context.serverId, playerId))
        return context.fail(output, kInvalidRequest, "找不到这位玩家 || Player not found");
    const Fellow::Status status = friendshipStatus(context, playerId);
    if (status == Fellow::ESTABLISHED) return context.fail(output, kInvalidRequest, kAlreadyFriends);
    if (status == Fellow::REQUESTED) return;  // the other player hasn't answered the earlier request yet
    Friendship& friendship = *context.playerState->add_friends();
    friendship.set_player_id(playerId);
    friendship.set_requested_at(context.world.now());
}

/// Returns the mail message that contains this friend request, or null if there is none. Its field `unknown_id` is the
/// ID of the request.
Message* findFriendRequest(PlayerState& state, unsigned requestId) {
    for (Message& mail : *state.mutable_mails())
        if (mail.type() == FRIEND_REQUEST && mail.unknown_id() == requestId) return &mail;
    return nullptr;
}

/// Accepts or rejects a friend request. The client may answer the same request more than once: the player may have
/// answered it on another device, or an older server version may have stored it as several mail messages.
void answerFriendRequest(CallContext& context, const FriendshipEstablishInput& input,
                         FriendshipEstablishOutput& output) {
    const bool isAccepted = input.data().agree();
    Message* const request =
        context.playerState ? findFriendRequest(*context.playerState, input.data().friendship_id()) : nullptr;
    if (!request) return;  // no error, so that the client marks the request as handled
    auto& friends = *context.playerState->mutable_friends();
    // All friend requests are from the bot Cassandra: requests between real players aren't delivered.
    Friendship* const existingFriendship = find(friends, &Friendship::player_id, kCassandraId);
    if (!isAccepted && existingFriendship && existingFriendship->is_accepted())
        return context.fail(output, kInvalidRequest, kAlreadyFriends);
    request->set_handled(true);
    request->set_handle_method(isAccepted ? ACCEPTED : REJECTED);
    output.mutable_result()->set_success(true);
    output.mutable_result()->set_fellow_name(request->sender_name());
    if (!isAccepted) return;
    Friendship& friendship = existingFriendship ? *existingFriendship : *friends.Add();
    friendship.set_player_id(kCassandraId);
    friendship.set_is_accepted(true);
    friendship.clear_requested_at();
}

void endFriendship(CallContext& context, const FriendshipRemoveInput& input, FriendshipRemoveOutput&) {
    const unsigned friendId = input.data().friendship_id();  // the friendship ID is the other player's ID
    erase(*context.playerState->mutable_friends(), &Friendship::player_id, friendId);
}

}  // namespace

void registerFriendsHandlers(World& world) {
    world.registerPlayerHandler<FellowListInput, FellowListOutput>("Friendship/FellowList", listFellows);
    world.registerPlayerHandler<FriendFindInput, FriendFindOutput>("Friendship/Find", findPlayers);
    world.registerPlayerHandler<FriendshipRequestInput, FriendshipRequestOutput>("Friendship/FriendRequest",
                                                                                 sendFriendRequest);
    world.registerHandler<FriendshipEstablishInput, FriendshipEstablishOutput>("Friendship/Establish",
                                                                               answerFriendRequest);
    world.registerPlayerHandler<FriendshipRemoveInput, FriendshipRemoveOutput>("Friendship/Remove", endFriendship);
}

}  // namespace sandbox
