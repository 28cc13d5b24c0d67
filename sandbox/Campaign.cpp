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

bool takeEnergy(Player& player, unsigned energy) {
    auto& status = *player.mutable_status();
    if (status.energy() < energy) return false;
    status.set_energy(status.energy() - energy);
    return true;
}

Gains gainsOf(const Level::Information& row, bool isFirst, unsigned turn) {
    Gains gains{.coins = row.reward_coin(),
                .diamonds = isFirst ? row.reward_diamond() : 0,
                .experience = unsigned(row.reward_player_experience()),
                .heroExperience = unsigned(row.reward_hero_experience())};
    for (int i = 0; i < row.reward_stuff_size(); ++i)
        if (isFirst || unsigned(i) == turn % unsigned(row.reward_stuff_size()))
            *gains.items.Add() = row.reward_stuff(i);
    return gains;
}

Gains gainsOfSweeps(const CallContext& context, const Level::Information& row, unsigned count) {
    const unsigned firstTurn = unsigned(context.world.now());  // depends on the time, so that the awarded items vary
    Gains sum;
    for (unsigned turn = 0; turn < count; ++turn) {
        const Gains one = gainsOf(row, false, firstTurn + turn);
        sum.coins += one.coins;
        sum.experience += one.experience;
        sum.heroExperience += one.heroExperience;
        for (const Looted& thing : one.items) addUp(sum.items, thing);
    }
    return sum;
}

namespace {

// --- Progress

/// Creates a new player's chapters and unlocks all stages that the player's level allows.
void begin(const Tables& tables, Player& player) {
    const auto* const campaign =
        find(tables.get<Campaign::All>().campaigns(), &Campaign::Information::campaign_class_id, kMainCampaign);
    if (!campaign) return;
    for (const auto& row : campaign->all_chapter_informations()) {
        Chapter& chapter = *player.mutable_campaign()->add_chapters();
        chapter.set_chapter_class_id(row.chapter_class_id());
        chapter.set_state(Chapter::LOCKED);
        for (const unsigned id : row.level_class_id_list()) {
            const auto* const level = find(campaign->all_level_informations(), &Level::Information::level_class_id, id);
            if (level && level->player_level_allowed() <= player.status().level()) openLevel(player, tables, id);
        }
    }
}

void getCampaign(CallContext& context, const CampaignGetInput& input, CampaignGetOutput& output) {
    if (input.data().campaign_id() != kMainCampaign) return;
    if (context.player->campaign().chapters().empty()) begin(context.world.tables, *context.player);
    *output.mutable_campaign() = context.player->campaign();
}

// --- Attempts

/// Returns how many attempts at this stage are left today. All stages with a `conditional_type` share one daily limit.
unsigned triesLeft(const Player& player, const LevelRef& place) {
    if (place.row->conditional_type() != 0) return player.status().conditional_campaign_challenge_times_left();
    return place.row->challenge_threshold() - std::min(place.level->times(), place.row->challenge_threshold());
}

void useTries(Player& player, const LevelRef& place, unsigned count) {
    auto& status = *player.mutable_status();
    if (place.row->conditional_type() != 0)
        status.set_conditional_campaign_challenge_times_left(status.conditional_campaign_challenge_times_left() -
                                                             count);
    else
        place.level->set_times(place.level->times() + count);
}

/// Charges the player for resetting the attempts at a stage. The price increases with each reset on the same day.
bool payForReset(Player& player, const Tables& tables, const LevelRef& place) {
    if (place.row->conditional_type() != 0) return false;
    const auto* const rate = rangeFor(tables.get<ConfigMisc>().level_reset_fee_config(), place.level->reset_times());
    const unsigned price = (rate ? unsigned(rate->fee_rate()) : 1) * place.row->extra_challenge_diamonds();
    if (!takeItems(player, kDiamond, price)) return false;
    place.level->set_reset_times(place.level->reset_times() + 1);
    return true;
}

void resetLevel(CallContext& context, const LevelResetInput& input, LevelResetOutput& output) {
    const LevelRef place = findLevel(*context.player, context.world.tables, input.data().level_class_id());
    // If all attempts are already available, the reset succeeds without a charge. This happens if a new day has begun,
    // or if an earlier reset succeeded but its response was lost.
    const bool hasAll = place && place.row->conditional_type() == 0 && place.level->times() == 0;
    if (!hasAll && (!place || !payForReset(*context.player, context.world.tables, place)))
        return context.refuse(output, kNotPossible, "无法重置 || This can't be reset");
    place.level->set_times(0);
}

// --- Rewards

Looted card(LootedType type, unsigned classId, unsigned quantity) {
    Looted thing;
    thing.set_looted_type(type);
    thing.set_item_class_id(classId);
    thing.set_quantity(quantity);
    return thing;
}

/// Returns a weapon for the first hero in the formation. The player equips it in the next step of the tutorial.
Looted firstWeapon(Player& player, const Tables& tables) {
    const Hero* const hero = findHero(player, player.formation().queue(0));
    const auto* const row =
        hero ? find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, hero->hero_class_id())
             : nullptr;
    for (const auto& weapon : tables.get<Equipment::All>().equipments())
        if (row && weapon.category() == Equipment::WEAPON && weapon.vocation() == row->vocation())
            return card(EQUIPMENT, weapon.equipment_class_id(), 1);
    return card(ITEM, kCoin, 500);
}

/// Records a victory in a stage and unlocks the stages that depend on it. Adds an event if this also unlocks a new
/// chapter.
void passLevel(Player& player, const Tables& tables, const LevelRef& place, unsigned stars, EventList& events) {
    place.level->set_rating(std::max(place.level->rating(), stars));
    place.level->set_first_time_challenge(false);
    for (const unsigned next : levelsAfter(tables, place.row->level_class_id())) {
        if (!openLevel(player, tables, next)) continue;
        auto& event = *events.add_events();
        event.set_event(EventList::NEXT_CHAPTER);
        event.set_next_charpter_id(findLevel(player, tables, next).chapter->chapter_class_id());
    }
}

// --- Reward cards

/// Offers eight reward cards. The player can draw up to three of them, until the next victory replaces the offer.
void offerCards(const CallContext& context, const Level::Information& row, LevelChallengeOutput& output) {
    LevelDraw& draw = *context.state->mutable_draw();
    draw.Clear();
    draw.set_batch_no(std::to_string(row.level_class_id()) + "-" + std::to_string(context.world.now()));
    for (const Looted& thing : row.reward_stuff())
        *draw.add_cards() = card(thing.looted_type(), thing.item_class_id(), 2 * thing.quantity());
    constexpr unsigned kGoldenKey = 17010;
    for (const Looted& thing : {card(ITEM, kCoin, 5 * row.reward_coin()), card(ITEM, kSweepToken, 2),
                                card(SOUL, 1008, 1), card(ITEM, kGoldenKey, 1), card(ITEM, kHolyWine, 1),
                                card(ITEM, kDiamond, 5), card(EQUIPMENT_FRAGMENT, 2006, 1)})
        if (draw.cards_size() < 8) *draw.add_cards() = thing;
    *output.mutable_data()->mutable_lottery_items() = draw.cards();
    output.mutable_data()->set_batch_no(draw.batch_no());
}

void drawCard(CallContext& context, const LevelBonusDrawInput& input, LevelBonusDrawOutput& output) {
    constexpr unsigned kMax = 3;
    LevelDraw& draw = *context.state->mutable_draw();
    if (draw.batch_no() != input.data().batch_no() || draw.draws() == kMax || draw.cards().empty())
        return context.refuse(output, kNotPossible, "不能再抽了 || No more cards to draw");
    const auto& costs = context.world.tables.get<ConfigMisc>().level_draw_costs();
    if (!takeItems(*context.player, kDiamond, costs[int(draw.draws())]))
        return context.refuse(output, kNotPossible, "钻石不足 || Not enough diamonds");
    const int drawn = int(context.world.now() % draw.cards_size());
    *output.mutable_data()->add_lottery_items() = give(*context.player, context.world.tables, draw.cards(drawn));
    draw.mutable_cards()->DeleteSubrange(drawn, 1);
    draw.set_draws(draw.draws() + 1);
}

// --- Battles and sweeps

/// Charges the player for an attempt at a stage and computes the battle. If the player wins, awards the stage's
/// rewards.
void fightAt(const CallContext& context, const LevelRef& place, bool usesDiamonds, LevelChallengeOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    if (!takeEnergy(player, place.row->energy_consumption()))
        return context.refuse(output, kNotPossible, "体力不足 || Not enough energy");
    if (triesLeft(player, place) != 0)
        useTries(player, place, 1);
    else if (!usesDiamonds || !payForReset(player, tables, place))
        return context.refuse(output, kNotPossible, "挑战次数不足 || No tries left");

    const auto& monsters = place.row->monster_class_id();
    const unsigned seed = unsigned(context.world.now());
    auto& replay = *output.mutable_data()->mutable_replay();
    replay = fight(armyOf(player, tables), armyOfMonsters({monsters.begin(), monsters.end()}, tables),
                   place.chapterRow->scene_id(), seed);
    if (replay.result().title() < Result::VICTORY_S) return;

    const bool isFirst = place.level->first_time_challenge();
    Gains gains = gainsOf(*place.row, isFirst, seed);
    if (isFirst && place.row->level_class_id() == kSecondLevel) *gains.items.rbegin() = firstWeapon(player, tables);
    const bool isGuided =
        isFirst && (place.row->level_class_id() == kFirstLevel || place.row->level_class_id() == kSecondLevel);
    reward(context, gains, *replay.mutable_result(), *output.mutable_events());
    if (!isGuided) offerCards(context, *place.row, output);
    passLevel(player, tables, place, unsigned(replay.result().title() - Result::DEFEAT_L), *output.mutable_events());
}

void challengeLevel(CallContext& context, const LevelChallengeInput& input, LevelChallengeOutput& output) {
    const LevelRef place = findLevel(*context.player, context.world.tables, input.data().level_class_id());
    if (!place) return context.refuse(output, kNotPossible, "关卡未开放 || This stage is locked");
    fightAt(context, place, input.data().use_diamond(), output);
}

void sweepLevel(CallContext& context, const LevelClearInput& input, LevelClearOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    const LevelRef place = findLevel(player, tables, input.data().level_class_id());
    const unsigned count = input.data().count();
    if (!place || place.level->rating() < kAllStars || !isOpen(player, tables, LEVEL_CLEAR) || count == 0 ||
        triesLeft(player, place) < count || !takeEnergy(player, count * place.row->energy_consumption()) ||
        !takeItems(player, kSweepToken, count))
        return context.refuse(output, kNotPossible, "无法扫荡 || You can't sweep this stage");
    useTries(player, place, count);

    sweep(context, *place.row, count, output);
}

}  // namespace

void addCampaign(World& world) {
    world.handleForPlayer<CampaignGetInput, CampaignGetOutput>("Game/CampaignGet", getCampaign);
    world.handleForPlayer<LevelChallengeInput, LevelChallengeOutput>("Battle/LevelChallenge", challengeLevel);
    world.handleForPlayer<LevelClearInput, LevelClearOutput>("Battle/LevelClear", sweepLevel);
    world.handleForPlayer<LevelResetInput, LevelResetOutput>("Battle/LevelReset", resetLevel);
    world.handleForPlayer<LevelBonusDrawInput, LevelBonusDrawOutput>("Battle/LevelBonusDraw", drawCard);
}

}  // namespace sandbox
