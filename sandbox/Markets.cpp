// The markets in the activity hub. They sell all kinds of goods and accept several currencies. Goods that the player
// has bought are sold out until the market restocks.
#include "Contract/Game/Market/MarketInfoInput.pb.h"
#include "Contract/Game/Market/MarketInfoOutput.pb.h"
#include "Contract/Game/Market/MarketPurchaseInput.pb.h"
#include "Contract/Game/Market/MarketPurchaseOutput.pb.h"
#include "Contract/Game/Market/MarketResetInput.pb.h"
#include "Contract/Game/Market/MarketResetOutput.pb.h"
#include "sandbox/ActivityStates.h"

namespace sandbox {

using namespace qorv::pb::contract::game::market;
using namespace qorv::pb::entity::common;
using namespace qorv::pb::entity::game::market_data;
using namespace qorv::pb::entity::game::user_data;
using qorv::pb::entity::game::activity::MarketActivity;

namespace {

constexpr unsigned kFirstActivity = 95011;  // activity ID of the normal market; the IDs of the other markets follow
constexpr unsigned kMaxResets = 5;
constexpr std::int64_t kMerchantStaySeconds = 8 * 60, kMerchantAwaySeconds = 2 * 60;

struct Good {
    LootedType type;
    unsigned classId, count;
    CurrencyType currency;
    unsigned price;
    unsigned salePrice = 0;  // reduced price; 0 if there is no discount
};
using Goods = std::vector<Good>;

struct MarketConfig {
    MarketType type;
    const char* hint;
    CurrencyType resetCurrency;
    unsigned resetCost;
    std::vector<Goods> goodsLists;  // lists of goods; each reset switches to the next list
    unsigned activityId = 0;        // activity ID of the conditional campaign that this market belongs to; 0 if none
};
const MarketConfig kMarkets[] = {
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
const MarketConfig* findMarket(const CallContext& context, int type) {
    const auto* const it = std::find_if(std::begin(kMarkets), std::end(kMarkets), [&](const MarketConfig& market) {
        return market.type == type &&
               (market.activityId == 0 || market.activityId == context.playerState->current_trial_id());
    });
    return it == std::end(kMarkets) ? nullptr : it;
}

MarketState& marketStateOf(const CallContext& context, int type) {
    auto& states = *context.playerState->mutable_markets();
    const MarketConfig* const market = findMarket(context, type);
    const unsigned activityId = market ? market->activityId : 0;
    const auto it = std::find_if(states.begin(), states.end(), [&](const MarketState& state) {
        return state.type() == unsigned(type) && state.activity_id() == activityId;
    });
    MarketState& state = it == states.end() ? *states.Add() : *it;
    const unsigned today = calendarDay(context.world.now());
    if (state.day() != today) state.Clear();
    state.set_type(unsigned(type));
    state.set_activity_id(activityId);
    state.set_day(today);
    return state;
}

const Goods& goodsOf(const MarketConfig& market, const MarketState& state) {
    return market.goodsLists[state.reset_count() % market.goodsLists.size()];
}

/// Returns the product ID of the first product in the market; the IDs of the others follow. Each list of goods has its
/// own range of IDs, so a client that still shows an older list can't buy the wrong product.
unsigned firstProductId(const MarketConfig& market, const MarketState& state) {
    constexpr unsigned kMaxLists = 10, kMaxGoods = 100;
    const unsigned listIndex = unsigned(state.reset_count() % market.goodsLists.size());
    return (market.activityId * kMaxLists + listIndex) * kMaxGoods + 1;
}

bool isSoldOut(const MarketState& state, unsigned productId) {
    return std::find(state.sold_product_ids().begin(), state.sold_product_ids().end(), productId) !=
           state.sold_product_ids().end();
}

unsigned itemForCurrency(CurrencyType currency) {
    // The item class ID of each currency, in the order of `CurrencyType`. Real money isn't an item, so its ID is 0.
    constexpr unsigned kCurrencyItems[] = {kCoin, kDiamond, 0, 17071, 17128, 17129};
    return kCurrencyItems[currency];
}

// --- Product names and pictures

template <class Row>
void addDescription(const Row* row, MarketProduct& product) {
    if (!row) return;
    product.set_name(row->name());
    product.set_avatar_class_id(row->avatar_class_id());
    if constexpr (requires { row->quality(); }) product.set_quality(row->quality());
    if constexpr (requires { row->description(); }) product.set_item_description(row->description());
}

void addDescription(const Tables& tables, MarketProduct& product) {
    const unsigned id = product.item_class_id();
    switch (product.looted_type()) {
        case HERO:
        case SOUL:
            return addDescription(find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, id),
                                  product);
        case EQUIPMENT:
        case EQUIPMENT_FRAGMENT:
            return addDescription(
                find(tables.get<Equipment::All>().equipments(), &Equipment::Information::equipment_class_id, id),
                product);
        case SKILL:
        case SKILL_FRAGMENT:
            return addDescription(find(tables.get<Skill::All>().skills(), &Skill::Information::skill_class_id, id),
                                  product);
        default:
            return addDescription(find(tables.get<Item::All>().items(), &Item::Information::item_class_id, id),
                                  product);
    }
}

MarketProduct createProduct(const CallContext& context, const Good& good, unsigned productId) {
    MarketProduct product;
    product.set_product_id(productId);
    product.set_item_class_id(good.classId);
    product.set_looted_type(good.type);
    product.set_quantity(good.count);
    product.set_currency_type(good.currency);
    product.set_price(good.price);
    product.set_is_on_sale(good.salePrice != 0);
    if (good.salePrice != 0) product.set_on_sale_price(good.salePrice);
    addDescription(context.world.tables, product);
    if (good.type == SOUL) product.set_name(product.name() + context.world.localize("之魂 ||  Soul"));
    if (good.type == EQUIPMENT_FRAGMENT || good.type == SKILL_FRAGMENT)
        product.set_name(product.name() + context.world.localize("碎片 ||  Fragment"));
    if (good.count > 1) product.set_name(product.name() + " x" + std::to_string(good.count));
    return product;
}

Market createMarket(const CallContext& context, const MarketConfig& config) {
    const MarketState& state = marketStateOf(context, config.type);
    Market market;
    market.set_type(config.type);
    market.set_reset_hint_text(context.world.localize(config.hint));
    market.set_reset_cost(config.resetCost);
    market.set_reset_cost_currency(config.resetCurrency);
    market.set_reset_times(state.reset_count());
    market.set_reset_times_max(kMaxResets);
    market.set_station_type(config.type == WanderMarket ? Impermanent : Permanent);
    if (config.type == WanderMarket)
        market.set_remaining_time(unsigned(context.playerState->merchant_leaves_at() - context.world.now()));
    unsigned productId = firstProductId(config, state);
    for (const Good& good : goodsOf(config, state)) {
        MarketProduct& product = *market.add_products();
        product = createProduct(context, good, productId);
        product.set_is_sold_out(isSoldOut(state, productId++));
    }
    return market;
}

// --- Request handlers

/// Returns the market. If it isn't open, refuses the request and returns null.
template <class Output>
const MarketConfig* findOpenMarket(const CallContext& context, int type, Output& output) {
    const MarketConfig* const market = findMarket(context, type);
    const bool isMarketOpen = market && (type != WanderMarket || isMerchantHere(context));
    if (!isMarketOpen) context.fail(output, kInvalidRequest, "商人已经离开了 || The merchant has left");
    return isMarketOpen ? market : nullptr;
}

template <class Output>
void writeMarket(const CallContext& context, const MarketConfig& market, Output& output) {
    *output.mutable_data()->mutable_market() = createMarket(context, market);
    *output.mutable_data()->mutable_activity() = marketActivity(context, market.type);
}

void enterMarket(CallContext& context, const MarketInfoInput& input, MarketInfoOutput& output) {
    const auto* const market =
        findOpenMarket(context, int(input.data().activity_id() - kFirstActivity) + NormalMarket, output);
    if (!market) return;
    marketStateOf(context, market->type).set_is_visited(true);
    context.idempotencyKey.clear();  // a retry must run this handler again: the goods may have changed
    writeMarket(context, *market, output);
}

void purchaseProduct(CallContext& context, const MarketPurchaseInput& input, MarketPurchaseOutput& output) {
    const auto* const market = findOpenMarket(context, input.data().market_type(), output);
    if (!market) return;
    MarketState& state = marketStateOf(context, market->type);
    const Goods& goods = goodsOf(*market, state);
    const unsigned productId = input.data().product_id(), index = productId - firstProductId(*market, state);
    if (index >= goods.size())
        return context.fail(output, kInvalidRequest,
                            "商品已经换过了，请重新进来看看 || The goods have changed. Reopen the shop");
    if (isSoldOut(state, productId))
        return context.fail(output, kInvalidRequest, "这件商品已经售罄 || This item is sold out");
    const Good& good = goods[index];
    const unsigned currency = itemForCurrency(good.currency);
    if (currency == 0 || !removeItems(*context.player, currency, good.salePrice != 0 ? good.salePrice : good.price))
        return context.fail(output, kRequirementNotMet, "钱不够 || You can't afford this");
    state.add_sold_product_ids(productId);
    Looted loot;
    loot.set_looted_type(good.type);
    loot.set_item_class_id(good.classId);
    loot.set_quantity(good.count);
    *output.mutable_data()->add_items() = giveReward(*context.player, context.world.tables, loot);
    writeMarket(context, *market, output);
}

void resetMarket(CallContext& context, const MarketResetInput& input, MarketResetOutput& output) {
    const auto* const market = findOpenMarket(context, input.data().market_type(), output);
    if (!market) return;
    MarketState& state = marketStateOf(context, market->type);
    if (state.reset_count() >= kMaxResets ||
        !removeItems(*context.player, itemForCurrency(market->resetCurrency), market->resetCost))
        return context.fail(output, kInvalidRequest, "不能再换商品了 || No more restocks today");
    state.set_reset_count(state.reset_count() + 1);
    state.clear_sold_product_ids();
    writeMarket(context, *market, output);
}

}  // namespace

bool isMerchantHere(const CallContext& context) {
    const std::int64_t now = context.world.now(), leavesAt = context.playerState->merchant_leaves_at();
    if (now >= leavesAt + kMerchantAwaySeconds) context.playerState->set_merchant_leaves_at(now + kMerchantStaySeconds);
    return now < context.playerState->merchant_leaves_at();
}

Market marketFor(const CallContext& context, int marketType) {
    return createMarket(context, *findMarket(context, marketType));
}

MarketActivity marketActivity(const CallContext& context, int marketType) {
    MarketActivity activity;
    activity.set_todo_count(marketStateOf(context, marketType).is_visited() ? 0 : 1);
    return activity;
}

void registerMarketsHandlers(World& world) {
    world.registerPlayerHandler<MarketInfoInput, MarketInfoOutput>("Market/MarketInfo", enterMarket);
    world.registerPlayerHandler<MarketPurchaseInput, MarketPurchaseOutput>("Market/MarketPurchase", purchaseProduct);
    world.registerPlayerHandler<MarketResetInput, MarketResetOutput>("Market/MarketReset", resetMarket);
}

}  // namespace sandbox
