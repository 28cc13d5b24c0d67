// The markets in the activity hub. They sell all kinds of products and accept several currencies. Products that the
// player has bought are sold out until the market restocks.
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

constexpr unsigned kNormalMarketActivityId = 95011;
constexpr unsigned kMaxResets = 5;
constexpr std::int64_t kMerchantStaySeconds = 8 * 60, kMerchantAwaySeconds = 2 * 60;

struct Product {
    LootedType type;
    unsigned classId, count;
    CurrencyType currency;
    unsigned price;
    unsigned salePrice = 0;  // reduced price; 0 if there is no discount
};
using Products = std::vector<Product>;

struct MarketConfig {
    MarketType type;
    const char* hint;
    CurrencyType resetCurrency;
    unsigned resetPrice;
    std::vector<Products> productLists;  // each reset switches to the next list
    unsigned activityId = 0;             // activity ID of the trial (special campaign) that has this market; 0 if none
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

/// Returns the market of this type, or null if there is none. Two of the trials (special campaigns) have a market of
/// the same type, so this only finds the market of the trial that the player entered last.
const MarketConfig* findMarket(const CallContext& context, int type) {
    const auto* const it = std::find_if(std::begin(kMarkets), std::end(kMarkets), [&](const MarketConfig& market) {
        return market.type == type &&
               (market.activityId == 0 || market.activityId == context.playerState->current_trial_id());
    });
    return it == std::end(kMarkets) ? nullptr : it;
}

/// Returns today's record of the player's purchases and resets in a market.
MarketState& todaysMarketState(const CallContext& context, int type) {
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

std::size_t productListIndex(const MarketConfig& market, const MarketState& state) {
    return state.reset_count() % market.productLists.size();
}

const Products& productsOf(const MarketConfig& market, const MarketState& state) {
    return market.productLists[productListIndex(market, state)];
}

/// Returns the ID of the first product in the market. The products have consecutive IDs. Each list of products has a
/// separate ID range, so a client that still shows an older list can't buy the wrong product.
unsigned firstProductId(const MarketConfig& market, const MarketState& state) {
    constexpr unsigned kMaxLists = 10, kMaxProducts = 100;
    const unsigned listNumber = market.activityId * kMaxLists + unsigned(productListIndex(market, state));
    return listNumber * kMaxProducts + 1;
}

bool isSoldOut(const MarketState& state, unsigned productId) {
    const auto& soldIds = state.sold_product_ids();
    return std::find(soldIds.begin(), soldIds.end(), productId) != soldIds.end();
}

/// Returns the item class ID of a currency. Returns 0 for real money, which isn't an item.
unsigned itemForCurrency(CurrencyType currency) {
    constexpr unsigned kArenaPoint = 17071, kJasperItem = 17128, kJadeItem = 17129;
    switch (currency) {
        case COIN:
            return kCoin;
        case DIAMOND:
            return kDiamond;
        case ArenaScore:
            return kArenaPoint;
        case Jasper:
            return kJasperItem;
        case Jade:
            return kJadeItem;
        default:
            return 0;
    }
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
    const unsigned classId = product.item_class_id();
    switch (product.looted_type()) {
        case HERO:
        case SOUL:
            return addDescription(find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, classId),
                                  product);
        case EQUIPMENT:
        case EQUIPMENT_FRAGMENT:
            return addDescription(
                find(tables.get<Equipment::All>().equipments(), &Equipment::Information::equipment_class_id, classId),
                product);
        case SKILL:
        case SKILL_FRAGMENT:
            return addDescription(find(tables.get<Skill::All>().skills(), &Skill::Information::skill_class_id, classId),
                                  product);
        default:
            return addDescription(find(tables.get<Item::All>().items(), &Item::Information::item_class_id, classId),
                                  product);
    }
}

MarketProduct createProductMessage(const CallContext& context, const Product& product, unsigned productId) {
    MarketProduct message;
    message.set_product_id(productId);
    message.set_item_class_id(product.classId);
    message.set_looted_type(product.type);
    message.set_quantity(product.count);
    message.set_currency_type(product.currency);
    message.set_price(product.price);
    message.set_is_on_sale(product.salePrice != 0);
    if (product.salePrice != 0) message.set_on_sale_price(product.salePrice);
    addDescription(context.world.tables, message);
    // The English suffixes begin with a space, so there are two spaces after the separator.
    if (product.type == SOUL) message.set_name(message.name() + context.world.localize("之魂 ||  Soul"));
    if (product.type == EQUIPMENT_FRAGMENT || product.type == SKILL_FRAGMENT)
        message.set_name(message.name() + context.world.localize("碎片 ||  Fragment"));
    if (product.count > 1) message.set_name(message.name() + " x" + std::to_string(product.count));
    return message;
}

Market createMarket(const CallContext& context, const MarketConfig& config) {
    const MarketState& state = todaysMarketState(context, config.type);
    Market market;
    market.set_type(config.type);
    market.set_reset_hint_text(context.world.localize(config.hint));
    market.set_reset_cost(config.resetPrice);
    market.set_reset_cost_currency(config.resetCurrency);
    market.set_reset_times(state.reset_count());
    market.set_reset_times_max(kMaxResets);
    market.set_station_type(config.type == WanderMarket ? Impermanent : Permanent);
    if (config.type == WanderMarket)
        market.set_remaining_time(unsigned(context.playerState->merchant_leaves_at() - context.world.now()));
    unsigned productId = firstProductId(config, state);
    for (const Product& product : productsOf(config, state)) {
        MarketProduct& message = *market.add_products();
        message = createProductMessage(context, product, productId);
        message.set_is_sold_out(isSoldOut(state, productId));
        ++productId;
    }
    return market;
}

// --- Request handlers

/// Returns the market. If it isn't open, refuses the request and returns null.
template <class Output>
const MarketConfig* findOpenMarket(const CallContext& context, int type, Output& output) {
    const MarketConfig* const market = findMarket(context, type);
    // All markets are always open, except that of the wandering merchant.
    const bool isOpen = market && (type != WanderMarket || updateMerchantVisit(context));
    if (isOpen) return market;
    context.fail(output, kInvalidRequest, "商人已经离开了 || The merchant has left");
    return nullptr;
}

template <class Output>
void writeMarket(const CallContext& context, const MarketConfig& market, Output& output) {
    *output.mutable_data()->mutable_market() = createMarket(context, market);
    *output.mutable_data()->mutable_activity() = createMarketActivity(context, market.type);
}

void enterMarket(CallContext& context, const MarketInfoInput& input, MarketInfoOutput& output) {
    // The activity IDs of the markets are consecutive, in the order of `MarketType`.
    const int marketType = NormalMarket + int(input.data().activity_id() - kNormalMarketActivityId);
    const auto* const market = findOpenMarket(context, marketType, output);
    if (!market) return;
    todaysMarketState(context, market->type).set_is_visited(true);
    writeMarket(context, *market, output);
}

void purchaseProduct(CallContext& context, const MarketPurchaseInput& input, MarketPurchaseOutput& output) {
    const auto* const market = findOpenMarket(context, input.data().market_type(), output);
    if (!market) return;
    MarketState& state = todaysMarketState(context, market->type);
    const Products& products = productsOf(*market, state);
    const unsigned productId = input.data().product_id();
    const unsigned index = productId - firstProductId(*market, state);  // wraps around to a large number for lower IDs
    if (index >= products.size())
        return context.fail(output, kInvalidRequest,
                            "商品已经换过了，请重新进来看看 || The goods have changed. Reopen the shop");
    if (isSoldOut(state, productId))
        return context.fail(output, kInvalidRequest, "这件商品已经售罄 || This item is sold out");
    const Product& product = products[index];
    const unsigned price = product.salePrice != 0 ? product.salePrice : product.price;
    const unsigned currencyItem = itemForCurrency(product.currency);
    const bool hasPaid = currencyItem != 0 && removeItems(*context.player, currencyItem, price);
    if (!hasPaid) return context.fail(output, kRequirementNotMet, "钱不够 || You can't afford this");
    state.add_sold_product_ids(productId);
    *output.mutable_data()->add_items() =
        giveReward(*context.player, context.world.tables, createReward(product.type, product.classId, product.count));
    writeMarket(context, *market, output);
}

void resetMarket(CallContext& context, const MarketResetInput& input, MarketResetOutput& output) {
    const auto* const market = findOpenMarket(context, input.data().market_type(), output);
    if (!market) return;
    MarketState& state = todaysMarketState(context, market->type);
    const bool canReset = state.reset_count() < kMaxResets;
    const bool hasPaid =
        canReset && removeItems(*context.player, itemForCurrency(market->resetCurrency), market->resetPrice);
    if (!hasPaid) return context.fail(output, kInvalidRequest, "不能再换商品了 || No more restocks today");
    state.set_reset_count(state.reset_count() + 1);
    state.clear_sold_product_ids();
    writeMarket(context, *market, output);
}

}  // namespace

bool updateMerchantVisit(const CallContext& context) {
    const std::int64_t now = context.world.now();
    const std::int64_t returnsAt = context.playerState->merchant_leaves_at() + kMerchantAwaySeconds;
    const bool beginsNextVisit = now >= returnsAt;
    if (beginsNextVisit) context.playerState->set_merchant_leaves_at(now + kMerchantStaySeconds);
    return now < context.playerState->merchant_leaves_at();
}

Market createMarket(const CallContext& context, int marketType) {
    return createMarket(context, *findMarket(context, marketType));
}

MarketActivity createMarketActivity(const CallContext& context, int marketType) {
    MarketActivity activity;
    // The client shows a notification badge until the player visits the market. It appears again each day.
    activity.set_todo_count(todaysMarketState(context, marketType).is_visited() ? 0 : 1);
    return activity;
}

void registerMarketsHandlers(World& world) {
    world.registerPlayerHandler<MarketInfoInput, MarketInfoOutput>("Market/MarketInfo", enterMarket);
    world.registerPlayerHandler<MarketPurchaseInput, MarketPurchaseOutput>("Market/MarketPurchase", purchaseProduct);
    world.registerPlayerHandler<MarketResetInput, MarketResetOutput>("Market/MarketReset", resetMarket);
}

}  // namespace sandbox
