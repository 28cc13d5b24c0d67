// The trials: three special campaigns in the activity hub, which the protocol calls conditional campaigns. In the first
// one, all enemies in a stage have the same race. In the second one, they have the same hero class. The third one is an
// expedition with harder stages.
#include "Contract/Game/ConditionalCampaign/ConditionalCampaignChallengeInput.pb.h"
#include "Contract/Game/ConditionalCampaign/ConditionalCampaignChallengeOutput.pb.h"
#include "Contract/Game/ConditionalCampaign/ConditionalCampaignClearInput.pb.h"
#include "Contract/Game/ConditionalCampaign/ConditionalCampaignClearOutput.pb.h"
#include "Contract/Game/ConditionalCampaign/ConditionalCampaignInfoInput.pb.h"
#include "Contract/Game/ConditionalCampaign/ConditionalCampaignInfoOutput.pb.h"
#include "sandbox/ActivityStates.h"
#include "sandbox/Bots.h"
#include "sandbox/Levels.h"
#include "sandbox/Shop.h"

namespace sandbox {

using namespace qorv::pb::contract::game::conditional_campaign;
using namespace qorv::pb::entity::common;
using namespace qorv::pb::entity::game::campaign_data;
using namespace qorv::pb::entity::game::market_data;
using qorv::pb::entity::game::battle_data::ArenaRankRecord;

namespace {

constexpr unsigned kCampaignId = 20002, kChapterId = 20201;  // all three campaigns use the same IDs
constexpr unsigned kSceneId = 18002;                         // background of the battles

struct LevelConfig {
    const char* name;
    std::vector<unsigned> monsterClassIds;
};
struct TrialConfig {
    unsigned activityId, conditionalType;
    unsigned firstLevelId;    // the levels have consecutive IDs, starting with this one
    unsigned currencyItemId;  // awarded by the levels, accepted by the trial's market
    MarketType marketType;
    const char* rules;
    std::vector<LevelConfig> levels;
};
const TrialConfig kTrials[] = {
    {95021,
     1,
     22001,
     17128,
     JasperMarket,
     "每一关都由一个种族把守。这里的三场试炼与战役里的雾神试炼，共用每天三次机会。\n单场伤害越高，排名越靠前。 || "
     "Each stage is guarded by one race. These three trials and the campaign's Trial of the Mist share three tries a "
     "day.\n"
     "Deal more damage in one battle to rank higher.",
     {{"山林之众 || Folk of the Woods", {60001, 60002}},
      {"深海之族 || Folk of the Sea", {60004, 60004}},
      {"冥府之民 || Folk of the Dead", {60006, 60006}}}},
    {95022,
     2,
     22101,
     17129,
     JadeMarket,
     "每一关都由一种职业把守。\n带上克制它的英雄。 || Each stage is guarded by one class.\nBring heroes that counter "
     "it.",
     {{"刺客之影 || Shadow of the Assassin", {60001, 60001, 60001}},
      {"猎手之眼 || Eye of the Hunter", {60002, 60002, 60002}},
      {"法师之火 || Fire of the Mage", {60004, 60004}}}},
    {95023,
     3,
     22201,
     17128,
     JasperMarket,
     "古道漫长，越走越险。\n走得越远，奖励越丰厚。 || The road grows ever deadlier.\nGo further for richer rewards.",
     {{"枯井 || The Dry Well", {60002, 60003}},
      {"石像谷 || Valley of Statues", {60004, 60005}},
      {"亡者之门 || Gate of the Dead", {60006, 60006, 60007}},
      {"王座 || The Throne", {60005, 60007, 60007}}}},
};

const TrialConfig* findTrial(unsigned activityId) {
    const auto* const trial = std::find_if(std::begin(kTrials), std::end(kTrials), [&](const TrialConfig& candidate) {
        return candidate.activityId == activityId;
    });
    return trial == std::end(kTrials) ? nullptr : trial;
}

/// Creates the table row for a level. The packaged tables don't contain the trials' levels.
Level::Information createLevelRow(const World& world, const TrialConfig& trial, unsigned levelIndex) {
    constexpr unsigned kSilverChest = 17015;
    const LevelConfig& level = trial.levels[levelIndex];
    const unsigned levelClassId = trial.firstLevelId + levelIndex;
    const bool isFirst = levelIndex == 0, isLast = levelIndex + 1 == trial.levels.size();
    Level::Information row;
    row.set_level_class_id(levelClassId);
    row.set_title(world.localize(level.name));
    row.set_level_type(isLast ? Level::BOSS : Level::SMALLMONSTER);
    row.set_avatar_class_id(level.monsterClassIds.back());
    row.set_conditional_type(trial.conditionalType);
    row.set_energy_consumption(6);
    row.set_challenge_threshold(3);
    row.set_pre_level_no(isFirst ? 0 : levelClassId - 1);
    row.set_next_open_level_id(isLast ? 0 : levelClassId + 1);
    row.set_rate(3);
    *row.mutable_monster_class_id() = {level.monsterClassIds.begin(), level.monsterClassIds.end()};
    row.set_reward_coin(400 + 200 * levelIndex);
    row.set_reward_player_experience(40);
    row.set_reward_hero_experience(60 + 20 * levelIndex);
    *row.add_reward_stuff() = createReward(ITEM, trial.currencyItemId, 10 + 5 * levelIndex);
    *row.add_reward_stuff() = createReward(ITEM, kSilverChest, 1);
    return row;
}

Campaign::Information createCampaignRow(const World& world, const TrialConfig& trial) {
    Campaign::Information row;
    row.set_campaign_class_id(kCampaignId);
    auto& chapterRow = *row.add_all_chapter_informations();
    chapterRow.set_chapter_class_id(kChapterId);
    chapterRow.set_scene_id(kSceneId);
    for (unsigned levelIndex = 0; levelIndex < trial.levels.size(); ++levelIndex) {
        *row.add_all_level_informations() = createLevelRow(world, trial, levelIndex);
        chapterRow.add_level_class_id_list(trial.firstLevelId + levelIndex);
    }
    return row;
}

/// Unlocks a level. Does nothing if it is unlocked already.
void unlockTrialLevel(TrialProgress& progress, unsigned levelClassId) {
    auto& unlockedLevels = *progress.mutable_campaign()->mutable_chapters(0)->mutable_levels();
    if (find(unlockedLevels, &Level::level_class_id, levelClassId)) return;
    Level& level = *unlockedLevels.Add();
    level.set_level_class_id(levelClassId);
    level.set_chapter_class_id(kChapterId);
    level.set_campaign_class_id(kCampaignId);
    level.set_state(Level::NORMAL);
    level.set_first_time_challenge(true);
}

TrialProgress& findOrAddProgress(PlayerState& state, const TrialConfig& trial) {
    if (TrialProgress* const existingProgress =
            find(*state.mutable_trial_progress(), &TrialProgress::activity_id, trial.activityId))
        return *existingProgress;
    TrialProgress& newProgress = *state.add_trial_progress();
    newProgress.set_activity_id(trial.activityId);
    newProgress.mutable_campaign()->set_campaign_class_id(kCampaignId);
    auto& chapter = *newProgress.mutable_campaign()->add_chapters();
    chapter.set_chapter_class_id(kChapterId);
    chapter.set_state(Chapter::NORMAL);
    unlockTrialLevel(newProgress, trial.firstLevelId);
    return newProgress;
}

// --- Rankings

void addRank(google::protobuf::RepeatedPtrField<ArenaRankRecord>& ranks, const Player::Status& playerStatus,
             unsigned damage, bool isMe) {
    ArenaRankRecord& record = *ranks.Add();
    record.set_rank(unsigned(ranks.size()));
    record.set_player_id(playerStatus.player_id());
    record.set_player_name(playerStatus.name());
    record.set_player_level(playerStatus.level());
    record.set_hero_class_id(playerStatus.avatar_class_id());
    record.set_button_type(ArenaRankRecord::NONE);
    record.set_is_me(isMe);
    record.set_credit_to_gain(damage);  // the trial rankings show this value as damage
}

/// Returns the highest damage that is possible in one battle: the total health of the monsters in the last level.
unsigned maxDamageOf(const Tables& tables, const TrialConfig& trial) {
    unsigned totalHealth = 0;
    for (const Fighter& monster : armyOfMonsters(trial.levels.back().monsterClassIds, tables).fighters)
        totalHealth += unsigned(monster.member.health());
    return totalHealth;
}

/// Ranks the players by damage. A victory in the last stage puts the player in first place, because it deals the
/// highest possible damage.
void rankPlayers(const CallContext& context, const TrialProgress& progress, unsigned maxDamage,
                 google::protobuf::RepeatedPtrField<ArenaRankRecord>& ranks) {
    constexpr unsigned kListedBots = 9;
    const auto addOwnRank = [&] { addRank(ranks, context.player->status(), progress.best_damage(), /*isMe=*/true); };
    const unsigned firstBot = progress.activity_id() % 5;  // each trial lists different bots
    bool isPlayerListed = false;
    for (unsigned i = 0; i < kListedBots; ++i) {
        const unsigned botDamage = maxDamage * (kListedBots - i) / kListedBots;
        if (!isPlayerListed && progress.best_damage() >= botDamage) {
            addOwnRank();
            isPlayerListed = true;
        }
        const Bot& bot = rankedBots()[firstBot + i * 7];
        addRank(ranks, createBotStatus(bot, context.world), botDamage, /*isMe=*/false);
    }
    if (!isPlayerListed) addOwnRank();
}

/// Fills the hero ranking with sample data.
void rankHeroes(const World& world, unsigned maxDamage, google::protobuf::RepeatedPtrField<ArenaRankRecord>& ranks) {
    constexpr unsigned kMaxHeroes = 8;
    const auto& heroRows = world.tables.get<qorv::pb::entity::game::user_data::Hero::All>().heroes();
    const unsigned heroCount = std::min(kMaxHeroes, unsigned(heroRows.size()));
    for (unsigned i = 0; i < heroCount; ++i) {
        const auto& row = heroRows[int(i)];
        Player::Status hero;
        hero.set_name(row.name());
        hero.set_level(38 - 2 * i);
        hero.set_avatar_class_id(row.avatar_class_id());
        addRank(ranks, hero, maxDamage * (10 - i) / 20, /*isMe=*/false);
    }
}

// --- Request handlers

/// Selects a trial, and returns its levels, market and rankings. Later requests refer to the selected trial.
void enterTrial(CallContext& context, const ConditionalCampaignInfoInput& input,
                ConditionalCampaignInfoOutput& output) {
    const TrialConfig* const trial = findTrial(input.data().activity_id());
    if (!trial) return context.fail(output, kInvalidRequest, "这场试炼已经结束 || This trial is over");
    context.playerState->set_current_trial_id(trial->activityId);
    const TrialProgress& progress = findOrAddProgress(*context.playerState, *trial);
    auto& campaign = *output.mutable_data()->mutable_conditional_campaign();
    *campaign.mutable_campaign() = createCampaignRow(context.world, *trial);
    *campaign.mutable_player_campaign() = progress.campaign();
    *campaign.mutable_market() = createMarket(context, trial->marketType);
    campaign.set_rule_description(context.world.localize(trial->rules));
    const unsigned maxDamage = maxDamageOf(context.world.tables, *trial);
    rankPlayers(context, progress, maxDamage, *campaign.mutable_records_player());
    rankHeroes(context.world, maxDamage, *campaign.mutable_records_hero());
    output.mutable_data()->mutable_activity()->set_todo_count(
        context.player->status().conditional_campaign_challenge_times_left());
}

/// A level of the selected trial, and the player's progress in it.
struct TrialLevelRef {
    TrialProgress* progress = nullptr;
    Level::Information row;
    Level* level = nullptr;  // null if the level is locked, or isn't part of the trial

    explicit operator bool() const { return level; }
};
TrialLevelRef findTrialLevel(const CallContext& context, unsigned levelClassId) {
    const TrialConfig* const trial = findTrial(context.playerState->current_trial_id());
    if (!trial) return {};
    const unsigned levelIndex = levelClassId - trial->firstLevelId;  // wraps around to a large number for lower IDs
    if (levelIndex >= trial->levels.size()) return {};
    TrialProgress& progress = findOrAddProgress(*context.playerState, *trial);
    auto& unlockedLevels = *progress.mutable_campaign()->mutable_chapters(0)->mutable_levels();
    return {&progress, createLevelRow(context.world, *trial, levelIndex),
            find(unlockedLevels, &Level::level_class_id, levelClassId)};
}

/// Deducts one attempt and the level's energy. Returns false if the player has no attempts left or too little energy.
/// The caller must then refuse the request with `fail()`, which also restores a deducted attempt.
bool payForLevel(Player& player, const Level::Information& row) {
    auto& status = *player.mutable_status();
    const unsigned remainingAttempts = status.conditional_campaign_challenge_times_left();
    if (remainingAttempts == 0) return false;
    status.set_conditional_campaign_challenge_times_left(remainingAttempts - 1);
    return consumeEnergy(player, row.energy_consumption());
}

void challengeLevel(CallContext& context, const ConditionalCampaignChallengeInput& input,
                    ConditionalCampaignChallengeOutput& output) {
    const TrialLevelRef levelRef = findTrialLevel(context, input.data().level_class_id());
    const bool hasPaid = levelRef && payForLevel(*context.player, levelRef.row);
    if (!hasPaid) return context.fail(output, kInvalidRequest, "现在不能挑战 || You can't fight here now");
    const Tables& tables = context.world.tables;
    const auto& monsterClassIds = levelRef.row.monster_class_id();
    const Army monsters = armyOfMonsters({monsterClassIds.begin(), monsterClassIds.end()}, tables);
    const unsigned seed = unsigned(context.world.now());
    auto& replay = *output.mutable_data()->mutable_replay();
    replay = fight(armyOf(*context.player, tables), monsters, kSceneId, seed);
    unsigned totalDamage = 0;
    for (const auto& hero : replay.result().attacker_damage()) totalDamage += hero.damage_cause();
    TrialProgress& progress = *levelRef.progress;
    progress.set_best_damage(std::max(progress.best_damage(), totalDamage));
    if (!isVictory(replay)) return;

    const bool isFirstVictory = levelRef.level->first_time_challenge();
    const BattleRewards rewards = levelRewards(levelRef.row, isFirstVictory, seed);
    giveBattleRewards(context, rewards, *replay.mutable_result(), *output.mutable_events());
    levelRef.level->set_rating(std::max(levelRef.level->rating(), starsForVictory(replay)));
    levelRef.level->set_first_time_challenge(false);
    const unsigned nextLevelId = levelRef.row.next_open_level_id();
    if (nextLevelId != 0) unlockTrialLevel(progress, nextLevelId);
}

void sweepLevel(CallContext& context, const ConditionalCampaignClearInput& input,
                ConditionalCampaignClearOutput& output) {
    const TrialLevelRef levelRef = findTrialLevel(context, input.data().level_class_id());
    const bool canSweep = levelRef && levelRef.level->rating() >= kAllStars;
    const bool hasPaid =
        canSweep && removeItems(*context.player, kSweepToken, 1) && payForLevel(*context.player, levelRef.row);
    if (!hasPaid) return context.fail(output, kInvalidRequest, "无法扫荡 || You can't sweep this stage");
    constexpr unsigned kSweepCount = 1;
    sweep(context, levelRef.row, kSweepCount, output);
}

}  // namespace

void registerTrialsHandlers(World& world) {
    world.registerPlayerHandler<ConditionalCampaignInfoInput, ConditionalCampaignInfoOutput>("ConditionalCampaign/Info",
                                                                                             enterTrial);
    world.registerPlayerHandler<ConditionalCampaignChallengeInput, ConditionalCampaignChallengeOutput>(
        "ConditionalCampaign/Challenge", challengeLevel);
    world.registerPlayerHandler<ConditionalCampaignClearInput, ConditionalCampaignClearOutput>(
        "ConditionalCampaign/Clear", sweepLevel);
}

}  // namespace sandbox
