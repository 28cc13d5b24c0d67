// Battles between players, and practice battles against the town's sparring partner.
#include "Contract/Game/BattleData/BattleInput.pb.h"
#include "Contract/Game/BattleData/BattleOutput.pb.h"
#include "sandbox/ArenaRanking.h"
#include "sandbox/Battles.h"
#include "sandbox/Bots.h"
#include "sandbox/Shop.h"

namespace sandbox {

using namespace qorv::pb::contract::game::battle_data;
using qorv::pb::entity::game::battle_data::Replay;
using qorv::pb::entity::game::config::ConfigMisc;

namespace {

/// Returns the price, in diamonds, of a battle for a player who has run out of morale, arena challenges or both. Must
/// match the price that the client shows.
unsigned priceOfMissingAttempt(const Player::Status& status, const Tables& tables) {
    const unsigned challengePrice = status.arena_left_challenge_times() == 0 ? priceOf(tables, kChallengeToken) : 0;
    if (status.morale() != 0) return challengePrice;
    const auto* const priceRow =
        findRange(tables.get<ConfigMisc>().morale_reset_fee_config(), status.drum_consumed_times());
    const unsigned moralePriceFactor = priceRow ? priceRow->fee() : 1;
    return challengePrice + moralePriceFactor * priceOf(tables, kDrum);
}

/// Charges the player one point of morale and one arena challenge. If either has run out, the player can pay diamonds
/// instead. Returns false if the player didn't agree to pay diamonds or doesn't have enough.
bool payForFight(const CallContext& context, bool mayUseDiamonds) {
    auto& status = *context.player->mutable_status();
    const bool hasAttempt = status.morale() != 0 && status.arena_left_challenge_times() != 0;
    if (!hasAttempt) {
        if (!mayUseDiamonds) return false;
        const unsigned price = priceOfMissingAttempt(status, context.world.tables);
        const bool hasPaid = removeItems(*context.player, kDiamond, price);
        if (!hasPaid) return false;
    }
    // If a counter has run out, it stays at 0: the player has just paid diamonds instead.
    status.set_morale(std::max(status.morale(), 1u) - 1);
    status.set_arena_left_challenge_times(std::max(status.arena_left_challenge_times(), 1u) - 1);
    return true;
}

/// Computes a battle with the current time as the random seed, so that repeated battles differ.
Replay fightOpponent(const CallContext& context, const Player& opponent) {
    return duel(*context.player, opponent, context.world.tables, unsigned(context.world.now()));
}

/// Returns the player's rewards for a battle. A defeat only earns hero experience.
BattleRewards duelRewards(const Replay& replay, unsigned opponentLevel) {
    if (!isVictory(replay)) return {.heroExperience = 5 + opponentLevel};
    return {.coins = 100 + 20 * opponentLevel, .experience = 10, .heroExperience = 20 + 5 * opponentLevel};
}

/// Adds the arena points that the player earns for a victory.
void addArenaPoints(BattleRewards& rewards) {
    constexpr unsigned kArenaPoint = 17071, kPointsPerVictory = 20;
    *rewards.items.Add() = createReward(qorv::pb::entity::common::ITEM, kArenaPoint, kPointsPerVictory);
}

void fightPlayer(CallContext& context, const BattleInput& input, BattleOutput& output) {
    const unsigned opponentId = input.data().enemy_player_id();
    const auto opponent = findPlayerOrBot(context.world, context.serverId, opponentId);
    if (!opponent || opponentId == context.player->status().player_id())
        return context.fail(output, kInvalidRequest, "找不到对手 || Opponent not found");
    const bool hasPaid = payForFight(context, input.data().use_diamond());
    if (!hasPaid) return context.fail(output, kInvalidRequest, "士气或挑战次数不足 || Not enough morale or challenges");

    Replay& replay = *output.mutable_replay();
    replay = fightOpponent(context, *opponent);
    // Bots don't get a report.
    if (PlayerState* const realOpponent = context.world.findPlayerById(context.serverId, opponentId))
        sendAttackReport(context.world, *realOpponent, *context.player, replay);
    BattleRewards rewards = duelRewards(replay, opponent->status().level());
    if (isVictory(replay) && isRanked(context, opponentId)) {
        swapRanksIfBetter(context, opponentId);
        addArenaPoints(rewards);
    }
    giveBattleRewards(context, rewards, *replay.mutable_result(), *output.mutable_events());
}

/// Handles a practice battle. It costs nothing and has no rewards.
void fightSparringPartner(CallContext& context, const BattleInput&, BattleOutput& output) {
    *output.mutable_replay() =
        fightOpponent(context, *findPlayerOrBot(context.world, context.serverId, kSparringPartnerId));
}

}  // namespace

Replay duel(const Player& attacker, const Player& defender, const Tables& tables, unsigned seed) {
    constexpr unsigned kArenaScene = 18004;  // ID of the background scene
    Replay replay = fight(armyOf(attacker, tables), armyOf(defender, tables), kArenaScene, seed);
    replay.set_type(Replay::ARENA);
    return replay;
}

void registerBattlesHandlers(World& world) {
    world.registerPlayerHandler<BattleInput, BattleOutput>("Battle/fight", fightPlayer);
    world.registerPlayerHandler<BattleInput, BattleOutput>("Fighting/fight", fightSparringPartner);
}

}  // namespace sandbox
