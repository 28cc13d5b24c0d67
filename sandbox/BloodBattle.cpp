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

constexpr unsigned kRuns = 3, kAdditionEvery = 3, kBonusEvery = 5;

unsigned levelsUntil(unsigned level, unsigned every) { return every - (level - 1) % every; }

/// Returns how many levels remain until the next reward. Each reward can only be earned once a day, so this skips the
/// rewards from today's earlier runs.
unsigned levelsUntilBonus(const Status& status) {
    const unsigned newest = std::max(status.current_level(), status.max_reached_level());
    return newest - status.current_level() + levelsUntil(newest, kBonusEvery);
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
    const unsigned members = std::min(2 + strength + level / 4, 8u);
    const unsigned heroLevel = std::max(player.status().level() * (30 + 10 * level + 25 * strength) / 100, 1u);
    std::vector<unsigned> heroes;
    for (unsigned i = 0; i < members; ++i) heroes.push_back(1001 + (level * 3 + strength * 5 + i) % 12);
    return {0, "血战守卫 || Blood Battle Guard", player.status().level(), 0, heroes, heroLevel};
}

void showOpponents(Status& status, const Player& player, const Tables& tables) {
    status.clear_challenge_items();
    const unsigned own = unsigned(armyOf(player, tables).fighters.size());
    for (const auto difficulty : {common::HARD, common::MEDIUM, common::EASY}) {
        const Bot opponent = opponentAt(player, status.current_level(), difficulty);
        auto& item = *status.add_challenge_items();
        item.set_type(difficulty);
        item.set_hero_class_id(opponent.heroClassIds.front());
        item.set_avatar_class_id(opponent.heroClassIds.front());
        item.set_attack_member_count(own);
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
    BloodBattle& battle = *context.state->mutable_blood_battle();
    Status& status = *battle.mutable_status();
    const unsigned today = dayOf(context.world.now());
    if (battle.day() == today) return status;
    const unsigned stars = battle.day() ? status.total_stars() : context.state->login_days() > 1 ? kFirstStars : 0;
    const unsigned reached = status.max_reached_level();
    battle.set_day(today);
    status.Clear();
    status.set_yesterday_gained_stars(stars);
    status.set_yesterday_reached_level(reached);
    status.set_total_times(kRuns);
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
Standing standingOf(unsigned place) {
    const unsigned level = std::max(13u, place + 1) - place;
    return {level, level};
}

int teamSizeOf(const Player& player, const Tables& tables) {
    return int(std::clamp<std::size_t>(armyOf(player, tables).fighters.size(), 5, 8));
}

BloodBattleRankData rankingFor(const CallContext& context, int size) {
    constexpr unsigned kPlaces = 12;
    const Player& player = *context.player;
    const Status& status = statusOf(context);
    const Standing own{status.max_reached_level(), status.total_stars()};
    const bool isOwnList = size == teamSizeOf(player, context.world.tables);
    BloodBattleRankData ranking;
    ranking.set_numtype(TeamMemberNumberType(size));
    const auto add = [&](const Player::Status& who, Standing standing, ArenaRankRecord::ButtonType button) {
        ArenaRankRecord& record = *ranking.add_ranks();
        record.set_rank(unsigned(ranking.ranks_size()));
        record.set_player_id(who.player_id());
        record.set_player_name(who.name());
        record.set_player_level(who.level());
        record.set_button_type(button);
        record.set_is_me(button == ArenaRankRecord::REFRESH);
        record.set_hero_class_id(who.avatar_class_id());
        record.set_max_level(standing.level);
        record.set_max_star(standing.stars);
        record.set_server_id(context.serverId);
    };
    bool isListed = !isOwnList;
    for (unsigned place = 0; place < kPlaces; ++place) {
        const Standing theirs = standingOf(place + unsigned(8 - size));
        if (!isListed && own > theirs) {
            add(player.status(), own, ArenaRankRecord::REFRESH);
            isListed = true;
        }
        const Bot& rival = rivals()[place * 4 + unsigned(8 - size)];
        add(playerFor(rival, context.world).status(), theirs, ArenaRankRecord::INSPECT);
    }
    if (!isListed) add(player.status(), own, ArenaRankRecord::REFRESH);
    return ranking;
}

std::string predictedRank(const CallContext& context) {
    const auto ranking = rankingFor(context, teamSizeOf(*context.player, context.world.tables));
    const auto* const own = find(ranking.ranks(), &ArenaRankRecord::is_me, true);
    const std::string rank = std::to_string(own ? own->rank() : 0);
    return context.world.text("第 " + rank + " 名 || No. " + rank);
}

// --- Request handlers

template <class Output>
void tell(const CallContext& context, Output& output) {
    Status& status = statusOf(context);
    showOpponents(status, *context.player, context.world.tables);
    status.set_level_to_gain_additions(levelsUntil(status.current_level(), kAdditionEvery));
    status.set_level_to_gain_bonus(levelsUntilBonus(status));
    status.set_predicated_rank(predictedRank(context));
    *output.mutable_data()->mutable_status_data() = status;
}

void enter(CallContext& context, const BloodBattleEnterInput&, BloodBattleEnterOutput& output) {
    Status& status = statusOf(context);
    if (status.view_type() == BATCH_END) beginRun(status, status.current_batch() + 1);
    tell(context, output);
}

/// Whether the player's status is from today. If not, the player has to enter the blood battle again, which starts a
/// new run.
bool isOfToday(const CallContext& context) { return context.state->blood_battle().day() == dayOf(context.world.now()); }

template <class Output>
void refuseYesterday(const CallContext& context, Output& output) {
    context.refuse(output, kNotPossible,
                   "新的一天开始了，请重新进入血战 || A new day has begun. Please re-enter the Blood Battle");
}

void chooseAddition(CallContext& context, const BloodBattleAdditionChooseInput& input,
                    BloodBattleAdditionChooseOutput& output) {
    if (!isOfToday(context)) return refuseYesterday(context, output);
    Status& status = statusOf(context);
    const int position = input.data().choose_position();
    if (position >= status.available_additions_size() ||
        status.available_additions(position).consumed_stars() > status.available_stars())
        return context.refuse(output, kNotPossible, "星数不足 || Not enough stars");
    const Status::StatusAddition chosen = status.available_additions(position);
    status.set_available_stars(status.available_stars() - chosen.consumed_stars());
    auto* addition = find(*status.mutable_current_additions(), &Status::StatusAddition::target, chosen.target());
    const unsigned before = addition ? addition->addition_percent() : 0;
    if (!addition) addition = status.add_current_additions();
    *addition = chosen;
    addition->set_addition_percent(before + chosen.addition_percent());
    status.clear_available_additions();
    status.set_view_type(CHOOSE_OPPONENT);
    tell(context, output);
}

void strengthen(Army& army, const Status& status) {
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
void climb(const CallContext& context, Status& status, common::DifficultyType difficulty, BloodBattleData& told) {
    const unsigned level = status.current_level(), stars = unsigned(common::EASY - difficulty) + 1;
    const bool isNew = level >= status.max_reached_level();
    status.set_gained_stars(stars);
    status.set_total_stars(status.total_stars() + stars);
    status.set_available_stars(status.available_stars() + stars);
    status.set_current_level(level + 1);
    status.set_max_reached_level(std::max(status.max_reached_level(), level + 1));
    status.set_view_type(level % kAdditionEvery == 0 ? CHOOSE_ADDITION : CHOOSE_OPPONENT);
    offerAdditions(status, level % kAdditionEvery == 0 ? 4 : 0);
    if (!isNew || level % kBonusEvery != 0) return;
    for (const auto& [item, count] : {std::pair{kCoin, 400 * level}, {kDiamond, 2 * level}}) {
        auto& loot = *told.add_loots();
        loot.set_looted_type(common::ITEM);
        loot.set_item_class_id(item);
        loot.set_quantity(count);
        give(*context.player, context.world.tables, loot);
    }
}

void fightGuard(CallContext& context, const BloodBattleFightInput& input, BloodBattleFightOutput& output) {
    constexpr unsigned kUnderworld = 18003;  // ID of the background scene
    if (!isOfToday(context)) return refuseYesterday(context, output);
    Status& status = statusOf(context);
    if (status.view_type() == BATCH_END || status.view_type() == END)
        return context.refuse(output, kNotPossible, "这一轮已经结束 || This run is over");
    const World& world = context.world;
    const auto difficulty = input.data().difficulty();
    Army own = armyOf(*context.player, world.tables);
    strengthen(own, status);
    const Player guard = playerFor(opponentAt(*context.player, status.current_level(), difficulty), world);
    Replay& replay = *output.mutable_replay();
    replay = fight(own, armyOf(guard, world.tables), kUnderworld, unsigned(world.now()) + status.current_level());
    replay.set_type(Replay::BLOODY);

    status.set_gained_stars(0);
    status.clear_available_additions();
    if (replay.result().title() >= Result::VICTORY_S) {
        climb(context, status, difficulty, *output.mutable_data());
    } else {
        const bool isLast = status.current_batch() >= kRuns;
        status.set_view_type(isLast ? END : BATCH_END);
        status.set_is_batch_over(true);
        if (isLast) status.set_current_batch(kRuns + 1);
    }
    tell(context, output);
}

void listRanks(CallContext& context, const BloodBattleRankInput&, BloodBattleRankOutput& output) {
    for (int size = 5; size <= 8; ++size) *output.add_rank_data() = rankingFor(context, size);
}

}  // namespace

void addBloodBattle(World& world) {
    world.handleForPlayer<BloodBattleEnterInput, BloodBattleEnterOutput>("BloodBattle/Enter", enter);
    world.handleForPlayer<BloodBattleAdditionChooseInput, BloodBattleAdditionChooseOutput>("BloodBattle/AdditionChoose",
                                                                                           chooseAddition);
    world.handleForPlayer<BloodBattleFightInput, BloodBattleFightOutput>("BloodBattle/Fight", fightGuard);
    world.handleForPlayer<BloodBattleRankInput, BloodBattleRankOutput>("BloodBattle/DailyRank", listRanks);
}

}  // namespace sandbox
