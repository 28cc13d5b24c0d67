// The markets in the activity hub. They sell all kinds of goods and accept several currencies. Goods that the player
// has bought are sold out until the market restocks.
#include "Contract/Game/Market/MarketInfoInput.pb.h"
#include "Contract/Game/Market/MarketInfoOutput.pb.h"
#include "Contract/Game/Market/MarketPurchaseInput.pb.h"
#include "Contract/Game/Market/MarketPurchaseOutput.pb.h"
#include "Contract/Game/Market/MarketResetInput.pb.h"
#include "Contract/Game/Market/MarketResetOutput.pb.h"
#include "sandbox/Fairs.h"

namespace sandbox {

using namespace qorv::pb::contract::game::market;
using namespace qorv::pb::entity::common;
using namespace qorv::pb::entity::game::market_data;
using namespace qorv::pb::entity::game::user_data;
using qorv::pb::entity::game::activity::MarketActivity;

namespace {

constexpr unsigned kFirstActivity = 95011;  // activity ID of the normal market; the IDs of the other markets follow
constexpr unsigned kMaxResets = 5;
constexpr std::int64_t kMerchantStays = 8 * 60, kMerchantIsAway = 2 * 60;  // both in seconds

struct Good {
    LootedType type;
    unsigned classId, count;
    CurrencyType currency;
    unsigned price;
    unsigned salePrice = 0;  // reduced price; 0 if there is no discount
};
using Goods = std::vector<Good>;

struct Place {
    MarketType type;
    const char* hint;
    CurrencyType resetCurrency;
    unsigned resetCost;
    std::vector<Goods> goods;  // lists of goods; each reset switches to the next list
    unsigned activityId = 0;   // activity ID of the conditional campaign that this market belongs to; 0 if none
};
const Place kPlaces[] = {
    {NormalMarket,
     "集市每天补货。 || The market restocks every day.",
     COIN,
     2000,
     {{{ITEM, 17007, 1, COIN, 3000},
       {ITEM, 17005, 5, COIN, 8000, 6000},
       {SOUL, 1008, 5, DIAMOND, 60},
       {EQUIPMENT, 2013, 1, COIN, 20000},
       {EQUIPMENT_FRAGMENT, 2007, 3, DIAMOND, 30, 24},
       {SKILL, 4006, 1, COIN, 5000},
       {SKILL_FRAGMENT, 4005, 1, DIAMOND, 20},
       {HERO, 1007, 1, DIAMOND, 280}},
      {{ITEM, 17010, 1, DIAMOND, 40, 32},
       {ITEM, 17006, 2, COIN, 6000},
       {SOUL, 1003, 5, COIN, 12000},
       {EQUIPMENT, 2011, 1, DIAMOND, 50},
       {SKILL, 4013, 1, COIN, 9000, 7000}}}},
    {BlackMarket,
     "这里什么都卖，谁也不会多问。 || Everything is for sale here, no questions asked.",
     DIAMOND,
     20,
     {{{HERO, 1010, 1, Jade, 300},
       {SOUL, 1009, 10, Jasper, 50},
       {EQUIPMENT, 2006, 1, Jade, 120, 90},
       {SKILL, 4009, 1, Jasper, 200, 150},
       {ITEM, 17043, 1, DIAMOND, 280, 200},
       {SKILL_FRAGMENT, 4012, 1, ArenaScore, 80},
       {EQUIPMENT_FRAGMENT, 2008, 5, ArenaScore, 120, 100}},
      {{SOUL, 1012, 10, Jasper, 60},
       {EQUIPMENT, 2010, 1, ArenaScore, 100},
       {SKILL, 4010, 1, Jade, 150},
       {ITEM, 17004, 1, DIAMOND, 60, 45}}}},
    {WanderMarket,
     "商人将在 {0}后离开。 || The merchant leaves in {0}.",
     DIAMOND,
     10,
     {{{ITEM, 17014, 1, COIN, 9000},
       {ITEM, 17010, 1, COIN, 7000, 5000},
       {SOUL, 1011, 3, DIAMOND, 90},
       {ITEM, 17006, 1, ArenaScore, 50},
       {EQUIPMENT, 2003, 1, Jasper, 40}},
      {{ITEM, 17007, 2, DIAMOND, 90, 70}, {ITEM, 17128, 20, DIAMOND, 60}, {ITEM, 17129, 10, DIAMOND, 60}}}},
    {ArenaMarket,
     "竞技场商店每天补货。 || The arena shop restocks every day.",
     DIAMOND,
     20,
     {{{ITEM, 17007, 1, ArenaScore, 40},
       {SOUL, 1003, 3, ArenaScore, 90},
       {EQUIPMENT_FRAGMENT, 2006, 3, ArenaScore, 150, 120},
       {SKILL_FRAGMENT, 4007, 1, ArenaScore, 100},
       {SOUL, 1008, 2, ArenaScore, 400},
       {ITEM, 17005, 5, ArenaScore, 80},
       {EQUIPMENT, 2007, 1, ArenaScore, 2500}},
      {{ITEM, 17042, 5, ArenaScore, 60},
       {SOUL, 1005, 3, ArenaScore, 90},
       {EQUIPMENT_FRAGMENT, 2007, 3, ArenaScore, 150}}}},
    {JasperMarket,
     "这里只收青玉。 || We only accept jasper here.",
     Jasper,
     5,
     {{{SOUL, 1003, 5, Jasper, 30}, {EQUIPMENT_FRAGMENT, 2006, 2, Jasper, 40}, {ITEM, 17007, 1, Jasper, 15}},
      {{SOUL, 1005, 5, Jasper, 30}, {SKILL_FRAGMENT, 4008, 1, Jasper, 25}}},
     95021},
    {JadeMarket,
     "白玉可以换到稀有的技能。 || Jade buys rare skills.",
     Jade,
     5,
     {{{SKILL_FRAGMENT, 4012, 2, Jade, 40}, {SKILL, 4008, 1, Jade, 200, 160}, {ITEM, 17042, 3, Jade, 20}},
      {{SKILL_FRAGMENT, 4009, 2, Jade, 40}, {SOUL, 1009, 2, Jade, 60}}},
     95022},
    {JasperMarket,
     "远征路上的商队，只收青玉。 || The caravan only accepts jasper.",
     Jasper,
     8,
     {{{SOUL, 1011, 2, Jasper, 80}, {EQUIPMENT_FRAGMENT, 2007, 3, Jasper, 45}, {ITEM, 17010, 1, Jasper, 35}},
      {{SOUL, 1012, 2, Jasper, 80}, {EQUIPMENT_FRAGMENT, 2008, 3, Jasper, 45}}},
     95023},
};

/// Returns the market of this type, or null if there is none. Two conditional campaigns have markets of the same type,
/// so a campaign's market is only found if the player visited this campaign last.
const Place* placeOf(const CallContext& context, int type) {
    const auto* const found = std::find_if(std::begin(kPlaces), std::end(kPlaces), [&](const Place& place) {
        return place.type == type && (place.activityId == 0 || place.activityId == context.state->current_trial());
    });
    return found == std::end(kPlaces) ? nullptr : found;
}

Stall& stallOf(const CallContext& context, int type) {
    auto& stalls = *context.state->mutable_stalls();
    const Place* const place = placeOf(context, type);
    const unsigned activityId = place ? place->activityId : 0;
    const auto found = std::find_if(stalls.begin(), stalls.end(), [&](const Stall& one) {
        return one.type() == unsigned(type) && one.activity_id() == activityId;
    });
    Stall& stall = found == stalls.end() ? *stalls.Add() : *found;
    const unsigned today = dayOf(context.world.now());
    if (stall.day() != today) stall.Clear();
    stall.set_type(unsigned(type));
    stall.set_activity_id(activityId);
    stall.set_day(today);
    return stall;
}

const Goods& goodsOf(const Place& place, const Stall& stall) {
    return place.goods[stall.resets() % place.goods.size()];
}

/// Returns the product ID of the first product in the market; the IDs of the others follow. Each list of goods has its
/// own range of IDs, so a client that still shows an older list can't buy the wrong product.
unsigned firstProductId(const Place& place, const Stall& stall) {
    constexpr unsigned kMaxLists = 10, kMaxGoods = 100;
    const unsigned list = unsigned(stall.resets() % place.goods.size());
    return (place.activityId * kMaxLists + list) * kMaxGoods + 1;
}

bool isSold(const Stall& stall, unsigned productId) {
    return std::find(stall.sold().begin(), stall.sold().end(), productId) != stall.sold().end();
}

unsigned itemForCurrency(CurrencyType currency) {
    // The item class ID of each currency, in the order of `CurrencyType`. Real money isn't an item, so its ID is 0.
    constexpr unsigned kPurses[] = {kCoin, kDiamond, 0, 17071, 17128, 17129};
    return kPurses[currency];
}

// --- Product names and pictures

template <class Row>
void describe(const Row* row, MarketProduct& product) {
    if (!row) return;
    product.set_name(row->name());
    product.set_avatar_class_id(row->avatar_class_id());
    if constexpr (requires { row->quality(); }) product.set_quality(row->quality());
    if constexpr (requires { row->description(); }) product.set_item_description(row->description());
}

void describe(const Tables& tables, MarketProduct& product) {
    const unsigned id = product.item_class_id();
    switch (product.looted_type()) {
        case HERO:
        case SOUL:
            return describe(find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, id), product);
        case EQUIPMENT:
        case EQUIPMENT_FRAGMENT:
            return describe(
                find(tables.get<Equipment::All>().equipments(), &Equipment::Information::equipment_class_id, id),
                product);
        case SKILL:
        case SKILL_FRAGMENT:
            return describe(find(tables.get<Skill::All>().skills(), &Skill::Information::skill_class_id, id), product);
        default:
            return describe(find(tables.get<Item::All>().items(), &Item::Information::item_class_id, id), product);
    }
}

MarketProduct productOf(const CallContext& context, const Good& good, unsigned productId) {
    MarketProduct product;
    product.set_product_id(productId);
    product.set_item_class_id(good.classId);
    product.set_looted_type(good.type);
    product.set_quantity(good.count);
    product.set_currency_type(good.currency);
    product.set_price(good.price);
    product.set_is_on_sale(good.salePrice != 0);
    if (good.salePrice != 0) product.set_on_sale_price(good.salePrice);
    describe(context.world.tables, product);
    if (good.type == SOUL) product.set_name(product.name() + context.world.text("之魂 ||  Soul"));
    if (good.type == EQUIPMENT_FRAGMENT || good.type == SKILL_FRAGMENT)
        product.set_name(product.name() + context.world.text("碎片 ||  Fragment"));
    if (good.count > 1) product.set_name(product.name() + " x" + std::to_string(good.count));
    return product;
}

Market marketOf(const CallContext& context, const Place& place) {
    const Stall& stall = stallOf(context, place.type);
    Market market;
    market.set_type(place.type);
    market.set_reset_hint_text(context.world.text(place.hint));
    market.set_reset_cost(place.resetCost);
    market.set_reset_cost_currency(place.resetCurrency);
    market.set_reset_times(stall.resets());
    market.set_reset_times_max(kMaxResets);
    market.set_station_type(place.type == WanderMarket ? Impermanent : Permanent);
    if (place.type == WanderMarket)
        market.set_remaining_time(unsigned(context.state->merchant_leaves_at() - context.world.now()));
    unsigned productId = firstProductId(place, stall);
    for (const Good& good : goodsOf(place, stall)) {
        MarketProduct& product = *market.add_products();
        product = productOf(context, good, productId);
        product.set_is_sold_out(isSold(stall, productId++));
    }
    return market;
}

// --- Request handlers

/// Returns the market. If it isn't open, refuses the request and returns null.
template <class Output>
const Place* visit(const CallContext& context, int type, Output& output) {
    const Place* const place = placeOf(context, type);
    const bool isOpen = place && (type != WanderMarket || isMerchantHere(context));
    if (!isOpen) context.refuse(output, kNotPossible, "商人已经离开了 || The merchant has left");
    return isOpen ? place : nullptr;
}

template <class Output>
void tell(const CallContext& context, const Place& place, Output& output) {
    *output.mutable_data()->mutable_market() = marketOf(context, place);
    *output.mutable_data()->mutable_activity() = marketActivityOf(context, place.type);
}

void enter(CallContext& context, const MarketInfoInput& input, MarketInfoOutput& output) {
    const auto* const place = visit(context, int(input.data().activity_id() - kFirstActivity) + NormalMarket, output);
    if (!place) return;
    stallOf(context, place->type).set_is_seen(true);
    context.idempotencyKey.clear();  // a retry must run this handler again: the goods may have changed
    tell(context, *place, output);
}

void purchase(CallContext& context, const MarketPurchaseInput& input, MarketPurchaseOutput& output) {
    const auto* const place = visit(context, input.data().market_type(), output);
    if (!place) return;
    Stall& stall = stallOf(context, place->type);
    const Goods& goods = goodsOf(*place, stall);
    const unsigned id = input.data().product_id(), index = id - firstProductId(*place, stall);
    if (index >= goods.size())
        return context.refuse(output, kNotPossible,
                              "商品已经换过了，请重新进来看看 || The goods have changed. Reopen the shop");
    if (isSold(stall, id)) return context.refuse(output, kNotPossible, "这件商品已经售罄 || This item is sold out");
    const Good& good = goods[index];
    const unsigned currency = itemForCurrency(good.currency);
    if (currency == 0 || !takeItems(*context.player, currency, good.salePrice != 0 ? good.salePrice : good.price))
        return context.refuse(output, kSomethingMissing, "钱不够 || You can't afford this");
    stall.add_sold(id);
    Looted bought;
    bought.set_looted_type(good.type);
    bought.set_item_class_id(good.classId);
    bought.set_quantity(good.count);
    *output.mutable_data()->add_items() = give(*context.player, context.world.tables, bought);
    tell(context, *place, output);
}

void reset(CallContext& context, const MarketResetInput& input, MarketResetOutput& output) {
    const auto* const place = visit(context, input.data().market_type(), output);
    if (!place) return;
    Stall& stall = stallOf(context, place->type);
    if (stall.resets() >= kMaxResets ||
        !takeItems(*context.player, itemForCurrency(place->resetCurrency), place->resetCost))
        return context.refuse(output, kNotPossible, "不能再换商品了 || No more restocks today");
    stall.set_resets(stall.resets() + 1);
    stall.clear_sold();
    tell(context, *place, output);
}

}  // namespace

bool isMerchantHere(const CallContext& context) {
    const std::int64_t now = context.world.now(), leaves = context.state->merchant_leaves_at();
    if (now >= leaves + kMerchantIsAway) context.state->set_merchant_leaves_at(now + kMerchantStays);
    return now < context.state->merchant_leaves_at();
}

Market marketFor(const CallContext& context, int marketType) {
    return marketOf(context, *placeOf(context, marketType));
}

MarketActivity marketActivityOf(const CallContext& context, int marketType) {
    MarketActivity activity;
    activity.set_todo_count(stallOf(context, marketType).is_seen() ? 0 : 1);
    return activity;
}

void addMarkets(World& world) {
    world.handleForPlayer<MarketInfoInput, MarketInfoOutput>("Market/MarketInfo", enter);
    world.handleForPlayer<MarketPurchaseInput, MarketPurchaseOutput>("Market/MarketPurchase", purchase);
    world.handleForPlayer<MarketResetInput, MarketResetOutput>("Market/MarketReset", reset);
}

}  // namespace sandbox
