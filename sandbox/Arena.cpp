// The arena. Each game server has a ranking of players, called the ladder. Players who defeat a better-ranked player
// swap ranks with them.
#include "Contract/Game/BattleData/ArenaRankInput.pb.h"
#include "Contract/Game/BattleData/ArenaRankOutput.pb.h"
#include "sandbox/ActivityStates.h"
#include "sandbox/Bots.h"
#include "sandbox/Ladder.h"

namespace sandbox {

using namespace qorv::pb::contract::game::battle_data;
using qorv::pb::entity::game::battle_data::ArenaRankRecord;
using qorv::pb::entity::game::market_data::ArenaMarket;
using qorv::pb::entity::game::user_data::Item;

namespace {

constexpr unsigned kBotsPerLadder = 60;  // number of bots in each ranking
constexpr unsigned kArenaPoint = 17071, kInitialPoints = 60;

/// Returns the player ID of the bot that holds this position when a ranking is created.
unsigned initialBotAt(unsigned position) { return rivals()[position * rivals().size() / kBotsPerLadder].playerId; }

auto& rankedPlayerIds(const CallContext& context) {
    auto& ladders = *context.world.state.mutable_ladders();
    Ladder* ladder = find(ladders, &Ladder::server_id, context.serverId);
    if (!ladder) {
        ladder = ladders.Add();
        ladder->set_server_id(context.serverId);
        for (unsigned position = 0; position < kBotsPerLadder; ++position)
            ladder->add_player_ids(initialBotAt(position));
    }
    auto& playerIds = *ladder->mutable_player_ids();
    // Replace the lowest-ranked bot with Hector. New players start directly below him, because one of their first mail
    // messages reports that he defeated them. Older saved rankings don't contain him yet, so this is repeated on every
    // call.
    std::replace(playerIds.begin(), playerIds.end(), initialBotAt(kBotsPerLadder - 1), kHectorId);
    const unsigned ownPlayerId = context.player->status().player_id();
    if (std::find(playerIds.begin(), playerIds.end(), ownPlayerId) == playerIds.end()) playerIds.Add(ownPlayerId);
    return playerIds;
}

int positionOf(const CallContext& context, unsigned playerId) {
    const auto& playerIds = rankedPlayerIds(context);
    return int(std::find(playerIds.begin(), playerIds.end(), playerId) - playerIds.begin());
}

/// Returns how many arena points per minute a position in the ranking earns.
unsigned pointsPerMinute(int position) { return unsigned(std::max(1, (70 - position) / 10)); }

// Each rank from 1 to 1000 has a reward package, which the player with this rank receives once a day. The class IDs of
// the packages are consecutive, in rank order.
constexpr unsigned kFirstPackage = 18001, kRewardedRanks = 1000;

bool isPackage(unsigned itemClassId) { return itemClassId - kFirstPackage < kRewardedRanks; }

/// Awards the arena points earned since the player's last visit to the arena, for up to one day.
void giveArenaPoints(const CallContext& context, int position) {
    constexpr std::int64_t kMaxMinutes = 24 * 60;
    auto& arena = *context.playerState->mutable_arena();
    const std::int64_t now = context.world.now(), minutes = std::min((now - arena.points_given_at()) / 60, kMaxMinutes);
    if (!arena.has_points_given_at())
        giveItems(*context.player, kArenaPoint, kInitialPoints);
    else if (minutes > 0)
        giveItems(*context.player, kArenaPoint, unsigned(minutes) * pointsPerMinute(position));
    if (!arena.has_points_given_at() || minutes > 0) arena.set_points_given_at(now);
}

/// Returns the button that the client shows next to a player in the ranking. Players can challenge the five players
/// ranked directly above them. They can take revenge on Hector and on the player ranked directly below them.
ArenaRankRecord::ButtonType buttonFor(int position, int ownPosition, int hectorPosition) {
    constexpr int kChallengeRange = 5;
    if (position == ownPosition) return ArenaRankRecord::REWARD;
    if (position == ownPosition + 1 || position == hectorPosition) return ArenaRankRecord::REVENGE;
    return position < ownPosition && position >= ownPosition - kChallengeRange ? ArenaRankRecord::CHALLEGE
                                                                               : ArenaRankRecord::INSPECT;
}

ArenaRankRecord createRankRecord(const CallContext& context, int position, int ownPosition,
                                 ArenaRankRecord::ButtonType button) {
    const auto player = findAnyPlayer(context.world, context.serverId, rankedPlayerIds(context)[position]);
    ArenaRankRecord record;
    record.set_rank(unsigned(position) + 1);
    record.set_player_id(rankedPlayerIds(context)[position]);
    record.set_button_type(button);
    record.set_is_me(position == ownPosition);
    record.set_credit_to_gain(pointsPerMinute(position));
    record.set_server_id(context.serverId);
    if (!player) return record;
    record.set_player_name(player->status().name());
    record.set_player_level(player->status().level());
    record.set_hero_class_id(player->status().avatar_class_id());
    record.set_player_vip_level(player->status().vip_level());
    return record;
}

void listRanks(CallContext& context, const ArenaRankInput&, ArenaRankOutput& output) {
    constexpr int kRanksAbove = 7, kRanksBelow = 3, kTopRanks = 10;
    const int ownPosition = positionOf(context, context.player->status().player_id()),
              lastPosition = rankedPlayerIds(context).size() - 1;
    giveArenaPoints(context, ownPosition);
    auto& arena = *context.playerState->mutable_arena();
    const unsigned rank = unsigned(ownPosition) + 1;
    arena.set_best_rank(arena.best_rank() ? std::min(arena.best_rank(), rank) : rank);

    auto& ranks = *output.mutable_ranks();
    for (int position = 0; position < std::min(kTopRanks, lastPosition + 1); ++position)
        *ranks.add_records_top10() =
            createRankRecord(context, position, ownPosition,
                             position == ownPosition ? ArenaRankRecord::REWARD : ArenaRankRecord::INSPECT);
    // Always include Hector, because players can go from their enemy list to the arena to take revenge on him.
    const int hectorPosition = positionOf(context, kHectorId);
    for (int position = 0; position <= lastPosition; ++position)
        if (position == hectorPosition ||
            (position >= ownPosition - kRanksAbove && position <= ownPosition + kRanksBelow))
            *ranks.add_records_relative() =
                createRankRecord(context, position, ownPosition, buttonFor(position, ownPosition, hectorPosition));
    ranks.set_history_record(arena.best_rank());
    *ranks.mutable_market() = marketFor(context, ArenaMarket);
}

}  // namespace

bool isRanked(const CallContext& context, unsigned playerId) {
    return positionOf(context, playerId) < rankedPlayerIds(context).size();
}

void swapRanksIfBetter(const CallContext& context, unsigned opponentId) {
    auto& playerIds = rankedPlayerIds(context);
    const int ownPosition = positionOf(context, context.player->status().player_id()),
              opponentPosition = positionOf(context, opponentId);
    if (opponentPosition < ownPosition) playerIds.SwapElements(ownPosition, opponentPosition);
}

void giveRankReward(const CallContext& context) {
    if (!context.playerState->arena().has_points_given_at()) return;
    const unsigned packageClassId = kFirstPackage + unsigned(positionOf(context, context.player->status().player_id()));
    const auto& items = context.world.tables.get<Item::All>().items();
    if (isPackage(packageClassId) && find(items, &Item::Information::item_class_id, packageClassId))
        giveItems(*context.player, packageClassId, 1);
}

void registerArenaHandlers(World& world) {
    world.registerPlayerHandler<ArenaRankInput, ArenaRankOutput>("Battle/ArenaRank", listRanks);
}

}  // namespace sandbox
