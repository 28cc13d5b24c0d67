// Hero draws, which recruit random heroes. Players pay for them with diamonds or an item. Some draws are free.
#include <random>

#include "Contract/Game/Server/BarPolicyInput.pb.h"
#include "Contract/Game/Server/BarPolicyOutput.pb.h"
#include "Contract/Game/UserData/DrawCardUseInput.pb.h"
#include "Contract/Game/UserData/DrawCardUseNewOutput.pb.h"
#include "Contract/Game/UserData/HeroDrawInput.pb.h"
#include "Contract/Game/UserData/HeroDrawNewOutput.pb.h"
#include "Entity/Game/UserData/Item.pb.h"
#include "sandbox/Levels.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::server;
using namespace qorv::pb::contract::game::user_data;
using namespace qorv::pb::entity::common;
using namespace qorv::pb::entity::game::server;
using namespace qorv::pb::entity::game::user_data;
using qorv::pb::entity::game::event_data::EventList;

namespace {

/// A type of hero draw: its price, its free draws, and the possible qualities of the drawn heroes.
struct DrawOption {
    HeroDrawType type;
    unsigned price;  // in diamonds
    unsigned freeDrawsPerDay;
    unsigned freeDrawSeconds;  // time between free draws
    Quality minQuality, maxQuality;
};
constexpr unsigned kHourSeconds = 60 * 60;
constexpr DrawOption kWarriorDraw{WARRIOR, 20, 3, kHourSeconds / 6, D, B};
constexpr DrawOption kEliteDraw{ELITE, 100, 1, 8 * kHourSeconds, C, A};
constexpr DrawOption kKingDraw{KING, 280, 1, 48 * kHourSeconds, B, S};
constexpr DrawOption kTenDraws{TEN, 2520, 0, 0, B, S};
constexpr const DrawOption* kDrawOptions[] = {&kWarriorDraw, &kEliteDraw, &kKingDraw, &kTenDraws};
constexpr DrawOption kTutorialDraw{NEWBIE, 0, 0, 0, B, B};

using HeroRow = Hero::Information;

std::vector<const HeroRow*> obtainableHeroes(const Tables& tables, const DrawOption& option) {
    std::vector<const HeroRow*> heroes;
    for (const HeroRow& row : tables.get<Hero::All>().heroes())
        if (option.minQuality <= row.quality() && row.quality() <= option.maxQuality) heroes.push_back(&row);
    return heroes;
}

/// Returns null if no draw has this type.
const DrawOption* findDrawOption(HeroDrawType type) {
    for (const DrawOption* const option : kDrawOptions)
        if (option->type == type) return option;
    return nullptr;
}

bool ownsHero(const Player& player, const HeroRow& row) {
    return find(player.storage().storage_hero().heroes(), &Hero::hero_class_id, row.hero_class_id());
}

// --- Prices

/// Returns the player's record of today's free draws of this type.
FreeDraws& todaysFreeDraws(const CallContext& context, const DrawOption& option) {
    HeroDraws& draws = *context.playerState->mutable_hero_draws();
    const unsigned today = calendarDay(context.world.now());
    if (draws.day() != today)
        for (FreeDraws& freeDraws : *draws.mutable_free_draws()) freeDraws.set_used(0);
    draws.set_day(today);
    FreeDraws* const existingRecord = find(*draws.mutable_free_draws(), &FreeDraws::type, unsigned(option.type));
    FreeDraws& freeDraws = existingRecord ? *existingRecord : *draws.add_free_draws();
    freeDraws.set_type(option.type);
    return freeDraws;
}

/// Returns the data that the client shows about a type of draw: its price, the free draws, and the possible qualities.
BarPolicy createPolicy(const CallContext& context, const DrawOption& option) {
    constexpr int kMaxListedHeroes = 4;
    const FreeDraws& freeDraws = todaysFreeDraws(context, option);
    const unsigned remainingFreeDraws = option.freeDrawsPerDay - std::min(freeDraws.used(), option.freeDrawsPerDay);
    const std::int64_t secondsToFreeDraw = std::max<std::int64_t>(freeDraws.ready_at() - context.world.now(), 0);
    BarPolicy policy;
    policy.set_draw_type(option.type);
    policy.set_limit_times(option.freeDrawsPerDay);
    policy.set_left_times(remainingFreeDraws);
    policy.set_left_seconds(remainingFreeDraws == 0 ? 0 : unsigned(secondsToFreeDraw));
    policy.set_cost(option.price);
    policy.set_can_first_time_pay(false);
    for (int quality = option.maxQuality; quality >= option.minQuality; --quality)
        policy.add_qualitypossibilities(Quality(quality));
    if (option.type != TEN) return policy;
    // `ghost_box_hero_class_id` lists example heroes for the shop's ten-draw card.
    for (const HeroRow* const row : obtainableHeroes(context.world.tables, option))
        if (row->quality() >= A && policy.ghost_box_hero_class_id_size() < kMaxListedHeroes)
            policy.add_ghost_box_hero_class_id(row->hero_class_id());
    return policy;
}

void addPolicies(const CallContext& context, BarPolicyOutputData& output) {
    for (const DrawOption* const option : kDrawOptions) *output.add_policy_data() = createPolicy(context, *option);
}

/// Uses a free draw if one is available. Otherwise, charges the price, and returns false if the player can't afford it.
bool payForDraw(const CallContext& context, const DrawOption& option) {
    const BarPolicy policy = createPolicy(context, option);
    const bool isFree = policy.left_times() != 0 && policy.left_seconds() == 0;
    if (!isFree) return removeItems(*context.player, kDiamond, option.price);
    FreeDraws& freeDraws = todaysFreeDraws(context, option);
    freeDraws.set_used(freeDraws.used() + 1);
    freeDraws.set_ready_at(context.world.now() + option.freeDrawSeconds);
    return true;
}

// --- Drawn heroes

/// Gives the player a random hero. If the player already owns this hero, gives hero souls instead, which are needed to
/// summon and ascend heroes.
Looted drawRandomHero(const CallContext& context, const std::vector<const HeroRow*>& heroes) {
    HeroDraws& draws = *context.playerState->mutable_hero_draws();
    draws.set_count(draws.count() + 1);
    // Include the number of draws in the seed, so that two draws in the same second have different results.
    std::minstd_rand random(unsigned(context.world.now()) + draws.count() * 7919);
    random.discard(3);  // skip the first numbers, which are similar for similar seeds
    const HeroRow& row = *heroes[random() % heroes.size()];
    // A quarter of the souls needed to summon this hero.
    const unsigned soulCount = std::max(row.fragment_count() / 4, 1u);
    const Looted reward = ownsHero(*context.player, row) ? createReward(SOUL, row.hero_class_id(), soulCount)
                                                         : createReward(HERO, row.hero_class_id(), 1);
    return giveReward(*context.player, context.world.tables, reward);
}

void drawHeroes(const CallContext& context, const DrawOption& option, HeroDrawNewOutputData& output) {
    const auto heroes = obtainableHeroes(context.world.tables, option);
    const int count = option.type == TEN ? 10 : 1;
    for (int i = 0; i < count; ++i) *output.add_items() = drawRandomHero(context, heroes);
}

/// Handles the tutorial's free draw, which each player can make once. Prefers heroes that the player doesn't own yet,
/// because the next step of the tutorial is to add the new hero to the formation.
void drawTutorialHero(CallContext& context, HeroDrawNewOutput& output) {
    HeroDraws& draws = *context.playerState->mutable_hero_draws();
    if (draws.is_tutorial_done()) return context.fail(output, kInvalidRequest, "这次召集已经用过 || Already used");
    draws.set_is_tutorial_done(true);
    auto heroes = obtainableHeroes(context.world.tables, kTutorialDraw);
    std::erase_if(heroes, [&context](const HeroRow* row) { return ownsHero(*context.player, *row); });
    if (heroes.empty()) heroes = obtainableHeroes(context.world.tables, kTutorialDraw);
    *output.mutable_data()->add_items() = drawRandomHero(context, heroes);
    output.mutable_events()->add_events()->set_event(EventList::FIRST_TIME_SET_FORMATION);
    addPolicies(context, *output.mutable_bar_policy_data());
}

// --- Request handlers

void getPolicies(CallContext& context, const BarPolicyInput&, BarPolicyOutput& output) {
    addPolicies(context, *output.mutable_data());
}

void drawHero(CallContext& context, const HeroDrawInput& input, HeroDrawNewOutput& output) {
    if (input.data().type() == NEWBIE) return drawTutorialHero(context, output);
    const DrawOption* const option = findDrawOption(input.data().type());
    if (!option) return context.fail(output, kInvalidRequest, "没有这种召集 || Card not found");
    const bool hasPaid = payForDraw(context, *option);
    if (!hasPaid) return context.fail(output, kInvalidRequest, "钻石不足 || Not enough diamonds");
    drawHeroes(context, *option, *output.mutable_data());
    addPolicies(context, *output.mutable_bar_policy_data());
}

void useDrawCard(CallContext& context, const DrawCardUseInput& input, DrawCardUseNewOutput& output) {
    const unsigned itemClassId = input.data().misc_class_id();
    const auto* const row =
        find(context.world.tables.get<Item::All>().items(), &Item::Information::item_class_id, itemClassId);
    const bool isDrawCard = row && row->item_type() == Item::DrawCard;
    const bool hadCard = isDrawCard && removeItems(*context.player, itemClassId, 1);
    if (!hadCard) return context.fail(output, kInvalidRequest, "没有召集令 || You have no Recruit Token");
    drawHeroes(context, kKingDraw, *output.mutable_data());
}

}  // namespace

void startDrawTutorial(const CallContext& context, EventList& events, bool isEnteringGame) {
    HeroDraws& draws = *context.playerState->mutable_hero_draws();
    if (draws.is_tutorial_done() || !isLevelWon(*context.player, kSecondLevel)) return;
    // If this tutorial step has already been started, repeat it only when the player enters the game.
    if (draws.is_tutorial_started() && !isEnteringGame) return;
    draws.set_is_tutorial_started(true);
    events.add_events()->set_event(EventList::FIRST_TIME_DRAW_HERO);
}

void registerDrawsHandlers(World& world) {
    world.registerPlayerHandler<BarPolicyInput, BarPolicyOutput>("UserData/BarPolicy", getPolicies);
    world.registerPlayerHandler<HeroDrawInput, HeroDrawNewOutput>("UserData/HeroDrawNew", drawHero);
    world.registerPlayerHandler<DrawCardUseInput, DrawCardUseNewOutput>("UserData/DrawCardUseNew", useDrawCard);
}

}  // namespace sandbox
