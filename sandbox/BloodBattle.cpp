// The blood battle: three runs a day against a series of opponents. The opponents get stronger with each floor of a
// run (a level in the code) and with the player's own level.
#include "Contract/Game/Activity/BloodBattleAdditionChooseInput.pb.h"
#include "Contract/Game/Activity/BloodBattleAdditionChooseOutput.pb.h"
#include "Contract/Game/Activity/BloodBattleEnterInput.pb.h"
#include "Contract/Game/Activity/BloodBattleEnterOutput.pb.h"
#include "Contract/Game/Activity/BloodBattleFightInput.pb.h"
#include "Contract/Game/Activity/BloodBattleFightOutput.pb.h"
#include "Contract/Game/Activity/BloodBattleRankInput.pb.h"
#include "Contract/Game/Activity/BloodBattleRankOutput.pb.h"
#include "sandbox/Battles.h"
#include "sandbox/Bots.h"

namespace sandbox {

using namespace qorv::pb::contract::game::activity;
using namespace qorv::pb::entity::game::activity;
namespace common = qorv::pb::entity::common;
using qorv::pb::entity::game::battle_data::ArenaRankRecord;
using qorv::pb::entity::game::battle_data::Replay;
using qorv::pb::entity::game::battle_data::Result;
using Status = BloodBattleStatusData;

namespace {

constexpr unsigned kRunsPerDay = 3, kLevelsPerAddition = 3, kLevelsPerBonus = 5;

unsigned levelsUntil(unsigned level, unsigned interval) { return interval - (level - 1) % interval; }

/// Returns how many levels remain until the next reward. Each reward can only be earned once a day, so this skips the
/// rewards from today's earlier runs.
unsigned levelsUntilBonus(const Status& status) {
    const unsigned nextNewLevel = std::max(status.current_level(), status.max_reached_level());
    return nextNewLevel - status.current_level() + levelsUntil(nextNewLevel, kLevelsPerBonus);
}

/// Offers `count` attribute boosts. The larger a boost, the more stars it costs.
void offerAdditions(Status& status, int count) {
    constexpr common::StatusType kTargets[] = {common::ATTACK, common::DEFENSE, common::SPEED, common::INTELLIGENCE};
    status.clear_available_additions();
    for (int i = 0; i < count; ++i) {
        auto& offer = *status.add_available_additions();
        offer.set_target(kTargets[(unsigned(i) + status.current_level()) % std::size(kTargets)]);
        offer.set_addition_percent(unsigned(i + 1) * 5);
        offer.set_consumed_stars(unsigned(i + 1) * 3);
        offer.set_position(ViewPositionType(i));
        offer.set_enabled(true);
    }
}

/// Returns the opponent for this level of the run. At a higher difficulty, the opponent has more and stronger heroes.
Bot opponentAt(const Player& player, unsigned level, common::DifficultyType difficulty) {
    const unsigned strength = common::EASY - difficulty;  // 0 (easy) to 2 (hard)
    const unsigned heroCount = std::min(2 + strength + level / 4, 8u);
    const unsigned heroLevel = std::max(player.status().level() * (30 + 10 * level + 25 * strength) / 100, 1u);
    std::vector<unsigned> heroClassIds;
    for (unsigned i = 0; i < heroCount; ++i) heroClassIds.push_back(1001 + (level * 3 + strength * 5 + i) % 12);
    return {0, "血战守卫 || Blood Battle Guard", player.status().level(), 0, heroClassIds, heroLevel};
}

void listOpponents(Status& status, const Player& player, const Tables& tables) {
    status.clear_challenge_items();
    const unsigned ownHeroCount = unsigned(armyOf(player, tables).fighters.size());
    for (const auto difficulty : {common::HARD, common::MEDIUM, common::EASY}) {
        const Bot opponent = opponentAt(player, status.current_level(), difficulty);
        auto& item = *status.add_challenge_items();
        item.set_type(difficulty);
        item.set_hero_class_id(opponent.heroClassIds.front());
        item.set_avatar_class_id(opponent.heroClassIds.front());
        item.set_attack_member_count(ownHeroCount);
        item.set_defend_member_count(unsigned(opponent.heroClassIds.size()));
    }
}

/// Starts a run. The player can buy boosts with the stars earned on the previous day.
void beginRun(Status& status, unsigned run) {
    status.set_view_type(START);
    status.set_is_batch_over(false);
    status.set_current_batch(run);
    status.set_current_level(1);
    status.set_available_stars(status.yesterday_gained_stars());
    status.clear_current_additions();
    offerAdditions(status, status.yesterday_gained_stars() ? 2 : 0);
}

/// Returns the player's status for today. On a player's first visit, it contains some stars to spend, as if they were
/// earned on the previous day. Players who are new to the game today don't receive these stars.
Status& statusOf(const CallContext& context) {
    constexpr unsigned kFirstStars = 8;
    BloodBattle& battle = *context.playerState->mutable_blood_battle();
    Status& status = *battle.mutable_status();
    const unsigned today = calendarDay(context.world.now());
    if (battle.day() == today) return status;
    const unsigned stars = battle.day()                                 ? status.total_stars()
                           : context.playerState->login_day_count() > 1 ? kFirstStars
                                                                        : 0;
    const unsigned reachedLevel = status.max_reached_level();
    battle.set_day(today);
    status.Clear();
    status.set_yesterday_gained_stars(stars);
    status.set_yesterday_reached_level(reachedLevel);
    status.set_total_times(kRunsPerDay);
    status.set_total_stars(0);
    status.set_max_reached_level(1);
    beginRun(status, 1);
    return status;
}

// --- Rankings

struct Standing {
    unsigned level, stars;
    friend auto operator<=>(const Standing&, const Standing&) = default;
};
Standing standingOf(unsigned position) {
    const unsigned level = std::max(13u, position + 1) - position;
    return {level, level};
}

int teamSizeOf(const Player& player, const Tables& tables) {
    return int(std::clamp<std::size_t>(armyOf(player, tables).fighters.size(), 5, 8));
}

BloodBattleRankData rankingFor(const CallContext& context, int teamSize) {
    constexpr unsigned kListedRivals = 12;
    const Player& player = *context.player;
    const Status& ownStatus = statusOf(context);
    const Standing ownStanding{ownStatus.max_reached_level(), ownStatus.total_stars()};
    const bool isOwnTeamSize = teamSize == teamSizeOf(player, context.world.tables);
    BloodBattleRankData ranking;
    ranking.set_numtype(TeamMemberNumberType(teamSize));
    const auto addRank = [&](const Player::Status& playerStatus, Standing standing,
                             ArenaRankRecord::ButtonType button) {
        ArenaRankRecord& record = *ranking.add_ranks();
        record.set_rank(unsigned(ranking.ranks_size()));
        record.set_player_id(playerStatus.player_id());
        record.set_player_name(playerStatus.name());
        record.set_player_level(playerStatus.level());
        record.set_button_type(button);
        record.set_is_me(button == ArenaRankRecord::REFRESH);
        record.set_hero_class_id(playerStatus.avatar_class_id());
        record.set_max_level(standing.level);
        record.set_max_star(standing.stars);
        record.set_server_id(context.serverId);
    };
    bool isPlayerListed = !isOwnTeamSize;
    for (unsigned position = 0; position < kListedRivals; ++position) {
        const Standing rivalStanding = standingOf(position + unsigned(8 - teamSize));
        if (!isPlayerListed && ownStanding > rivalStanding) {
            addRank(player.status(), ownStanding, ArenaRankRecord::REFRESH);
            isPlayerListed = true;
        }
        const Bot& rival = rivals()[position * 4 + unsigned(8 - teamSize)];
        addRank(playerFor(rival, context.world).status(), rivalStanding, ArenaRankRecord::INSPECT);
    }
    if (!isPlayerListed) addRank(player.status(), ownStanding, ArenaRankRecord::REFRESH);
    return ranking;
}

std::string predictedRank(const CallContext& context) {
    const auto ranking = rankingFor(context, teamSizeOf(*context.player, context.world.tables));
    const auto* const ownRecord = find(ranking.ranks(), &ArenaRankRecord::is_me, true);
    const std::string rank = std::to_string(ownRecord ? ownRecord->rank() : 0);
    return context.world.localize("第 " + rank + " 名 || No. " + rank);
}

// --- Request handlers

template <class Output>
void writeStatus(const CallContext& context, Output& output) {
    Status& status = statusOf(context);
    listOpponents(status, *context.player, context.world.tables);
    status.set_level_to_gain_additions(levelsUntil(status.current_level(), kLevelsPerAddition));
    status.set_level_to_gain_bonus(levelsUntilBonus(status));
    status.set_predicated_rank(predictedRank(context));
    *output.mutable_data()->mutable_status_data() = status;
}

void enterBloodBattle(CallContext& context, const BloodBattleEnterInput&, BloodBattleEnterOutput& output) {
    Status& status = statusOf(context);
    if (status.view_type() == BATCH_END) beginRun(status, status.current_batch() + 1);
    writeStatus(context, output);
}

/// Whether the player's status is from today. If not, the player has to enter the blood battle again, which starts a
/// new run.
bool isStatusFromToday(const CallContext& context) {
    return context.playerState->blood_battle().day() == calendarDay(context.world.now());
}

template <class Output>
void failOutdatedStatus(const CallContext& context, Output& output) {
    context.fail(output, kInvalidRequest,
                 "新的一天开始了，请重新进入血战 || A new day has begun. Please re-enter the Blood Battle");
}

void chooseAddition(CallContext& context, const BloodBattleAdditionChooseInput& input,
                    BloodBattleAdditionChooseOutput& output) {
    if (!isStatusFromToday(context)) return failOutdatedStatus(context, output);
    Status& status = statusOf(context);
    const int position = input.data().choose_position();
    if (position >= status.available_additions_size() ||
        status.available_additions(position).consumed_stars() > status.available_stars())
        return context.fail(output, kInvalidRequest, "星数不足 || Not enough stars");
    const Status::StatusAddition chosen = status.available_additions(position);
    status.set_available_stars(status.available_stars() - chosen.consumed_stars());
    auto* addition = find(*status.mutable_current_additions(), &Status::StatusAddition::target, chosen.target());
    const unsigned previousPercent = addition ? addition->addition_percent() : 0;
    if (!addition) addition = status.add_current_additions();
    *addition = chosen;
    addition->set_addition_percent(previousPercent + chosen.addition_percent());
    status.clear_available_additions();
    status.set_view_type(CHOOSE_OPPONENT);
    writeStatus(context, output);
}

void applyAdditions(Army& army, const Status& status) {
    for (const auto& addition : status.current_additions())
        for (Fighter& fighter : army.fighters) {
            int& value = addition.target() == common::ATTACK    ? fighter.attack
                         : addition.target() == common::DEFENSE ? fighter.defense
                         : addition.target() == common::SPEED   ? fighter.speed
                                                                : fighter.intelligence;
            value += value * int(addition.addition_percent()) / 100;
        }
}

/// Moves the player to the next level after a victory. The reward for a level can only be earned once a day.
void completeLevel(const CallContext& context, Status& status, common::DifficultyType difficulty,
                   BloodBattleData& data) {
    const unsigned level = status.current_level(), stars = unsigned(common::EASY - difficulty) + 1;
    const bool isNewLevel = level >= status.max_reached_level();
    status.set_gained_stars(stars);
    status.set_total_stars(status.total_stars() + stars);
    status.set_available_stars(status.available_stars() + stars);
    status.set_current_level(level + 1);
    status.set_max_reached_level(std::max(status.max_reached_level(), level + 1));
    status.set_view_type(level % kLevelsPerAddition == 0 ? CHOOSE_ADDITION : CHOOSE_OPPONENT);
    offerAdditions(status, level % kLevelsPerAddition == 0 ? 4 : 0);
    if (!isNewLevel || level % kLevelsPerBonus != 0) return;
    for (const auto& [item, count] : {std::pair{kCoin, 400 * level}, {kDiamond, 2 * level}}) {
        auto& loot = *data.add_loots();
        loot.set_looted_type(common::ITEM);
        loot.set_item_class_id(item);
        loot.set_quantity(count);
        giveReward(*context.player, context.world.tables, loot);
    }
}

void fightGuard(CallContext& context, const BloodBattleFightInput& input, BloodBattleFightOutput& output) {
    constexpr unsigned kUnderworldScene = 18003;  // ID of the background scene
    if (!isStatusFromToday(context)) return failOutdatedStatus(context, output);
    Status& status = statusOf(context);
    if (status.view_type() == BATCH_END || status.view_type() == END)
        return context.fail(output, kInvalidRequest, "这一轮已经结束 || This run is over");
    const World& world = context.world;
    const auto difficulty = input.data().difficulty();
    Army army = armyOf(*context.player, world.tables);
    applyAdditions(army, status);
    const Player guard = playerFor(opponentAt(*context.player, status.current_level(), difficulty), world);
    Replay& replay = *output.mutable_replay();
    replay = fight(army, armyOf(guard, world.tables), kUnderworldScene, unsigned(world.now()) + status.current_level());
    replay.set_type(Replay::BLOODY);

    status.set_gained_stars(0);
    status.clear_available_additions();
    if (replay.result().title() >= Result::VICTORY_S) {
        completeLevel(context, status, difficulty, *output.mutable_data());
    } else {
        const bool isLastRun = status.current_batch() >= kRunsPerDay;
        status.set_view_type(isLastRun ? END : BATCH_END);
        status.set_is_batch_over(true);
        if (isLastRun) status.set_current_batch(kRunsPerDay + 1);
    }
    writeStatus(context, output);
}

void listRanks(CallContext& context, const BloodBattleRankInput&, BloodBattleRankOutput& output) {
    for (int teamSize = 5; teamSize <= 8; ++teamSize) *output.add_rank_data() = rankingFor(context, teamSize);
}

}  // namespace

void registerBloodBattleHandlers(World& world) {
    world.registerPlayerHandler<BloodBattleEnterInput, BloodBattleEnterOutput>("BloodBattle/Enter", enterBloodBattle);
    world.registerPlayerHandler<BloodBattleAdditionChooseInput, BloodBattleAdditionChooseOutput>(
        "BloodBattle/AdditionChoose", chooseAddition);
    world.registerPlayerHandler<BloodBattleFightInput, BloodBattleFightOutput>("BloodBattle/Fight", fightGuard);
    world.registerPlayerHandler<BloodBattleRankInput, BloodBattleRankOutput>("BloodBattle/DailyRank", listRanks);
}

}  // namespace sandbox
