// The main campaign: the battles and sweeps of its stages (called levels in the code), extra attempts, and the cards
// that players can draw after a victory.
#include "Contract/Game/BattleData/LevelBonusDrawInput.pb.h"
#include "Contract/Game/BattleData/LevelBonusDrawOutput.pb.h"
#include "Contract/Game/BattleData/LevelChallengeInput.pb.h"
#include "Contract/Game/BattleData/LevelChallengeOutput.pb.h"
#include "Contract/Game/BattleData/LevelClearInput.pb.h"
#include "Contract/Game/BattleData/LevelClearOutput.pb.h"
#include "Contract/Game/BattleData/LevelResetInput.pb.h"
#include "Contract/Game/BattleData/LevelResetOutput.pb.h"
#include "Contract/Game/CampaignData/CampaignGetInput.pb.h"
#include "Contract/Game/CampaignData/CampaignGetOutput.pb.h"
#include "Entity/Game/EventData/Feature.pb.h"
#include "sandbox/Battles.h"
#include "sandbox/Growth.h"
#include "sandbox/Levels.h"
#include "sandbox/Shop.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::battle_data;
using namespace qorv::pb::contract::game::campaign_data;
using namespace qorv::pb::entity::common;
using namespace qorv::pb::entity::game::campaign_data;
using qorv::pb::entity::game::battle_data::Result;
using qorv::pb::entity::game::config::ConfigMisc;
using qorv::pb::entity::game::event_data::EventList;
using qorv::pb::entity::game::event_data::LEVEL_CLEAR;
using qorv::pb::entity::game::user_data::Equipment;
using qorv::pb::entity::game::user_data::Hero;

bool spendEnergy(Player& player, unsigned energy) {
    auto& status = *player.mutable_status();
    if (status.energy() < energy) return false;
    status.set_energy(status.energy() - energy);
    return true;
}

BattleRewards levelRewards(const Level::Information& row, bool isFirstVictory, unsigned itemIndex) {
    BattleRewards rewards{.coins = row.reward_coin(),
                          .diamonds = isFirstVictory ? row.reward_diamond() : 0,
                          .experience = unsigned(row.reward_player_experience()),
                          .heroExperience = unsigned(row.reward_hero_experience())};
    for (int i = 0; i < row.reward_stuff_size(); ++i)
        if (isFirstVictory || unsigned(i) == itemIndex % unsigned(row.reward_stuff_size()))
            *rewards.items.Add() = row.reward_stuff(i);
    return rewards;
}

BattleRewards sweepRewards(const CallContext& context, const Level::Information& row, unsigned count) {
    // Depends on the time, so that the awarded items vary.
    const unsigned firstItemIndex = unsigned(context.world.now());
    BattleRewards total;
    for (unsigned i = 0; i < count; ++i) {
        const BattleRewards rewards = levelRewards(row, false, firstItemIndex + i);
        total.coins += rewards.coins;
        total.experience += rewards.experience;
        total.heroExperience += rewards.heroExperience;
        for (const Looted& loot : rewards.items) mergeLoot(total.items, loot);
    }
    return total;
}

namespace {

// --- Progress

/// Creates a new player's chapters and unlocks all stages that the player's level allows.
void createChapters(const Tables& tables, Player& player) {
    const auto* const campaign =
        find(tables.get<Campaign::All>().campaigns(), &Campaign::Information::campaign_class_id, kMainCampaign);
    if (!campaign) return;
    for (const auto& row : campaign->all_chapter_informations()) {
        Chapter& chapter = *player.mutable_campaign()->add_chapters();
        chapter.set_chapter_class_id(row.chapter_class_id());
        chapter.set_state(Chapter::LOCKED);
        for (const unsigned id : row.level_class_id_list()) {
            const auto* const level = find(campaign->all_level_informations(), &Level::Information::level_class_id, id);
            if (level && level->player_level_allowed() <= player.status().level()) unlockLevel(player, tables, id);
        }
    }
}

void getCampaign(CallContext& context, const CampaignGetInput& input, CampaignGetOutput& output) {
    if (input.data().campaign_id() != kMainCampaign) return;
    if (context.player->campaign().chapters().empty()) createChapters(context.world.tables, *context.player);
    *output.mutable_campaign() = context.player->campaign();
}

// --- Attempts

/// Returns how many attempts at this stage are left today. All stages with a `conditional_type` share one daily limit.
unsigned attemptsLeft(const Player& player, const LevelRef& levelRef) {
    if (levelRef.row->conditional_type() != 0) return player.status().conditional_campaign_challenge_times_left();
    return levelRef.row->challenge_threshold() - std::min(levelRef.level->times(), levelRef.row->challenge_threshold());
}

void useAttempts(Player& player, const LevelRef& levelRef, unsigned count) {
    auto& status = *player.mutable_status();
    if (levelRef.row->conditional_type() != 0)
        status.set_conditional_campaign_challenge_times_left(status.conditional_campaign_challenge_times_left() -
                                                             count);
    else
        levelRef.level->set_times(levelRef.level->times() + count);
}

/// Charges the player for resetting the attempts at a stage. The price increases with each reset on the same day.
bool payForReset(Player& player, const Tables& tables, const LevelRef& levelRef) {
    if (levelRef.row->conditional_type() != 0) return false;
    const auto* const priceRow =
        findRange(tables.get<ConfigMisc>().level_reset_fee_config(), levelRef.level->reset_times());
    const unsigned price = (priceRow ? unsigned(priceRow->fee_rate()) : 1) * levelRef.row->extra_challenge_diamonds();
    if (!removeItems(player, kDiamond, price)) return false;
    levelRef.level->set_reset_times(levelRef.level->reset_times() + 1);
    return true;
}

void resetLevel(CallContext& context, const LevelResetInput& input, LevelResetOutput& output) {
    const LevelRef levelRef = findLevel(*context.player, context.world.tables, input.data().level_class_id());
    // If all attempts are already available, the reset succeeds without a charge. This happens if a new day has begun,
    // or if an earlier reset succeeded but its response was lost.
    const bool hasAllAttempts = levelRef && levelRef.row->conditional_type() == 0 && levelRef.level->times() == 0;
    if (!hasAllAttempts && (!levelRef || !payForReset(*context.player, context.world.tables, levelRef)))
        return context.fail(output, kInvalidRequest, "无法重置 || This can't be reset");
    levelRef.level->set_times(0);
}

// --- Rewards

Looted createLoot(LootedType type, unsigned classId, unsigned quantity) {
    Looted loot;
    loot.set_looted_type(type);
    loot.set_item_class_id(classId);
    loot.set_quantity(quantity);
    return loot;
}

/// Returns a weapon for the first hero in the formation. The player equips it in the next step of the tutorial.
Looted tutorialWeapon(Player& player, const Tables& tables) {
    const Hero* const hero = findHero(player, player.formation().queue(0));
    const auto* const row =
        hero ? find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, hero->hero_class_id())
             : nullptr;
    for (const auto& weapon : tables.get<Equipment::All>().equipments())
        if (row && weapon.category() == Equipment::WEAPON && weapon.vocation() == row->vocation())
            return createLoot(EQUIPMENT, weapon.equipment_class_id(), 1);
    return createLoot(ITEM, kCoin, 500);
}

/// Records a victory in a stage and unlocks the stages that depend on it. Adds an event if this also unlocks a new
/// chapter.
void recordVictory(Player& player, const Tables& tables, const LevelRef& levelRef, unsigned stars, EventList& events) {
    levelRef.level->set_rating(std::max(levelRef.level->rating(), stars));
    levelRef.level->set_first_time_challenge(false);
    for (const unsigned nextLevelId : levelsUnlockedBy(tables, levelRef.row->level_class_id())) {
        if (!unlockLevel(player, tables, nextLevelId)) continue;
        auto& event = *events.add_events();
        event.set_event(EventList::NEXT_CHAPTER);
        event.set_next_charpter_id(findLevel(player, tables, nextLevelId).chapter->chapter_class_id());
    }
}

// --- Reward cards

/// Offers eight reward cards. The player can draw up to three of them, until the next victory replaces the offer.
void offerCards(const CallContext& context, const Level::Information& row, LevelChallengeOutput& output) {
    RewardCards& rewardCards = *context.playerState->mutable_reward_cards();
    rewardCards.Clear();
    rewardCards.set_batch_no(std::to_string(row.level_class_id()) + "-" + std::to_string(context.world.now()));
    for (const Looted& loot : row.reward_stuff())
        *rewardCards.add_cards() = createLoot(loot.looted_type(), loot.item_class_id(), 2 * loot.quantity());
    constexpr unsigned kGoldenKey = 17010;
    for (const Looted& loot :
         {createLoot(ITEM, kCoin, 5 * row.reward_coin()), createLoot(ITEM, kSweepToken, 2), createLoot(SOUL, 1008, 1),
          createLoot(ITEM, kGoldenKey, 1), createLoot(ITEM, kHolyWine, 1), createLoot(ITEM, kDiamond, 5),
          createLoot(EQUIPMENT_FRAGMENT, 2006, 1)})
        if (rewardCards.cards_size() < 8) *rewardCards.add_cards() = loot;
    *output.mutable_data()->mutable_lottery_items() = rewardCards.cards();
    output.mutable_data()->set_batch_no(rewardCards.batch_no());
}

void drawCard(CallContext& context, const LevelBonusDrawInput& input, LevelBonusDrawOutput& output) {
    constexpr unsigned kMaxDraws = 3;
    RewardCards& rewardCards = *context.playerState->mutable_reward_cards();
    if (rewardCards.batch_no() != input.data().batch_no() || rewardCards.draw_count() == kMaxDraws ||
        rewardCards.cards().empty())
        return context.fail(output, kInvalidRequest, "不能再抽了 || No more cards to draw");
    const auto& costs = context.world.tables.get<ConfigMisc>().level_draw_costs();
    if (!removeItems(*context.player, kDiamond, costs[int(rewardCards.draw_count())]))
        return context.fail(output, kInvalidRequest, "钻石不足 || Not enough diamonds");
    const int index = int(context.world.now() % rewardCards.cards_size());
    *output.mutable_data()->add_lottery_items() =
        giveReward(*context.player, context.world.tables, rewardCards.cards(index));
    rewardCards.mutable_cards()->DeleteSubrange(index, 1);
    rewardCards.set_draw_count(rewardCards.draw_count() + 1);
}

// --- Battles and sweeps

/// Charges the player for an attempt at a stage and computes the battle. If the player wins, awards the stage's
/// rewards.
void fightLevel(const CallContext& context, const LevelRef& levelRef, bool mayUseDiamonds,
                LevelChallengeOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    if (!spendEnergy(player, levelRef.row->energy_consumption()))
        return context.fail(output, kInvalidRequest, "体力不足 || Not enough energy");
    if (attemptsLeft(player, levelRef) != 0)
        useAttempts(player, levelRef, 1);
    else if (!mayUseDiamonds || !payForReset(player, tables, levelRef))
        return context.fail(output, kInvalidRequest, "挑战次数不足 || No tries left");

    const auto& monsters = levelRef.row->monster_class_id();
    const unsigned seed = unsigned(context.world.now());
    auto& replay = *output.mutable_data()->mutable_replay();
    replay = fight(armyOf(player, tables), armyOfMonsters({monsters.begin(), monsters.end()}, tables),
                   levelRef.chapterRow->scene_id(), seed);
    if (replay.result().title() < Result::VICTORY_S) return;

    const bool isFirstVictory = levelRef.level->first_time_challenge();
    BattleRewards rewards = levelRewards(*levelRef.row, isFirstVictory, seed);
    if (isFirstVictory && levelRef.row->level_class_id() == kSecondLevel)
        *rewards.items.rbegin() = tutorialWeapon(player, tables);
    const bool isTutorialLevel = isFirstVictory && (levelRef.row->level_class_id() == kFirstLevel ||
                                                    levelRef.row->level_class_id() == kSecondLevel);
    giveBattleRewards(context, rewards, *replay.mutable_result(), *output.mutable_events());
    if (!isTutorialLevel) offerCards(context, *levelRef.row, output);
    recordVictory(player, tables, levelRef, unsigned(replay.result().title() - Result::DEFEAT_L),
                  *output.mutable_events());
}

void challengeLevel(CallContext& context, const LevelChallengeInput& input, LevelChallengeOutput& output) {
    const LevelRef levelRef = findLevel(*context.player, context.world.tables, input.data().level_class_id());
    if (!levelRef) return context.fail(output, kInvalidRequest, "关卡未开放 || This stage is locked");
    fightLevel(context, levelRef, input.data().use_diamond(), output);
}

void sweepLevel(CallContext& context, const LevelClearInput& input, LevelClearOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    const LevelRef levelRef = findLevel(player, tables, input.data().level_class_id());
    const unsigned count = input.data().count();
    if (!levelRef || levelRef.level->rating() < kAllStars || !isFeatureUnlocked(player, tables, LEVEL_CLEAR) ||
        count == 0 || attemptsLeft(player, levelRef) < count ||
        !spendEnergy(player, count * levelRef.row->energy_consumption()) || !removeItems(player, kSweepToken, count))
        return context.fail(output, kInvalidRequest, "无法扫荡 || You can't sweep this stage");
    useAttempts(player, levelRef, count);

    sweep(context, *levelRef.row, count, output);
}

}  // namespace

void registerCampaignHandlers(World& world) {
    world.registerPlayerHandler<CampaignGetInput, CampaignGetOutput>("Game/CampaignGet", getCampaign);
    world.registerPlayerHandler<LevelChallengeInput, LevelChallengeOutput>("Battle/LevelChallenge", challengeLevel);
    world.registerPlayerHandler<LevelClearInput, LevelClearOutput>("Battle/LevelClear", sweepLevel);
    world.registerPlayerHandler<LevelResetInput, LevelResetOutput>("Battle/LevelReset", resetLevel);
    world.registerPlayerHandler<LevelBonusDrawInput, LevelBonusDrawOutput>("Battle/LevelBonusDraw", drawCard);
}

}  // namespace sandbox
