// The three conditional campaigns in the activity hub. In each stage of the first one, all enemies belong to one race.
// In the second one, they belong to one hero class. The third one is an expedition with harder stages.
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
using qorv::pb::entity::game::battle_data::Result;

namespace {

constexpr unsigned kCampaign = 20002, kChapter = 20201;  // all three campaigns use the same IDs

struct Stage {
    const char* name;
    std::vector<unsigned> monsters;
};
struct TrialConfig {
    unsigned activityId, conditionalType, firstLevel, currency;
    MarketType market;
    const char* rule;
    std::vector<Stage> stages;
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

Level::Information createInformation(const World& world, const TrialConfig& trial, unsigned index) {
    const Stage& stage = trial.stages[index];
    const bool isLast = index + 1 == trial.stages.size();
    Level::Information row;
    row.set_level_class_id(trial.firstLevel + index);
    row.set_title(world.localize(stage.name));
    row.set_level_type(isLast ? Level::BOSS : Level::SMALLMONSTER);
    row.set_avatar_class_id(stage.monsters.back());
    row.set_conditional_type(trial.conditionalType);
    row.set_energy_consumption(6);
    row.set_challenge_threshold(3);
    row.set_pre_level_no(index == 0 ? 0 : trial.firstLevel + index - 1);
    row.set_next_open_level_id(isLast ? 0 : trial.firstLevel + index + 1);
    row.set_rate(3);
    *row.mutable_monster_class_id() = {stage.monsters.begin(), stage.monsters.end()};
    row.set_reward_coin(400 + 200 * index);
    row.set_reward_player_experience(40);
    row.set_reward_hero_experience(60 + 20 * index);
    const std::pair<unsigned, unsigned> rewards[] = {{trial.currency, 10 + 5 * index}, {17015, 1}};
    for (const auto& [item, count] : rewards) {
        auto& loot = *row.add_reward_stuff();
        loot.set_looted_type(ITEM);
        loot.set_item_class_id(item);
        loot.set_quantity(count);
    }
    return row;
}

Campaign::Information createInformation(const World& world, const TrialConfig& trial) {
    Campaign::Information campaign;
    campaign.set_campaign_class_id(kCampaign);
    auto& chapter = *campaign.add_all_chapter_informations();
    chapter.set_chapter_class_id(kChapter);
    chapter.set_scene_id(18002);
    for (unsigned index = 0; index < trial.stages.size(); ++index) {
        *campaign.add_all_level_informations() = createInformation(world, trial, index);
        chapter.add_level_class_id_list(trial.firstLevel + index);
    }
    return campaign;
}

void unlockTrialLevel(TrialProgress& progress, unsigned levelClassId) {
    auto& levels = *progress.mutable_campaign()->mutable_chapters(0)->mutable_levels();
    if (find(levels, &Level::level_class_id, levelClassId)) return;
    Level& level = *levels.Add();
    level.set_level_class_id(levelClassId);
    level.set_chapter_class_id(kChapter);
    level.set_campaign_class_id(kCampaign);
    level.set_state(Level::NORMAL);
    level.set_first_time_challenge(true);
}

TrialProgress& progressOf(PlayerState& state, const TrialConfig& trial) {
    if (TrialProgress* const existingProgress =
            find(*state.mutable_trial_progress(), &TrialProgress::activity_id, trial.activityId))
        return *existingProgress;
    TrialProgress& progress = *state.add_trial_progress();
    progress.set_activity_id(trial.activityId);
    progress.mutable_campaign()->set_campaign_class_id(kCampaign);
    auto& chapter = *progress.mutable_campaign()->add_chapters();
    chapter.set_chapter_class_id(kChapter);
    chapter.set_state(Chapter::NORMAL);
    unlockTrialLevel(progress, trial.firstLevel);
    return progress;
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
    record.set_credit_to_gain(damage);
}

/// Returns the highest damage that is possible in one battle: the total health of the enemies in the last stage.
unsigned maxDamageOf(const Tables& tables, const TrialConfig& trial) {
    unsigned health = 0;
    for (const Fighter& guard : armyOfMonsters(trial.stages.back().monsters, tables).fighters)
        health += unsigned(guard.member.health());
    return health;
}

/// Ranks the players by damage. A victory in the last stage puts the player in first place.
void rankPlayers(const CallContext& context, const TrialProgress& progress, unsigned maxDamage,
                 google::protobuf::RepeatedPtrField<ArenaRankRecord>& ranks) {
    constexpr unsigned kListedRivals = 9;
    bool isPlayerListed = false;
    for (unsigned position = 0; position < kListedRivals; ++position) {
        const unsigned damage = maxDamage * (kListedRivals - position) / kListedRivals;
        if (!isPlayerListed && progress.best_damage() >= damage) {
            addRank(ranks, context.player->status(), progress.best_damage(), true);
            isPlayerListed = true;
        }
        addRank(ranks, playerFor(rivals()[position * 7 + progress.activity_id() % 5], context.world).status(), damage,
                false);
    }
    if (!isPlayerListed) addRank(ranks, context.player->status(), progress.best_damage(), true);
}

/// Fills in the hero ranking with example values.
void rankHeroes(const World& world, unsigned maxDamage, google::protobuf::RepeatedPtrField<ArenaRankRecord>& ranks) {
    constexpr int kMaxHeroes = 8;
    for (const auto& row : world.tables.get<qorv::pb::entity::game::user_data::Hero::All>().heroes()) {
        const unsigned position = unsigned(ranks.size());
        Player::Status hero;
        hero.set_name(row.name());
        hero.set_level(38 - 2 * position);
        hero.set_avatar_class_id(row.avatar_class_id());
        addRank(ranks, hero, maxDamage * (10 - position) / 20, false);
        if (ranks.size() == kMaxHeroes) return;
    }
}

// --- Request handlers

void getTrial(CallContext& context, const ConditionalCampaignInfoInput& input, ConditionalCampaignInfoOutput& output) {
    const TrialConfig* const trial = findTrial(input.data().activity_id());
    if (!trial) return context.fail(output, kInvalidRequest, "这场试炼已经结束 || This trial is over");
    context.playerState->set_current_trial_id(trial->activityId);
    context.idempotencyKey.clear();  // a retry must run this handler again, because it selects the campaign
    const TrialProgress& progress = progressOf(*context.playerState, *trial);
    auto& campaign = *output.mutable_data()->mutable_conditional_campaign();
    *campaign.mutable_campaign() = createInformation(context.world, *trial);
    *campaign.mutable_player_campaign() = progress.campaign();
    *campaign.mutable_market() = marketFor(context, trial->market);
    campaign.set_rule_description(context.world.localize(trial->rule));
    const unsigned maxDamage = maxDamageOf(context.world.tables, *trial);
    rankPlayers(context, progress, maxDamage, *campaign.mutable_records_player());
    rankHeroes(context.world, maxDamage, *campaign.mutable_records_hero());
    output.mutable_data()->mutable_activity()->set_todo_count(
        context.player->status().conditional_campaign_challenge_times_left());
}

/// The result of `enterLevel()`, which charges the player for entering a stage. `level` is null if the player can't
/// enter it.
struct Entry {
    const TrialConfig* trial = nullptr;
    Level::Information row;
    Level* level = nullptr;
};
Entry enterLevel(const CallContext& context, unsigned levelClassId, bool isSweep) {
    const TrialConfig* const trial = findTrial(context.playerState->current_trial_id());
    const unsigned index = trial ? levelClassId - trial->firstLevel : 0;
    if (!trial || index >= trial->stages.size()) return {};
    TrialProgress& progress = progressOf(*context.playerState, *trial);
    Level* const level =
        find(*progress.mutable_campaign()->mutable_chapters(0)->mutable_levels(), &Level::level_class_id, levelClassId);
    auto& status = *context.player->mutable_status();
    const unsigned attemptsLeft = status.conditional_campaign_challenge_times_left();
    const Level::Information row = createInformation(context.world, *trial, index);
    if (!level || attemptsLeft == 0 ||
        (isSweep && (level->rating() < kAllStars || !removeItems(*context.player, kSweepToken, 1))) ||
        !spendEnergy(*context.player, row.energy_consumption()))
        return {};
    status.set_conditional_campaign_challenge_times_left(attemptsLeft - 1);
    return {trial, row, level};
}

void challengeLevel(CallContext& context, const ConditionalCampaignChallengeInput& input,
                    ConditionalCampaignChallengeOutput& output) {
    const Entry entry = enterLevel(context, input.data().level_class_id(), false);
    if (!entry.level) return context.fail(output, kInvalidRequest, "现在不能挑战 || You can't fight here now");
    const Tables& tables = context.world.tables;
    const auto& monsters = entry.row.monster_class_id();
    auto& replay = *output.mutable_data()->mutable_replay();
    replay = fight(armyOf(*context.player, tables), armyOfMonsters({monsters.begin(), monsters.end()}, tables), 18002,
                   unsigned(context.world.now()));
    unsigned damage = 0;
    for (const auto& hero : replay.result().attacker_damage()) damage += hero.damage_cause();
    TrialProgress& progress = progressOf(*context.playerState, *entry.trial);
    progress.set_best_damage(std::max(progress.best_damage(), damage));
    if (replay.result().title() < Result::VICTORY_S) return;
    giveBattleRewards(context,
                      levelRewards(entry.row, entry.level->first_time_challenge(), unsigned(context.world.now())),
                      *replay.mutable_result(), *output.mutable_events());
    entry.level->set_rating(std::max(entry.level->rating(), unsigned(replay.result().title() - Result::DEFEAT_L)));
    entry.level->set_first_time_challenge(false);
    if (entry.row.next_open_level_id() != 0) unlockTrialLevel(progress, entry.row.next_open_level_id());
}

void sweepLevel(CallContext& context, const ConditionalCampaignClearInput& input,
                ConditionalCampaignClearOutput& output) {
    const Entry entry = enterLevel(context, input.data().level_class_id(), true);
    if (!entry.level) return context.fail(output, kInvalidRequest, "无法扫荡 || You can't sweep this stage");
    sweep(context, entry.row, 1, output);
}

}  // namespace

void registerTrialsHandlers(World& world) {
    world.registerPlayerHandler<ConditionalCampaignInfoInput, ConditionalCampaignInfoOutput>("ConditionalCampaign/Info",
                                                                                             getTrial);
    world.registerPlayerHandler<ConditionalCampaignChallengeInput, ConditionalCampaignChallengeOutput>(
        "ConditionalCampaign/Challenge", challengeLevel);
    world.registerPlayerHandler<ConditionalCampaignClearInput, ConditionalCampaignClearOutput>(
        "ConditionalCampaign/Clear", sweepLevel);
}

}  // namespace sandbox
