// The arena. Each game server has a ranking of players, called the ladder. Players who defeat a better-ranked player
// swap ranks with them.
#include "Contract/Game/BattleData/ArenaRankInput.pb.h"
#include "Contract/Game/BattleData/ArenaRankOutput.pb.h"
#include "sandbox/Bots.h"
#include "sandbox/Fairs.h"
#include "sandbox/Ladder.h"

namespace sandbox {

using namespace qorv::pb::contract::game::battle_data;
using qorv::pb::entity::game::battle_data::ArenaRankRecord;
using qorv::pb::entity::game::market_data::ArenaMarket;
using qorv::pb::entity::game::user_data::Item;

namespace {

constexpr unsigned kClimbers = 60;  // number of bots in each ranking
constexpr unsigned kArenaScore = 17071, kFirstScore = 60;

/// Returns the player ID of the bot that holds this position when a ranking is created.
unsigned climberAt(unsigned place) { return rivals()[place * rivals().size() / kClimbers].playerId; }

auto& placesOf(const CallContext& context) {
    auto& ladders = *context.world.state.mutable_ladders();
    Ladder* ladder = find(ladders, &Ladder::server_id, context.serverId);
    if (!ladder) {
        ladder = ladders.Add();
        ladder->set_server_id(context.serverId);
        for (unsigned place = 0; place < kClimbers; ++place) ladder->add_player_ids(climberAt(place));
    }
    auto& places = *ladder->mutable_player_ids();
    // Replace the lowest-ranked bot with Hector. New players start directly below him, because one of their first mail
    // messages reports that he defeated them. Older saved rankings don't contain him yet, so this is repeated on every
    // call.
    std::replace(places.begin(), places.end(), climberAt(kClimbers - 1), kHectorId);
    const unsigned own = context.player->status().player_id();
    if (std::find(places.begin(), places.end(), own) == places.end()) places.Add(own);
    return places;
}

int placeOf(const CallContext& context, unsigned playerId) {
    const auto& places = placesOf(context);
    return int(std::find(places.begin(), places.end(), playerId) - places.begin());
}

/// Returns how many arena points per minute a position in the ranking earns.
unsigned scoreOf(int place) { return unsigned(std::max(1, (70 - place) / 10)); }

// Each rank from 1 to 1000 has a reward package, which the player with this rank receives once a day. The class IDs of
// the packages are consecutive, in rank order.
constexpr unsigned kFirstPackage = 18001, kPaidRanks = 1000;

bool isPackage(unsigned itemClassId) { return itemClassId - kFirstPackage < kPaidRanks; }

/// Awards the arena points earned since the player's last visit to the arena, for up to one day.
void payScore(const CallContext& context, int place) {
    constexpr std::int64_t kLongest = 24 * 60;
    auto& arena = *context.state->mutable_arena();
    const std::int64_t now = context.world.now(), minutes = std::min((now - arena.paid_at()) / 60, kLongest);
    if (!arena.has_paid_at())
        giveItems(*context.player, kArenaScore, kFirstScore);
    else if (minutes > 0)
        giveItems(*context.player, kArenaScore, unsigned(minutes) * scoreOf(place));
    if (!arena.has_paid_at() || minutes > 0) arena.set_paid_at(now);
}

/// Returns the button that the client shows next to a player in the ranking. Players can challenge the five players
/// ranked directly above them. They can take revenge on Hector and on the player ranked directly below them.
ArenaRankRecord::ButtonType buttonFor(int place, int own, int hector) {
    constexpr int kReach = 5;
    if (place == own) return ArenaRankRecord::REWARD;
    if (place == own + 1 || place == hector) return ArenaRankRecord::REVENGE;
    return place < own && place >= own - kReach ? ArenaRankRecord::CHALLEGE : ArenaRankRecord::INSPECT;
}

ArenaRankRecord recordOf(const CallContext& context, int place, int own, ArenaRankRecord::ButtonType button) {
    const auto player = findAnyPlayer(context.world, context.serverId, placesOf(context)[place]);
    ArenaRankRecord record;
    record.set_rank(unsigned(place) + 1);
    record.set_player_id(placesOf(context)[place]);
    record.set_button_type(button);
    record.set_is_me(place == own);
    record.set_credit_to_gain(scoreOf(place));
    record.set_server_id(context.serverId);
    if (!player) return record;
    record.set_player_name(player->status().name());
    record.set_player_level(player->status().level());
    record.set_hero_class_id(player->status().avatar_class_id());
    record.set_player_vip_level(player->status().vip_level());
    return record;
}

void listRanks(CallContext& context, const ArenaRankInput&, ArenaRankOutput& output) {
    constexpr int kAbove = 7, kBelow = 3, kTop = 10;
    const int own = placeOf(context, context.player->status().player_id()), last = placesOf(context).size() - 1;
    payScore(context, own);
    auto& arena = *context.state->mutable_arena();
    const unsigned rank = unsigned(own) + 1;
    arena.set_best_rank(arena.best_rank() ? std::min(arena.best_rank(), rank) : rank);

    auto& told = *output.mutable_ranks();
    for (int place = 0; place < std::min(kTop, last + 1); ++place)
        *told.add_records_top10() =
            recordOf(context, place, own, place == own ? ArenaRankRecord::REWARD : ArenaRankRecord::INSPECT);
    // Always include Hector, because players can go from their enemy list to the arena to take revenge on him.
    const int hector = placeOf(context, kHectorId);
    for (int place = 0; place <= last; ++place)
        if (place == hector || (place >= own - kAbove && place <= own + kBelow))
            *told.add_records_relative() = recordOf(context, place, own, buttonFor(place, own, hector));
    told.set_history_record(arena.best_rank());
    *told.mutable_market() = marketFor(context, ArenaMarket);
}

}  // namespace

bool isOnLadder(const CallContext& context, unsigned playerId) {
    return placeOf(context, playerId) < placesOf(context).size();
}

void climbOver(const CallContext& context, unsigned playerId) {
    auto& places = placesOf(context);
    const int own = placeOf(context, context.player->status().player_id()), theirs = placeOf(context, playerId);
    if (theirs < own) places.SwapElements(own, theirs);
}

void payRank(const CallContext& context) {
    if (!context.state->arena().has_paid_at()) return;
    const unsigned package = kFirstPackage + unsigned(placeOf(context, context.player->status().player_id()));
    const auto& items = context.world.tables.get<Item::All>().items();
    if (isPackage(package) && find(items, &Item::Information::item_class_id, package))
        giveItems(*context.player, package, 1);
}

void addArena(World& world) { world.handleForPlayer<ArenaRankInput, ArenaRankOutput>("Battle/ArenaRank", listRanks); }

}  // namespace sandbox
