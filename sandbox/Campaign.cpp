// The main campaign: battles in its stages (called levels in the code), sweeps (auto-completed stages), extra attempts,
// and the cards that players can draw after a victory.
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
using qorv::pb::entity::game::battle_data::Replay;
using qorv::pb::entity::game::battle_data::Result;
using qorv::pb::entity::game::config::ConfigMisc;
using qorv::pb::entity::game::event_data::EventList;
using qorv::pb::entity::game::event_data::LEVEL_CLEAR;
using qorv::pb::entity::game::user_data::Equipment;
using qorv::pb::entity::game::user_data::Hero;

bool consumeEnergy(Player& player, unsigned energy) {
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
    const int itemCount = row.reward_stuff_size();
    if (isFirstVictory)
        rewards.items = row.reward_stuff();
    else if (itemCount != 0)  // later victories award only one of the items
        *rewards.items.Add() = row.reward_stuff(int(itemIndex % unsigned(itemCount)));
    return rewards;
}

unsigned starsForVictory(const Replay& replay) {
    const auto rating = replay.result().title();
    return rating == Result::VICTORY_L ? 3 : rating == Result::VICTORY_M ? 2 : 1;
}

BattleRewards sweepRewards(const CallContext& context, const Level::Information& row, unsigned count) {
    constexpr bool kIsFirstVictory = false;
    // Start at an index that depends on the time, so that the awarded items vary.
    const unsigned firstItemIndex = unsigned(context.world.now());
    BattleRewards totalRewards;
    for (unsigned i = 0; i < count; ++i) {
        const BattleRewards rewards = levelRewards(row, kIsFirstVictory, firstItemIndex + i);
        totalRewards.coins += rewards.coins;
        totalRewards.experience += rewards.experience;
        totalRewards.heroExperience += rewards.heroExperience;
        for (const Looted& item : rewards.items) mergeReward(totalRewards.items, item);
    }
    return totalRewards;
}

namespace {

// --- Progress

/// Creates a new player's chapters and unlocks all stages that the player's level allows.
void createChapters(const Tables& tables, Player& player) {
    const auto* const campaign =
        find(tables.get<Campaign::All>().campaigns(), &Campaign::Information::campaign_class_id, kMainCampaign);
    if (!campaign) return;
    for (const auto& chapterRow : campaign->all_chapter_informations()) {
        Chapter& chapter = *player.mutable_campaign()->add_chapters();
        chapter.set_chapter_class_id(chapterRow.chapter_class_id());
        chapter.set_state(Chapter::LOCKED);
        for (const unsigned levelClassId : chapterRow.level_class_id_list()) {
            const auto* const levelRow =
                find(campaign->all_level_informations(), &Level::Information::level_class_id, levelClassId);
            if (levelRow && levelRow->player_level_allowed() <= player.status().level())
                unlockLevel(player, tables, levelClassId);
        }
    }
}

void getCampaign(CallContext& context, const CampaignGetInput& input, CampaignGetOutput& output) {
    if (input.data().campaign_id() != kMainCampaign) return;
    if (context.player->campaign().chapters().empty()) createChapters(context.world.tables, *context.player);
    *output.mutable_campaign() = context.player->campaign();
}

// --- Attempts

/// Whether the stage is a trial: an optional stage with a `conditional_type`. The trials in the campaign and in the
/// activity hub share one daily limit of attempts, which can't be reset. Every other stage has a separate limit.
bool isConditional(const LevelRef& levelRef) { return levelRef.row->conditional_type() != 0; }

/// Returns the number of attempts left at this stage today.
unsigned remainingAttempts(const Player& player, const LevelRef& levelRef) {
    if (isConditional(levelRef)) return player.status().conditional_campaign_challenge_times_left();
    const unsigned maxAttempts = levelRef.row->challenge_threshold(), usedAttempts = levelRef.level->times();
    return maxAttempts - std::min(usedAttempts, maxAttempts);
}

void consumeAttempts(Player& player, const LevelRef& levelRef, unsigned count) {
    if (isConditional(levelRef)) {
        const unsigned remaining = player.status().conditional_campaign_challenge_times_left() - count;
        player.mutable_status()->set_conditional_campaign_challenge_times_left(remaining);
    } else {
        levelRef.level->set_times(levelRef.level->times() + count);  // `times` counts the used attempts
    }
}

/// Charges the player for resetting the attempts at a stage. The price increases with each reset on the same day.
/// Returns false if the stage can't be reset, or if the player can't afford the price.
bool payForReset(Player& player, const Tables& tables, const LevelRef& levelRef) {
    if (isConditional(levelRef)) return false;
    const auto* const priceRow =
        findRange(tables.get<ConfigMisc>().level_reset_fee_config(), levelRef.level->reset_times());
    const unsigned priceFactor = priceRow ? unsigned(priceRow->fee_rate()) : 1;
    const bool hasPaid = removeItems(player, kDiamond, priceFactor * levelRef.row->extra_challenge_diamonds());
    if (hasPaid) levelRef.level->set_reset_times(levelRef.level->reset_times() + 1);
    return hasPaid;
}

void resetLevel(CallContext& context, const LevelResetInput& input, LevelResetOutput& output) {
    constexpr const char* kCannotReset = "无法重置 || This can't be reset";
    const LevelRef levelRef = findLevel(*context.player, context.world.tables, input.data().level_class_id());
    if (!levelRef) return context.fail(output, kInvalidRequest, kCannotReset);
    // Don't charge if no attempt has been used. This happens if the attempts were restored at midnight, after the
    // client had shown the price.
    const bool hasAllAttempts = !isConditional(levelRef) && levelRef.level->times() == 0;
    if (!hasAllAttempts) {
        const bool hasPaid = payForReset(*context.player, context.world.tables, levelRef);
        if (!hasPaid) return context.fail(output, kInvalidRequest, kCannotReset);
    }
    levelRef.level->set_times(0);
}

// --- Rewards

/// Returns a weapon that the first hero in the formation can equip in the next step of the tutorial. Returns coins if
/// there is no such weapon.
Looted tutorialWeapon(Player& player, const Tables& tables) {
    const Hero* const hero = findHero(player, player.formation().queue(0));
    const auto* const heroRow =
        hero ? find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, hero->hero_class_id())
             : nullptr;
    for (const auto& equipment : tables.get<Equipment::All>().equipments()) {
        const bool isWeapon = equipment.category() == Equipment::WEAPON;
        if (isWeapon && heroRow && equipment.vocation() == heroRow->vocation())
            return createReward(EQUIPMENT, equipment.equipment_class_id(), 1);
    }
    return createReward(ITEM, kCoin, 500);
}

/// Records a victory in a stage and unlocks the stages that depend on it. Adds an event if this also unlocks a new
/// chapter.
void recordVictory(Player& player, const Tables& tables, const LevelRef& levelRef, unsigned stars, EventList& events) {
    levelRef.level->set_rating(std::max(levelRef.level->rating(), stars));
    levelRef.level->set_first_time_challenge(false);
    for (const unsigned unlockedLevelId : levelsUnlockedBy(tables, levelRef.row->level_class_id())) {
        const bool isNewChapter = unlockLevel(player, tables, unlockedLevelId);
        if (!isNewChapter) continue;
        auto& event = *events.add_events();
        event.set_event(EventList::NEXT_CHAPTER);
        event.set_next_charpter_id(findLevel(player, tables, unlockedLevelId).chapter->chapter_class_id());
    }
}

// --- Reward cards

/// Offers eight reward cards. The player can draw up to three of them, until the next victory replaces the offer.
void offerCards(const CallContext& context, const Level::Information& row, LevelChallengeOutput& output) {
    constexpr int kCardCount = 8;
    constexpr unsigned kGoldenKey = 17010, kSoulClassId = 1008, kFragmentClassId = 2006;
    RewardCards& rewardCards = *context.playerState->mutable_reward_cards();
    rewardCards.Clear();
    rewardCards.set_batch_no(std::to_string(row.level_class_id()) + "-" + std::to_string(context.world.now()));
    for (const Looted& item : row.reward_stuff())
        *rewardCards.add_cards() = createReward(item.looted_type(), item.item_class_id(), 2 * item.quantity());
    const Looted otherRewards[] = {createReward(ITEM, kCoin, 5 * row.reward_coin()),
                                   createReward(ITEM, kSweepToken, 2),
                                   createReward(SOUL, kSoulClassId, 1),
                                   createReward(ITEM, kGoldenKey, 1),
                                   createReward(ITEM, kHolyWine, 1),
                                   createReward(ITEM, kDiamond, 5),
                                   createReward(EQUIPMENT_FRAGMENT, kFragmentClassId, 1)};
    for (const Looted& reward : otherRewards)
        if (rewardCards.cards_size() < kCardCount) *rewardCards.add_cards() = reward;
    *output.mutable_data()->mutable_lottery_items() = rewardCards.cards();
    output.mutable_data()->set_batch_no(rewardCards.batch_no());
}

void drawCard(CallContext& context, const LevelBonusDrawInput& input, LevelBonusDrawOutput& output) {
    constexpr unsigned kMaxDraws = 3;
    RewardCards& rewardCards = *context.playerState->mutable_reward_cards();
    const bool isCurrentOffer = rewardCards.batch_no() == input.data().batch_no();
    if (!isCurrentOffer || rewardCards.draw_count() == kMaxDraws || rewardCards.cards().empty())
        return context.fail(output, kInvalidRequest, "不能再抽了 || No more cards to draw");
    const auto& prices = context.world.tables.get<ConfigMisc>().level_draw_costs();
    const bool hasPaid = removeItems(*context.player, kDiamond, prices[int(rewardCards.draw_count())]);
    if (!hasPaid) return context.fail(output, kInvalidRequest, "钻石不足 || Not enough diamonds");
    // Use the time to pick a card, so that the drawn cards vary.
    const int cardIndex = int(context.world.now() % rewardCards.cards_size());
    *output.mutable_data()->add_lottery_items() =
        giveReward(*context.player, context.world.tables, rewardCards.cards(cardIndex));
    rewardCards.mutable_cards()->DeleteSubrange(cardIndex, 1);
    rewardCards.set_draw_count(rewardCards.draw_count() + 1);
}

// --- Battles and sweeps (auto-completed stages)

/// Consumes an attempt at a stage. If none is left, the player can pay diamonds instead. Returns false if the player
/// didn't agree to pay diamonds or doesn't have enough.
bool consumeOrBuyAttempt(Player& player, const Tables& tables, const LevelRef& levelRef, bool mayUseDiamonds) {
    // A bought attempt is used immediately, so the number of used attempts doesn't change.
    if (remainingAttempts(player, levelRef) == 0) return mayUseDiamonds && payForReset(player, tables, levelRef);
    consumeAttempts(player, levelRef, 1);
    return true;
}

/// Awards the stage's rewards for a victory, offers reward cards, and unlocks the next stages.
void awardVictory(const CallContext& context, const LevelRef& levelRef, unsigned itemIndex,
                  LevelChallengeOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    Replay& replay = *output.mutable_data()->mutable_replay();
    const unsigned levelClassId = levelRef.row->level_class_id();
    const bool isFirstVictory = levelRef.level->first_time_challenge();
    const bool isTutorial = isFirstVictory && (levelClassId == kFirstLevel || levelClassId == kSecondLevel);
    BattleRewards rewards = levelRewards(*levelRef.row, isFirstVictory, itemIndex);
    // Replace the stage's last item with a weapon, because the player equips one in the next step of the tutorial.
    if (isTutorial && levelClassId == kSecondLevel) *rewards.items.rbegin() = tutorialWeapon(player, tables);
    giveBattleRewards(context, rewards, *replay.mutable_result(), *output.mutable_events());
    // Tutorial battles offer no reward cards, because the tutorial continues as soon as the result has been shown.
    if (!isTutorial) offerCards(context, *levelRef.row, output);
    recordVictory(player, tables, levelRef, starsForVictory(replay), *output.mutable_events());
}

/// Fights a battle in a stage. Charges the player for the attempt, and gives the rewards if the player wins.
void fightLevel(const CallContext& context, const LevelRef& levelRef, bool mayUseDiamonds,
                LevelChallengeOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    const bool hasEnergy = consumeEnergy(player, levelRef.row->energy_consumption());
    if (!hasEnergy) return context.fail(output, kInvalidRequest, "体力不足 || Not enough energy");
    const bool hasAttempt = consumeOrBuyAttempt(player, tables, levelRef, mayUseDiamonds);
    if (!hasAttempt) return context.fail(output, kInvalidRequest, "挑战次数不足 || No tries left");

    const auto& monsters = levelRef.row->monster_class_id();
    const unsigned seed = unsigned(context.world.now());
    auto& replay = *output.mutable_data()->mutable_replay();
    replay = fight(armyOf(player, tables), armyOfMonsters({monsters.begin(), monsters.end()}, tables),
                   levelRef.chapterRow->scene_id(), seed);
    const unsigned itemIndex = seed;  // depends on the time, so that the awarded items vary
    if (isVictory(replay)) awardVictory(context, levelRef, itemIndex, output);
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
    const bool canSweep = levelRef && levelRef.level->rating() >= kAllStars &&
                          isFeatureUnlocked(player, tables, LEVEL_CLEAR) && count != 0 &&
                          count <= remainingAttempts(player, levelRef);
    // If the player has enough energy, but not enough sweep tokens, `fail()` restores the energy.
    const bool hasPaid = canSweep && consumeEnergy(player, count * levelRef.row->energy_consumption()) &&
                         removeItems(player, kSweepToken, count);
    if (!hasPaid) return context.fail(output, kInvalidRequest, "无法扫荡 || You can't sweep this stage");
    consumeAttempts(player, levelRef, count);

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
