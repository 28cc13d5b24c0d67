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
using Status = BloodBattleStatusData;

namespace {

constexpr unsigned kRunsPerDay = 3, kLevelsPerAddition = 3, kLevelsPerBonus = 5;

/// Returns the number of levels left to win until the next reward. There is one every `interval` levels.
unsigned levelsUntilReward(unsigned level, unsigned interval) { return interval - (level - 1) % interval; }

/// Returns the number of levels left to win until the next item reward. Every fifth level awards items, but only once a
/// day, so this skips rewards that the player has already received today.
unsigned levelsUntilBonus(const Status& status) {
    const unsigned nextNewLevel = std::max(status.current_level(), status.max_reached_level());
    return nextNewLevel - status.current_level() + levelsUntilReward(nextNewLevel, kLevelsPerBonus);
}

/// Replaces the offered additions (attribute boosts) with `count` new ones. Larger boosts cost more stars.
void offerAdditions(Status& status, int count) {
    constexpr common::StatusType kAttributes[] = {common::ATTACK, common::DEFENSE, common::SPEED, common::INTELLIGENCE};
    status.clear_available_additions();
    for (int i = 0; i < count; ++i) {
        auto& addition = *status.add_available_additions();
        addition.set_target(kAttributes[(unsigned(i) + status.current_level()) % std::size(kAttributes)]);
        addition.set_addition_percent(unsigned(i + 1) * 5);
        addition.set_consumed_stars(unsigned(i + 1) * 3);
        addition.set_position(ViewPositionType(i));
        addition.set_enabled(true);
    }
}

/// Returns 0 for easy opponents, 1 for medium and 2 for hard ones.
unsigned strengthOf(common::DifficultyType difficulty) {
    return difficulty == common::EASY ? 0 : difficulty == common::MEDIUM ? 1 : 2;
}

/// Returns the opponent for this level of the run. At a higher difficulty, the opponent has more and stronger heroes.
Bot createOpponent(const Player& player, unsigned level, common::DifficultyType difficulty) {
    const unsigned strength = strengthOf(difficulty);
    const unsigned heroCount = std::min(2 + strength + level / 4, 8u);
    const unsigned heroLevel = std::max(player.status().level() * (30 + 10 * level + 25 * strength) / 100, 1u);
    const std::vector<unsigned> heroClassIds = selectHeroClasses(level * 3 + strength * 5, heroCount);
    return {.playerId = 0,
            .name = "血战守卫 || Blood Battle Guard",
            .level = player.status().level(),
            .vipLevel = 0,
            .heroClassIds = heroClassIds,
            .heroLevel = heroLevel};
}

void writeOpponents(Status& status, const Player& player, const Tables& tables) {
    status.clear_challenge_items();
    const unsigned ownHeroCount = unsigned(armyOf(player, tables).fighters.size());
    for (const auto difficulty : {common::HARD, common::MEDIUM, common::EASY}) {
        const Bot opponent = createOpponent(player, status.current_level(), difficulty);
        auto& challenge = *status.add_challenge_items();
        challenge.set_type(difficulty);
        challenge.set_hero_class_id(opponent.heroClassIds.front());
        challenge.set_avatar_class_id(opponent.heroClassIds.front());
        challenge.set_attack_member_count(ownHeroCount);
        challenge.set_defend_member_count(unsigned(opponent.heroClassIds.size()));
    }
}

/// Starts one of today's runs. The player can buy boosts with the stars earned on the previous day.
void beginRun(Status& status, unsigned runNumber) {
    status.set_view_type(START);
    status.set_is_batch_over(false);
    status.set_current_batch(runNumber);
    status.set_current_level(1);
    status.set_available_stars(status.yesterday_gained_stars());
    status.clear_current_additions();
    offerAdditions(status, status.yesterday_gained_stars() ? 2 : 0);
}

/// Returns the player's status for today. On a new day, starts the first run. On their first visit, players receive
/// some stars to spend, unless they joined the game today.
Status& todaysStatus(const CallContext& context) {
    constexpr unsigned kFirstVisitStars = 8;
    BloodBattle& bloodBattle = *context.playerState->mutable_blood_battle();
    Status& status = *bloodBattle.mutable_status();
    const unsigned today = calendarDay(context.world.now());
    if (bloodBattle.day() == today) return status;
    const bool isFirstVisit = bloodBattle.day() == 0;
    const bool isNewToGame = context.playerState->login_day_count() <= 1;
    const unsigned firstVisitStars = isNewToGame ? 0 : kFirstVisitStars;
    const unsigned previousStars = isFirstVisit ? firstVisitStars : status.total_stars();
    const unsigned previousLevel = status.max_reached_level();
    bloodBattle.set_day(today);
    status.Clear();
    status.set_yesterday_gained_stars(previousStars);
    status.set_yesterday_reached_level(previousLevel);
    status.set_total_times(kRunsPerDay);
    status.set_total_stars(0);
    status.set_max_reached_level(1);
    beginRun(status, 1);
    return status;
}

// --- Rankings

/// A player's result for the ranking, which is sorted by the highest level reached, then by stars.
struct Achievement {
    unsigned level, stars;
    friend auto operator<=>(const Achievement&, const Achievement&) = default;
};
/// Returns a bot's achievement: level 13 for index 0, decreasing to level 1.
Achievement achievementOfBot(unsigned index) {
    const unsigned level = index < 13 ? 13 - index : 1;
    return {.level = level, .stars = level};
}

/// There is one ranking per team size. Teams with fewer than five heroes are ranked with the teams of five.
constexpr int kMinTeamSize = 5, kMaxTeamSize = 8;

int ownTeamSizeOf(const Player& player, const Tables& tables) {
    return std::clamp(int(armyOf(player, tables).fighters.size()), kMinTeamSize, kMaxTeamSize);
}

BloodBattleRankData createRanking(const CallContext& context, int teamSize) {
    constexpr unsigned kListedBots = 12;
    const Player& player = *context.player;
    const Status& ownStatus = todaysStatus(context);
    const Achievement ownAchievement{ownStatus.max_reached_level(), ownStatus.total_stars()};
    const bool isOwnTeamSize = teamSize == ownTeamSizeOf(player, context.world.tables);
    BloodBattleRankData ranking;
    ranking.set_numtype(TeamMemberNumberType(teamSize));
    const auto addRank = [&](const Player::Status& playerStatus, Achievement achievement,
                             ArenaRankRecord::ButtonType button) {
        ArenaRankRecord& record = *ranking.add_ranks();
        record.set_rank(unsigned(ranking.ranks_size()));
        record.set_player_id(playerStatus.player_id());
        record.set_player_name(playerStatus.name());
        record.set_player_level(playerStatus.level());
        record.set_button_type(button);
        record.set_is_me(button == ArenaRankRecord::REFRESH);  // only the player's own entry has this button
        record.set_hero_class_id(playerStatus.avatar_class_id());
        record.set_max_level(achievement.level);
        record.set_max_star(achievement.stars);
        record.set_server_id(context.serverId);
    };
    // List every fourth bot, starting at a different one in each ranking, so that the rankings differ. Bots have lower
    // results in the rankings for smaller teams.
    const unsigned missingHeroes = unsigned(kMaxTeamSize - teamSize);
    bool mustAddPlayer = isOwnTeamSize;
    for (unsigned i = 0; i < kListedBots; ++i) {
        const Achievement botAchievement = achievementOfBot(i + missingHeroes);
        if (mustAddPlayer && ownAchievement > botAchievement) {
            addRank(player.status(), ownAchievement, ArenaRankRecord::REFRESH);
            mustAddPlayer = false;
        }
        const Bot& bot = rankedBots()[i * 4 + missingHeroes];
        addRank(createBotStatus(bot, context.world), botAchievement, ArenaRankRecord::INSPECT);
    }
    if (mustAddPlayer) addRank(player.status(), ownAchievement, ArenaRankRecord::REFRESH);
    return ranking;
}

/// Returns the player's current rank among players with the same team size, as localized text.
std::string predictedRank(const CallContext& context) {
    const auto ranking = createRanking(context, ownTeamSizeOf(*context.player, context.world.tables));
    // The ranking for the player's own team size always contains the player.
    const ArenaRankRecord& ownRecord = *find(ranking.ranks(), &ArenaRankRecord::is_me, true);
    const std::string rank = std::to_string(ownRecord.rank());
    return context.world.localize("第 " + rank + " 名 || No. " + rank);
}

// --- Request handlers

template <class Output>
void writeStatus(const CallContext& context, Output& output) {
    Status& status = todaysStatus(context);
    writeOpponents(status, *context.player, context.world.tables);
    status.set_level_to_gain_additions(levelsUntilReward(status.current_level(), kLevelsPerAddition));
    status.set_level_to_gain_bonus(levelsUntilBonus(status));
    status.set_predicated_rank(predictedRank(context));
    *output.mutable_data()->mutable_status_data() = status;
}

void enterBloodBattle(CallContext& context, const BloodBattleEnterInput&, BloodBattleEnterOutput& output) {
    Status& status = todaysStatus(context);
    const bool isRunOver = status.view_type() == BATCH_END;
    if (isRunOver) beginRun(status, status.current_batch() + 1);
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

/// Adds an attribute boost for the rest of the run. Boosts of the same attribute stack.
void addCurrentAddition(Status& status, const Status::StatusAddition& newAddition) {
    auto* addition = find(*status.mutable_current_additions(), &Status::StatusAddition::target, newAddition.target());
    const unsigned oldPercent = addition ? addition->addition_percent() : 0;
    if (!addition) addition = status.add_current_additions();
    *addition = newAddition;
    addition->set_addition_percent(oldPercent + newAddition.addition_percent());
}

void chooseAddition(CallContext& context, const BloodBattleAdditionChooseInput& input,
                    BloodBattleAdditionChooseOutput& output) {
    if (!isStatusFromToday(context)) return failOutdatedStatus(context, output);
    Status& status = todaysStatus(context);
    const int index = input.data().choose_position();
    const bool isAvailable = index < status.available_additions_size();
    if (!isAvailable || status.available_additions(index).consumed_stars() > status.available_stars())
        return context.fail(output, kInvalidRequest, "星数不足 || Not enough stars");
    const Status::StatusAddition selectedAddition = status.available_additions(index);
    status.set_available_stars(status.available_stars() - selectedAddition.consumed_stars());
    addCurrentAddition(status, selectedAddition);
    status.clear_available_additions();
    status.set_view_type(CHOOSE_OPPONENT);
    writeStatus(context, output);
}

int& attributeOf(Fighter& fighter, common::StatusType attribute) {
    switch (attribute) {
        case common::ATTACK:
            return fighter.attack;
        case common::DEFENSE:
            return fighter.defense;
        case common::SPEED:
            return fighter.speed;
        default:
            return fighter.intelligence;
    }
}

void applyAdditions(Army& army, const Status& status) {
    for (const auto& addition : status.current_additions()) {
        for (Fighter& fighter : army.fighters) {
            int& value = attributeOf(fighter, addition.target());
            value += value * int(addition.addition_percent()) / 100;
        }
    }
}

/// Moves the player to the next level after a victory. Every third level offers new boosts. Every fifth level awards
/// items, but only once a day.
void completeLevel(const CallContext& context, Status& status, common::DifficultyType difficulty,
                   BloodBattleData& data) {
    const unsigned level = status.current_level(), stars = strengthOf(difficulty) + 1;
    const bool isNewLevel = level >= status.max_reached_level();
    status.set_gained_stars(stars);
    status.set_total_stars(status.total_stars() + stars);
    status.set_available_stars(status.available_stars() + stars);
    status.set_current_level(level + 1);
    status.set_max_reached_level(std::max(status.max_reached_level(), level + 1));
    const bool offersAdditions = level % kLevelsPerAddition == 0;
    status.set_view_type(offersAdditions ? CHOOSE_ADDITION : CHOOSE_OPPONENT);
    offerAdditions(status, offersAdditions ? 4 : 0);
    const bool hasBonus = isNewLevel && level % kLevelsPerBonus == 0;
    if (!hasBonus) return;
    for (const auto& [itemClassId, count] : {std::pair{kCoin, 400 * level}, {kDiamond, 2 * level}}) {
        giveItems(*context.player, itemClassId, count);
        *data.add_loots() = createReward(common::ITEM, itemClassId, count);
    }
}

void fightGuard(CallContext& context, const BloodBattleFightInput& input, BloodBattleFightOutput& output) {
    constexpr unsigned kUnderworldScene = 18003;  // ID of the background scene
    if (!isStatusFromToday(context)) return failOutdatedStatus(context, output);
    Status& status = todaysStatus(context);
    const bool isRunOver = status.view_type() == BATCH_END || status.view_type() == END;
    if (isRunOver) return context.fail(output, kInvalidRequest, "这一轮已经结束 || This run is over");
    const World& world = context.world;
    const auto difficulty = input.data().difficulty();
    Army army = armyOf(*context.player, world.tables);
    applyAdditions(army, status);
    const Bot guardBot = createOpponent(*context.player, status.current_level(), difficulty);
    const Player guard = createBotPlayer(guardBot, world);
    Replay& replay = *output.mutable_replay();
    replay = fight(army, armyOf(guard, world.tables), kUnderworldScene, unsigned(world.now()) + status.current_level());
    replay.set_type(Replay::BLOODY);

    status.set_gained_stars(0);
    status.clear_available_additions();
    if (isVictory(replay)) {
        completeLevel(context, status, difficulty, *output.mutable_data());
    } else {
        const bool isLastRun = status.current_batch() >= kRunsPerDay;
        status.set_view_type(isLastRun ? END : BATCH_END);
        status.set_is_batch_over(true);
        // Count the last run as finished, too: the client shows `current_batch - 1` as the number of finished runs.
        if (isLastRun) status.set_current_batch(kRunsPerDay + 1);
    }
    writeStatus(context, output);
}

void listRanks(CallContext& context, const BloodBattleRankInput&, BloodBattleRankOutput& output) {
    for (int teamSize = kMinTeamSize; teamSize <= kMaxTeamSize; ++teamSize)
        *output.add_rank_data() = createRanking(context, teamSize);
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
