// The arena. Each game server has a ranking of players. Players who defeat a better-ranked player swap ranks with them.
#include "Contract/Game/BattleData/ArenaRankInput.pb.h"
#include "Contract/Game/BattleData/ArenaRankOutput.pb.h"
#include "sandbox/ActivityStates.h"
#include "sandbox/ArenaRanking.h"
#include "sandbox/Bots.h"

namespace sandbox {

using namespace qorv::pb::contract::game::battle_data;
using qorv::pb::entity::game::battle_data::ArenaRankRecord;
using qorv::pb::entity::game::market_data::ArenaMarket;
using qorv::pb::entity::game::user_data::Item;

namespace {

constexpr int kBotsPerLadder = 60;  // number of bots in each ranking
constexpr unsigned kArenaPoint = 17071, kInitialPoints = 60;

/// Returns the player ID of the bot that initially holds this rank.
unsigned initialBotAt(int rank) {
    return rankedBots()[std::size_t(rank - 1) * rankedBots().size() / kBotsPerLadder].playerId;
}

using PlayerIds = google::protobuf::RepeatedField<unsigned>;

/// Returns the server's ranking: the player IDs, best player first. Creates the ranking if there is none. Appends the
/// current player if they aren't ranked yet.
PlayerIds& rankedPlayerIds(const CallContext& context) {
    auto& ladders = *context.world.state.mutable_ladders();
    Ladder* ladder = find(ladders, &Ladder::server_id, context.serverId);
    if (!ladder) {
        ladder = ladders.Add();
        ladder->set_server_id(context.serverId);
        for (int rank = 1; rank <= kBotsPerLadder; ++rank) ladder->add_player_ids(initialBotAt(rank));
    }
    PlayerIds& playerIds = *ladder->mutable_player_ids();
    // Replace the lowest-ranked bot with the bot Hector, so that new players start below him: one of their first mail
    // messages reports that he defeated them. Do this on every call, because older saved rankings don't contain him
    // yet.
    std::replace(playerIds.begin(), playerIds.end(), initialBotAt(kBotsPerLadder), kHectorId);
    const unsigned ownPlayerId = context.player->status().player_id();
    if (std::find(playerIds.begin(), playerIds.end(), ownPlayerId) == playerIds.end()) playerIds.Add(ownPlayerId);
    return playerIds;
}

/// Returns the player's rank, starting at 1 for the best player. If the player isn't in the ranking, returns the last
/// rank plus 1.
int rankOf(const CallContext& context, unsigned playerId) {
    const PlayerIds& playerIds = rankedPlayerIds(context);
    return int(std::find(playerIds.begin(), playerIds.end(), playerId) - playerIds.begin()) + 1;
}
int ownRankOf(const CallContext& context) { return rankOf(context, context.player->status().player_id()); }

/// Returns the number of arena points that a rank earns per minute: from 7 for rank 1 down to 1 for rank 52 and below.
unsigned pointsPerMinute(int rank) { return unsigned(std::max(1, (71 - rank) / 10)); }

/// Awards the arena points earned since the player's last visit to the arena, for at most 24 hours.
void giveArenaPoints(const CallContext& context, int rank) {
    constexpr std::int64_t kMaxMinutes = 24 * 60;
    auto& arena = *context.playerState->mutable_arena();
    const std::int64_t now = context.world.now();
    const bool isFirstVisit = !arena.has_points_given_at();
    if (isFirstVisit) {
        giveItems(*context.player, kArenaPoint, kInitialPoints);
        arena.set_points_given_at(now);
        return;
    }
    const std::int64_t minutes = std::min((now - arena.points_given_at()) / 60, kMaxMinutes);
    if (minutes <= 0) return;
    giveItems(*context.player, kArenaPoint, unsigned(minutes) * pointsPerMinute(rank));
    arena.set_points_given_at(now);
}

/// Returns the button that the client shows next to a player in the ranking. Players can challenge the five players
/// ranked directly above them. They can take revenge on the player directly below them, and on the bot Hector, because
/// every new player receives mail about a defeat by him.
ArenaRankRecord::ButtonType buttonFor(int rank, int ownRank, int hectorRank) {
    constexpr int kChallengeRange = 5;
    if (rank == ownRank) return ArenaRankRecord::REWARD;
    if (rank == ownRank + 1 || rank == hectorRank) return ArenaRankRecord::REVENGE;
    const bool canChallenge = ownRank - kChallengeRange <= rank && rank < ownRank;
    return canChallenge ? ArenaRankRecord::CHALLEGE : ArenaRankRecord::INSPECT;
}

ArenaRankRecord createRankRecord(const CallContext& context, int rank, int ownRank,
                                 ArenaRankRecord::ButtonType button) {
    const unsigned playerId = rankedPlayerIds(context)[rank - 1];
    ArenaRankRecord record;
    record.set_rank(unsigned(rank));
    record.set_player_id(playerId);
    record.set_button_type(button);
    record.set_is_me(rank == ownRank);
    record.set_credit_to_gain(pointsPerMinute(rank));
    record.set_server_id(context.serverId);
    const auto player = findPlayerOrBot(context.world, context.serverId, playerId);
    if (!player) return record;  // the player has been deleted
    record.set_player_name(player->status().name());
    record.set_player_level(player->status().level());
    record.set_hero_class_id(player->status().avatar_class_id());
    record.set_player_vip_level(player->status().vip_level());
    return record;
}

void listRanks(CallContext& context, const ArenaRankInput&, ArenaRankOutput& output) {
    constexpr int kRanksAbove = 7, kRanksBelow = 3, kTopRanks = 10;
    const int ownRank = ownRankOf(context), lastRank = rankedPlayerIds(context).size();
    giveArenaPoints(context, ownRank);
    auto& arena = *context.playerState->mutable_arena();
    const bool isBestRank = arena.best_rank() == 0 || unsigned(ownRank) < arena.best_rank();
    if (isBestRank) arena.set_best_rank(unsigned(ownRank));

    auto& ranks = *output.mutable_ranks();
    for (int rank = 1; rank <= std::min(kTopRanks, lastRank); ++rank) {
        const auto button = rank == ownRank ? ArenaRankRecord::REWARD : ArenaRankRecord::INSPECT;
        *ranks.add_records_top10() = createRankRecord(context, rank, ownRank, button);
    }
    // List Hector even if his rank is far from the player's, because players can go from their enemy list to the arena
    // to take revenge on him.
    const int hectorRank = rankOf(context, kHectorId);
    for (int rank = 1; rank <= lastRank; ++rank) {
        const bool isNearPlayer = ownRank - kRanksAbove <= rank && rank <= ownRank + kRanksBelow;
        if (isNearPlayer || rank == hectorRank)
            *ranks.add_records_relative() =
                createRankRecord(context, rank, ownRank, buttonFor(rank, ownRank, hectorRank));
    }
    ranks.set_history_record(arena.best_rank());
    *ranks.mutable_market() = createMarket(context, ArenaMarket);
}

}  // namespace

bool isRanked(const CallContext& context, unsigned playerId) {
    return rankOf(context, playerId) <= rankedPlayerIds(context).size();
}

void swapRanksIfBetter(const CallContext& context, unsigned opponentId) {
    const int ownRank = ownRankOf(context), opponentRank = rankOf(context, opponentId);
    if (opponentRank < ownRank) rankedPlayerIds(context).SwapElements(ownRank - 1, opponentRank - 1);
}

void giveRankReward(const CallContext& context) {
    // Each rank from 1 to 1000 has a reward package. The class IDs of the packages are consecutive, in rank order.
    constexpr unsigned kFirstPackage = 18001, kRewardedRanks = 1000;
    const bool hasVisitedArena = context.playerState->arena().has_points_given_at();
    if (!hasVisitedArena) return;
    const unsigned rank = unsigned(ownRankOf(context)), packageClassId = kFirstPackage + rank - 1;
    const auto& items = context.world.tables.get<Item::All>().items();
    const bool hasPackage =
        rank <= kRewardedRanks && find(items, &Item::Information::item_class_id, packageClassId) != nullptr;
    if (hasPackage) giveItems(*context.player, packageClassId, 1);
}

void registerArenaHandlers(World& world) {
    world.registerPlayerHandler<ArenaRankInput, ArenaRankOutput>("Battle/ArenaRank", listRanks);
}

}  // namespace sandbox
