// In-app purchases: lists the products that players can buy with real money, and credits paid orders.
#include "sandbox/Payments.h"

#include <google/protobuf/text_format.h>

#include "Contract/Game/ShopData/ChargeOptionsInput.pb.h"
#include "Contract/Game/ShopData/ChargeOptionsOutput.pb.h"
#include "Entity/Game/UserData/VIP.pb.h"
#include "sandbox/Shop.h"

namespace sandbox {

using namespace qorv::pb::contract::game::shop_data;
using namespace qorv::pb::entity::game::shop_data;
using namespace qorv::pb::entity::game::user_data;

namespace {

struct ChargeOption {
    unsigned payId;
    float price;
    unsigned diamonds, extraDiamonds;
    const char* name;
    const char* description;
    bool isFirstPurchaseDoubled = false;
    unsigned dailyDiamonds = 0;  // diamonds per day from a monthly card
};
const ChargeOption kChargeOptions[] = {
    {2001, 30, 300, 0, "月卡 || Monthly Card", "31 天内每天领取 100 钻石 || 100 diamonds a day, for 31 days", false,
     100},
    {2002, 6, 60, 6, "60 钻石 || 60 diamonds", "一小袋钻石 || A small bag of diamonds", true},
    {2003, 29.9f, 300, 30, "300 钻石 || 300 diamonds", "一袋钻石 || A bag of diamonds"},
    {2004, 128, 1280, 160, "1280 钻石 || 1280 diamonds", "一箱钻石 || A chest of diamonds"},
    {2005, 328, 3280, 500, "3280 钻石 || 3280 diamonds", "一大箱钻石 || A large chest of diamonds"},
    {2006, 648, 6480, 1200, "6480 钻石 || 6480 diamonds", "诸神的宝箱 || Treasure of the gods"},
    {2007, 998, 9980, 2200, "9980 钻石 || 9980 diamonds",
     "奥林匹斯的宝库向你敞开，钻石多得数不清 || The vault of Olympus opens: more diamonds than you can count"},
};
constexpr int kMonthlyCardDays = 31;

const ChargeOption* findChargeOption(unsigned payId) {
    const auto* const it = std::find_if(std::begin(kChargeOptions), std::end(kChargeOptions),
                                        [payId](const ChargeOption& option) { return option.payId == payId; });
    return it == std::end(kChargeOptions) ? nullptr : it;
}

unsigned extraDiamondsFor(const PlayerState& state, const ChargeOption& option) {
    const bool isDoubled = option.isFirstPurchaseDoubled && !find(state.payments(), &Payment::pay_id, option.payId);
    return isDoubled ? option.diamonds : option.extraDiamonds;
}

unsigned vipLevelFor(const Tables& tables, unsigned chargedDiamonds) {
    unsigned level = 0;
    for (const auto& row : tables.get<VIP::All>().vip_list())
        if (chargedDiamonds >= row.charged_diamond()) level = std::max(level, row.vip_level());
    return level;
}

/// Returns noon on the day that is `days` days after the given time. Uses calendar dates, because a day on which
/// daylight saving time starts or ends doesn't have 24 hours.
std::int64_t noonAfterDays(std::int64_t seconds, int days) {
    const std::time_t time = seconds;
    std::tm localTime{};
    localtime_r(&time, &localTime);
    localTime.tm_mday += days;
    localTime.tm_hour = 12;
    localTime.tm_isdst = -1;  // lets `mktime()` determine whether daylight saving time applies
    return std::mktime(&localTime);
}

/// Gives the player the diamonds for a paid order. Also updates the VIP level, gives the first-purchase gifts, and
/// extends the monthly card.
void creditOrder(const CallContext& context, const std::string& orderId, const ChargeOption& option) {
    PlayerState& state = *context.playerState;
    const Tables& tables = context.world.tables;
    auto& status = *context.player->mutable_status();
    giveItems(*context.player, kDiamond, option.diamonds + extraDiamondsFor(state, option));
    status.set_charged_diamond(status.charged_diamond() + option.diamonds);
    status.set_vip_level(std::max(status.vip_level(), vipLevelFor(tables, status.charged_diamond())));
    updateDailyUseLimits(*context.player, tables);
    if (status.is_first_time_charge())
        for (const auto& gift : tables.get<ChargeOptionsOutputData::FirstChargeInfomation>().first_time_charge_gifts())
            giveReward(*context.player, tables, gift);
    status.set_is_first_time_charge(false);
    const bool isMonthlyCard = option.dailyDiamonds != 0;
    if (isMonthlyCard) {
        const std::int64_t extendedFrom = std::max(state.monthly_card_until(), context.world.now());
        state.set_monthly_card_until(noonAfterDays(extendedFrom, kMonthlyCardDays));
    }
    Payment& payment = *state.add_payments();
    payment.set_order_id(orderId);
    payment.set_pay_id(option.payId);
    payment.set_credited_at(context.world.now());
}

bool ownsOrder(const CallContext& context, const Order& order) {
    return order.server_id() == context.serverId && order.player_id() == context.player->status().player_id();
}

/// Credits the order if it has been paid, but not credited yet. Returns its status for the client.
OrderStat creditIfPaid(const CallContext& context, const std::string& orderId) {
    const bool isCredited = find(context.playerState->payments(), &Payment::order_id, orderId) != nullptr;
    if (isCredited) return SUCCESS;
    Order* const order = find(*context.world.state.mutable_orders(), &Order::order_id, orderId);
    const ChargeOption* const option = order ? findChargeOption(order->pay_id()) : nullptr;
    const bool isFromOtherPlayer = order && order->has_player_id() && !ownsOrder(context, *order);
    if (!option || isFromOtherPlayer || order->state() == Order::GIVEN_UP) return INVALID;
    if (order->state() == Order::OPEN) return FAILED;  // not paid yet; the client will check again
    // Assign the order to this player, so that no other player can claim it. This is necessary for gifts from the
    // channel (the app store), which aren't assigned to a player until they are credited.
    order->set_server_id(context.serverId);
    order->set_player_id(context.player->status().player_id());
    creditOrder(context, orderId, *option);
    return SUCCESS;
}

/// Returns the player's paid orders that the client may still list as pending: those that haven't been credited yet,
/// and those credited since the last login, because the response may have been lost.
std::vector<std::string> unconfirmedOrders(const CallContext& context) {
    const std::int64_t lastLoginAt = context.account->login().expires_at() - context.world.loginDuration;
    std::vector<std::string> orderIds;
    for (const Order& order : context.world.state.orders()) {
        const Payment* const payment = find(context.playerState->payments(), &Payment::order_id, order.order_id());
        const bool isConfirmed = payment && payment->credited_at() < lastLoginAt;
        const bool isPaid = order.state() == Order::PAID && findChargeOption(order.pay_id());
        if (isPaid && ownsOrder(context, order) && !isConfirmed) orderIds.push_back(order.order_id());
    }
    return orderIds;
}

ChargeOptionsOutputData::Information createOptionMessage(const CallContext& context, const ChargeOption& option) {
    const World& world = context.world;
    ChargeOptionsOutputData::Information message;
    message.set_pay_id(option.payId);
    message.set_price(option.price);
    message.set_diamond(option.diamonds);
    message.set_extra_diamond(extraDiamondsFor(*context.playerState, option));
    // `is_buy_once` marks offers that give twice the diamonds on the first purchase. Until then, their bonus equals the
    // regular number of diamonds. All other bonuses are smaller.
    message.set_is_buy_once(message.extra_diamond() == option.diamonds);
    message.set_produect_name(world.localize(option.name));
    message.set_produect_description(world.localize(option.description));
    const bool isMonthlyCard = option.dailyDiamonds != 0;
    message.set_charge_type(isMonthlyCard ? MONTHLY : NORMAL);
    if (!isMonthlyCard) return message;
    message.set_daily_diamond(option.dailyDiamonds);
    const int remainingDays = daysSinceEpoch(context.playerState->monthly_card_until()) - daysSinceEpoch(world.now());
    message.set_left_days(unsigned(std::max(0, remainingDays)));
    return message;
}

void listChargeOptions(CallContext& context, const ChargeOptionsInput&, ChargeOptionsOutput& output) {
    auto& data = *output.mutable_data();
    for (const ChargeOption& option : kChargeOptions) *data.add_items() = createOptionMessage(context, option);
    data.set_is_first_time_charge(context.player->status().is_first_time_charge());
    data.set_exchange_rate("1:10");
    data.set_next_vip_level(std::to_string(context.player->status().vip_level() + 1));
}

}  // namespace

ChargeOptionsOutputData::Information createMonthlyCardOption(const CallContext& context) {
    const ChargeOption& monthlyCard = kChargeOptions[0];
    return createOptionMessage(context, monthlyCard);
}

bool handlePaymentNotification(World& world, const std::string& text) {
    Order notification;
    if (!google::protobuf::TextFormat::ParseFromString(text, &notification)) return false;
    auto& orders = *world.state.mutable_orders();
    Order* const existingOrder = find(orders, &Order::order_id, notification.order_id());
    Order& order = existingOrder ? *existingOrder : *orders.Add();
    order.MergeFrom(notification);
    return true;
}

void creditOrders(const CallContext& context, const DataSyncInputData& request, DataSyncOutputData& result) {
    std::vector<std::string> orderIds;
    for (const SyncOrderInfo& order : request.order_info_list()) orderIds.push_back(order.order_id());
    // The client's first request after the game starts contains no order IDs. In this case, look up the player's
    // orders.
    if (orderIds.empty()) orderIds = unconfirmedOrders(context);
    for (const std::string& orderId : orderIds) {
        OrderInfo& orderInfo = *result.add_order_info();
        orderInfo.set_order_id(orderId);
        orderInfo.set_order_stat(creditIfPaid(context, orderId));
    }
}

void registerPaymentsHandlers(World& world) {
    world.registerPlayerHandler<ChargeOptionsInput, ChargeOptionsOutput>("Payment/ChargeOptions", listChargeOptions);
}

}  // namespace sandbox
