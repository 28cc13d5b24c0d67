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

struct DrawTerms {
    HeroDrawType type;
    unsigned cost;
    unsigned freeDrawsPerDay;
    unsigned freeDrawInterval;  // seconds between free draws
    Quality minQuality, maxQuality;
};
constexpr unsigned kHour = 60 * 60;
constexpr DrawTerms kDrawTypes[] = {
    {WARRIOR, 20, 3, kHour / 6, D, B},
    {ELITE, 100, 1, 8 * kHour, C, A},
    {KING, 280, 1, 48 * kHour, B, S},
    {TEN, 2520, 0, 0, B, S},
};
constexpr DrawTerms kTutorialDraw{NEWBIE, 0, 0, 0, B, B};

using HeroRow = Hero::Information;

std::vector<const HeroRow*> drawableHeroes(const Tables& tables, const DrawTerms& terms) {
    std::vector<const HeroRow*> heroes;
    for (const HeroRow& row : tables.get<Hero::All>().heroes())
        if (terms.minQuality <= row.quality() && row.quality() <= terms.maxQuality) heroes.push_back(&row);
    return heroes;
}

bool ownsHero(const Player& player, const HeroRow& row) {
    return find(player.storage().storage_hero().heroes(), &Hero::hero_class_id, row.hero_class_id());
}

// --- Costs

FreeDraws& freeDrawsOf(const CallContext& context, const DrawTerms& terms) {
    HeroDraws& draws = *context.playerState->mutable_hero_draws();
    const unsigned today = calendarDay(context.world.now());
    if (draws.day() != today)
        for (FreeDraws& freeDraws : *draws.mutable_free_draws()) freeDraws.set_used(0);
    draws.set_day(today);
    FreeDraws* const existingEntry = find(*draws.mutable_free_draws(), &FreeDraws::type, unsigned(terms.type));
    FreeDraws& freeDraws = existingEntry ? *existingEntry : *draws.add_free_draws();
    freeDraws.set_type(terms.type);
    return freeDraws;
}

BarPolicy createPolicy(const CallContext& context, const DrawTerms& terms) {
    const FreeDraws& freeDraws = freeDrawsOf(context, terms);
    const unsigned freeDrawsLeft = terms.freeDrawsPerDay - std::min(freeDraws.used(), terms.freeDrawsPerDay);
    BarPolicy policy;
    policy.set_draw_type(terms.type);
    policy.set_limit_times(terms.freeDrawsPerDay);
    policy.set_left_times(freeDrawsLeft);
    policy.set_left_seconds(
        freeDrawsLeft == 0 ? 0 : unsigned(std::max(freeDraws.ready_at() - context.world.now(), std::int64_t(0))));
    policy.set_cost(terms.cost);
    policy.set_can_first_time_pay(false);
    for (int quality = terms.maxQuality; quality >= terms.minQuality; --quality)
        policy.add_qualitypossibilities(Quality(quality));
    if (terms.type != TEN) return policy;
    for (const HeroRow* const row : drawableHeroes(context.world.tables, terms))
        if (row->quality() >= A && policy.ghost_box_hero_class_id_size() < 4)
            policy.add_ghost_box_hero_class_id(row->hero_class_id());
    return policy;
}

void addPolicies(const CallContext& context, BarPolicyOutputData& output) {
    for (const DrawTerms& terms : kDrawTypes) *output.add_policy_data() = createPolicy(context, terms);
}

bool payForDraw(const CallContext& context, const DrawTerms& terms) {
    const BarPolicy policy = createPolicy(context, terms);
    if (policy.left_times() == 0 || policy.left_seconds() != 0)
        return removeItems(*context.player, kDiamond, terms.cost);
    FreeDraws& freeDraws = freeDrawsOf(context, terms);
    freeDraws.set_used(freeDraws.used() + 1);
    freeDraws.set_ready_at(context.world.now() + terms.freeDrawInterval);
    return true;
}

// --- Drawn heroes

/// Gives the player a random hero. If the player already owns this hero, gives souls of the hero instead.
Looted drawRandomHero(const CallContext& context, const std::vector<const HeroRow*>& heroes) {
    HeroDraws& draws = *context.playerState->mutable_hero_draws();
    draws.set_count(draws.count() + 1);
    std::minstd_rand random(unsigned(context.world.now()) + draws.count() * 7919);
    random.discard(3);
    const HeroRow& row = *heroes[random() % heroes.size()];
    const bool isNew = !ownsHero(*context.player, row);
    Looted loot;
    loot.set_looted_type(isNew ? HERO : SOUL);
    loot.set_item_class_id(row.hero_class_id());
    loot.set_quantity(isNew ? 1 : std::max(row.fragment_count() / 4, 1u));
    if (isNew)
        loot.set_item_id(giveHero(*context.player, context.world.tables, row.hero_class_id()).hero_id());
    else
        giveSouls(*context.player, row.hero_class_id(), loot.quantity());
    return loot;
}

void drawHeroes(const CallContext& context, const DrawTerms& terms, HeroDrawNewOutputData& output) {
    const auto heroes = drawableHeroes(context.world.tables, terms);
    const int count = terms.type == TEN ? 10 : 1;
    for (int i = 0; i < count; ++i) *output.add_items() = drawRandomHero(context, heroes);
}

/// Handles the tutorial's free draw, which each player can make once. Prefers heroes that the player doesn't own yet,
/// because the next step of the tutorial is to add the new hero to the formation.
void drawTutorialHero(CallContext& context, HeroDrawNewOutput& output) {
    HeroDraws& draws = *context.playerState->mutable_hero_draws();
    if (draws.is_tutorial_done()) return context.fail(output, kInvalidRequest, "这次召集已经用过 || Already used");
    draws.set_is_tutorial_done(true);
    auto heroes = drawableHeroes(context.world.tables, kTutorialDraw);
    std::erase_if(heroes, [&context](const HeroRow* row) { return ownsHero(*context.player, *row); });
    if (heroes.empty()) heroes = drawableHeroes(context.world.tables, kTutorialDraw);
    *output.mutable_data()->add_items() = drawRandomHero(context, heroes);
    output.mutable_events()->add_events()->set_event(EventList::FIRST_TIME_SET_FORMATION);
    addPolicies(context, *output.mutable_bar_policy_data());
}

// --- Request handlers

void getPolicies(CallContext& context, const BarPolicyInput&, BarPolicyOutput& output) {
    addPolicies(context, *output.mutable_data());
}

void drawHero(CallContext& context, const HeroDrawInput& input, HeroDrawNewOutput& output) {
    const HeroDrawType type = input.data().type();
    if (type == NEWBIE) return drawTutorialHero(context, output);
    const auto* const terms = std::find_if(std::begin(kDrawTypes), std::end(kDrawTypes),
                                           [&](const DrawTerms& candidate) { return candidate.type == type; });
    if (terms == std::end(kDrawTypes)) return context.fail(output, kInvalidRequest, "没有这种召集 || Card not found");
    if (!payForDraw(context, *terms)) return context.fail(output, kInvalidRequest, "钻石不足 || Not enough diamonds");
    drawHeroes(context, *terms, *output.mutable_data());
    addPolicies(context, *output.mutable_bar_policy_data());
}

void useDrawCard(CallContext& context, const DrawCardUseInput& input, DrawCardUseNewOutput& output) {
    const unsigned classId = input.data().misc_class_id();
    const auto* const item =
        find(context.world.tables.get<Item::All>().items(), &Item::Information::item_class_id, classId);
    if (!item || item->item_type() != Item::DrawCard || !removeItems(*context.player, classId, 1))
        return context.fail(output, kInvalidRequest, "没有召集令 || You have no Recruit Token");
    constexpr unsigned kKingDrawIndex = 2;
    drawHeroes(context, kDrawTypes[kKingDrawIndex], *output.mutable_data());
}

}  // namespace

void startDrawTutorial(const CallContext& context, EventList& events, bool isEntering) {
    HeroDraws& draws = *context.playerState->mutable_hero_draws();
    if (draws.is_tutorial_done() || !isLevelWon(*context.player, kSecondLevel) ||
        (draws.is_tutorial_started() && !isEntering))
        return;
    draws.set_is_tutorial_started(true);
    events.add_events()->set_event(EventList::FIRST_TIME_DRAW_HERO);
}

void registerDrawsHandlers(World& world) {
    world.registerPlayerHandler<BarPolicyInput, BarPolicyOutput>("UserData/BarPolicy", getPolicies);
    world.registerPlayerHandler<HeroDrawInput, HeroDrawNewOutput>("UserData/HeroDrawNew", drawHero);
    world.registerPlayerHandler<DrawCardUseInput, DrawCardUseNewOutput>("UserData/DrawCardUseNew", useDrawCard);
}

}  // namespace sandbox
