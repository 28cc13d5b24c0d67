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
    unsigned freeADay;
    unsigned wait;  // seconds between free draws
    Quality worst, best;
};
constexpr unsigned kHour = 60 * 60;
constexpr DrawTerms kDrawTypes[] = {
    {WARRIOR, 20, 3, kHour / 6, D, B},
    {ELITE, 100, 1, 8 * kHour, C, A},
    {KING, 280, 1, 48 * kHour, B, S},
    {TEN, 2520, 0, 0, B, S},
};
constexpr DrawTerms kFirst{NEWBIE, 0, 0, 0, B, B};

using HeroRow = Hero::Information;

std::vector<const HeroRow*> heroesOf(const Tables& tables, const DrawTerms& terms) {
    std::vector<const HeroRow*> heroes;
    for (const HeroRow& row : tables.get<Hero::All>().heroes())
        if (terms.worst <= row.quality() && row.quality() <= terms.best) heroes.push_back(&row);
    return heroes;
}

bool isOwned(const Player& player, const HeroRow& row) {
    return find(player.storage().storage_hero().heroes(), &Hero::hero_class_id, row.hero_class_id());
}

// --- Costs

FreeDraws& freeDrawsOf(const CallContext& context, const DrawTerms& terms) {
    HeroDraws& draws = *context.state->mutable_hero_draws();
    const unsigned today = dayOf(context.world.now());
    if (draws.day() != today)
        for (FreeDraws& each : *draws.mutable_free()) each.set_used(0);
    draws.set_day(today);
    FreeDraws* const found = find(*draws.mutable_free(), &FreeDraws::type, unsigned(terms.type));
    FreeDraws& free = found ? *found : *draws.add_free();
    free.set_type(terms.type);
    return free;
}

BarPolicy policyOf(const CallContext& context, const DrawTerms& terms) {
    const FreeDraws& free = freeDrawsOf(context, terms);
    const unsigned left = terms.freeADay - std::min(free.used(), terms.freeADay);
    BarPolicy policy;
    policy.set_draw_type(terms.type);
    policy.set_limit_times(terms.freeADay);
    policy.set_left_times(left);
    policy.set_left_seconds(left == 0 ? 0 : unsigned(std::max(free.ready_at() - context.world.now(), std::int64_t(0))));
    policy.set_cost(terms.cost);
    policy.set_can_first_time_pay(false);
    for (int quality = terms.best; quality >= terms.worst; --quality) policy.add_qualitypossibilities(Quality(quality));
    if (terms.type != TEN) return policy;
    for (const HeroRow* const row : heroesOf(context.world.tables, terms))
        if (row->quality() >= A && policy.ghost_box_hero_class_id_size() < 4)
            policy.add_ghost_box_hero_class_id(row->hero_class_id());
    return policy;
}

void tellPolicies(const CallContext& context, BarPolicyOutputData& output) {
    for (const DrawTerms& terms : kDrawTypes) *output.add_policy_data() = policyOf(context, terms);
}

bool pay(const CallContext& context, const DrawTerms& terms) {
    const BarPolicy policy = policyOf(context, terms);
    if (policy.left_times() == 0 || policy.left_seconds() != 0) return takeItems(*context.player, kDiamond, terms.cost);
    FreeDraws& free = freeDrawsOf(context, terms);
    free.set_used(free.used() + 1);
    free.set_ready_at(context.world.now() + terms.wait);
    return true;
}

// --- Drawn heroes

/// Gives the player a random hero. If the player already owns this hero, gives souls of the hero instead.
Looted drawOne(const CallContext& context, const std::vector<const HeroRow*>& heroes) {
    HeroDraws& draws = *context.state->mutable_hero_draws();
    draws.set_count(draws.count() + 1);
    std::minstd_rand random(unsigned(context.world.now()) + draws.count() * 7919);
    random.discard(3);
    const HeroRow& row = *heroes[random() % heroes.size()];
    const bool isNew = !isOwned(*context.player, row);
    Looted drawn;
    drawn.set_looted_type(isNew ? HERO : SOUL);
    drawn.set_item_class_id(row.hero_class_id());
    drawn.set_quantity(isNew ? 1 : std::max(row.fragment_count() / 4, 1u));
    if (isNew)
        drawn.set_item_id(giveHero(*context.player, context.world.tables, row.hero_class_id()).hero_id());
    else
        giveSouls(*context.player, row.hero_class_id(), drawn.quantity());
    return drawn;
}

void draw(const CallContext& context, const DrawTerms& terms, HeroDrawNewOutputData& output) {
    const auto heroes = heroesOf(context.world.tables, terms);
    const int cards = terms.type == TEN ? 10 : 1;
    for (int card = 0; card < cards; ++card) *output.add_items() = drawOne(context, heroes);
}

/// Handles the tutorial's free draw, which each player can make once. Prefers heroes that the player doesn't own yet,
/// because the next step of the tutorial is to add the new hero to the formation.
void drawFirst(CallContext& context, HeroDrawNewOutput& output) {
    HeroDraws& draws = *context.state->mutable_hero_draws();
    if (draws.is_taught()) return context.refuse(output, kNotPossible, "这次召集已经用过 || Already used");
    draws.set_is_taught(true);
    auto heroes = heroesOf(context.world.tables, kFirst);
    std::erase_if(heroes, [&context](const HeroRow* row) { return isOwned(*context.player, *row); });
    if (heroes.empty()) heroes = heroesOf(context.world.tables, kFirst);
    *output.mutable_data()->add_items() = drawOne(context, heroes);
    output.mutable_events()->add_events()->set_event(EventList::FIRST_TIME_SET_FORMATION);
    tellPolicies(context, *output.mutable_bar_policy_data());
}

// --- Request handlers

void getPolicies(CallContext& context, const BarPolicyInput&, BarPolicyOutput& output) {
    tellPolicies(context, *output.mutable_data());
}

void drawHero(CallContext& context, const HeroDrawInput& input, HeroDrawNewOutput& output) {
    const HeroDrawType type = input.data().type();
    if (type == NEWBIE) return drawFirst(context, output);
    const auto* const terms =
        std::find_if(std::begin(kDrawTypes), std::end(kDrawTypes), [&](const DrawTerms& w) { return w.type == type; });
    if (terms == std::end(kDrawTypes)) return context.refuse(output, kNotPossible, "没有这种召集 || Card not found");
    if (!pay(context, *terms)) return context.refuse(output, kNotPossible, "钻石不足 || Not enough diamonds");
    draw(context, *terms, *output.mutable_data());
    tellPolicies(context, *output.mutable_bar_policy_data());
}

void useDrawCard(CallContext& context, const DrawCardUseInput& input, DrawCardUseNewOutput& output) {
    const unsigned classId = input.data().misc_class_id();
    const auto* const item =
        find(context.world.tables.get<Item::All>().items(), &Item::Information::item_class_id, classId);
    if (!item || item->item_type() != Item::DrawCard || !takeItems(*context.player, classId, 1))
        return context.refuse(output, kNotPossible, "没有召集令 || You have no Recruit Token");
    constexpr unsigned kAsKing = 2;
    draw(context, kDrawTypes[kAsKing], *output.mutable_data());
}

}  // namespace

void teachToDraw(const CallContext& context, EventList& events, bool isEntering) {
    HeroDraws& draws = *context.state->mutable_hero_draws();
    if (draws.is_taught() || !isWon(*context.player, kSecondLevel) || (draws.is_invited() && !isEntering)) return;
    draws.set_is_invited(true);
    events.add_events()->set_event(EventList::FIRST_TIME_DRAW_HERO);
}

void addDraws(World& world) {
    world.handleForPlayer<BarPolicyInput, BarPolicyOutput>("UserData/BarPolicy", getPolicies);
    world.handleForPlayer<HeroDrawInput, HeroDrawNewOutput>("UserData/HeroDrawNew", drawHero);
    world.handleForPlayer<DrawCardUseInput, DrawCardUseNewOutput>("UserData/DrawCardUseNew", useDrawCard);
}

}  // namespace sandbox
