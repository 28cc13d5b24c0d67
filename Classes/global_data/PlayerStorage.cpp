#include "global_data/PlayerStorage.h"

#include <algorithm>

#include "engine/Clock.h"
#include "global_data/ChargeOptionStorage.h"
#include "utility/DateBuilder.h"
#include "utility/Logger.h"

namespace qorv::global_data {

namespace {
/// How long an unprocessed order for a monthly product blocks a second purchase of that product.
constexpr double kRecentOrderSeconds = 7200;

using Date = pb::entity::common::Date;
using TransactionInfo = pb::entity::game::user_data::Player_LocalStorage_TransactionInfo;

/// Returns the current date for `commit_date`, the time of a monthly order. As in `std::tm`, years count from 1900 and
/// months from 0.
Date currentCommitDate() {
    const std::tm local = engine::localTime();
    Date date;
    net::remote_api::builder::entity::common::DateBuilder::output(&date, &local);
    date.set_year(local.tm_year);
    date.set_month(local.tm_mon);
    return date;
}

/// Converts the `commit_date` of a monthly order to a Unix timestamp.
std::time_t timeOfCommitDate(const Date& date) {
    // No conversion is needed: `commit_date` and `std::tm` both count years from 1900 and months from 0.
    std::tm local{};
    local.tm_year = int(date.year());
    local.tm_mon = int(date.month());
    local.tm_mday = int(date.day());
    local.tm_hour = int(date.hour());
    local.tm_min = int(date.minute());
    local.tm_sec = int(date.second());
    local.tm_isdst = -1;  // lets `mktime` determine whether daylight saving time was in effect
    return std::mktime(&local);
}

template <class List>
auto findOrderOfProduct(List& list, std::uint32_t payId) {
    return std::find_if(list.begin(), list.end(), [payId](const auto& order) { return order.product_id() == payId; });
}

template <class Transactions>
auto findByOrderId(Transactions& transactions, const std::string& orderId) {
    return std::find_if(transactions.begin(), transactions.end(),
                        [&](const auto& transaction) { return transaction.order_id() == orderId; });
}

/// Finds an order in the list of monthly orders (`single_orders` in the file).
template <class List>
auto findMonthlyOrder(List& list, const std::string& orderId) {
    return std::find_if(list.begin(), list.end(), [&](const auto& order) {
        return order.has_queued_transaction() && order.queued_transaction().order_id() == orderId;
    });
}

/// Returns null if there is no pending order with this ID.
TransactionInfo* findTransaction(PlayerStorage::LocalStorage& storage, const std::string& orderId) {
    auto& monthlyOrders = *storage.mutable_single_orders();
    const auto monthlyOrder = findMonthlyOrder(monthlyOrders, orderId);
    if (monthlyOrder != monthlyOrders.end()) return monthlyOrder->mutable_queued_transaction();
    for (auto& order : *storage.mutable_orders()) {
        auto& transactions = *order.mutable_queued_transactions();
        const auto transaction = findByOrderId(transactions, orderId);
        if (transaction != transactions.end()) return &*transaction;
    }
    return nullptr;
}

bool contains(const google::protobuf::RepeatedPtrField<std::string>& list, const std::string& text) {
    return std::find(list.begin(), list.end(), text) != list.end();
}

/// Removes an entry by replacing it with the last one. Doesn't preserve the order of the list.
template <class List, class Iterator>
void removeUnordered(List& list, Iterator entry) {
    list.SwapElements(int(entry - list.begin()), list.size() - 1);
    list.RemoveLast();
}
}  // namespace

PlayerStorage& PlayerStorage::instance() {
    static PlayerStorage storage;
    const Login login = Login::current();
    const bool hasPlayerChanged = login != storage.login_ && login.isValid();
    storage.open(login);  // has no effect if this player's file is already open
    if (hasPlayerChanged) storage.claimUnassignedOrders();
    return storage;
}

void PlayerStorage::open(const Login& login) {
    login_ = login;
    openFile(nameForPlayer(login, ".ps"));
}

void PlayerStorage::onContentChanged() {
    if (localStorage_.has_player_id()) return;
    // The file is new. Set all required fields, or it can't be saved.
    localStorage_.set_player_id(login_.playerId);
    localStorage_.mutable_campaign_progress()->set_last_challenged_chpater(0);
    localStorage_.mutable_campaign_progress()->set_last_challenged_level(0);
}

void PlayerStorage::setCampaignProgress(std::uint32_t chapter, std::uint32_t level) {
    localStorage_.mutable_campaign_progress()->set_last_challenged_chpater(chapter);
    localStorage_.mutable_campaign_progress()->set_last_challenged_level(level);
    saveFile();
}

// --- Orders

bool PlayerStorage::addOrderForLogin(const Login& login, const std::string& orderId, std::uint32_t payId,
                                     const std::string& receipt) {
    // Call `instance()` first: if another player has logged in since the last call, it closes the previous player's
    // file. `login` may refer to that player, and two objects must not use the same file.
    PlayerStorage& currentStorage = instance();
    if (login == currentStorage.login_) return currentStorage.addOrderForProduct(orderId, payId, receipt);
    PlayerStorage payerStorage;
    payerStorage.open(login);
    const bool isNewOrder = payerStorage.addOrderForProduct(orderId, payId, receipt);
    payerStorage.closeFile();
    return isNewOrder;
}

void PlayerStorage::claimUnassignedOrders() {
    PlayerStorage unassignedOrders;
    const Login unknownPayer;
    unassignedOrders.open(unknownPayer);
    for (const auto& order : unassignedOrders.localStorage_.orders())
        for (const auto& transaction : order.queued_transactions())
            addOrderForProduct(transaction.order_id(), order.product_id(), transaction.receipt());
    // Only delete the unassigned orders once they have been saved in this player's file.
    if (isSaved() && unassignedOrders.isLoaded()) unassignedOrders.removeFile();
}

bool PlayerStorage::addOrderForProduct(const std::string& orderId, std::uint32_t payId, const std::string& receipt) {
    if (isKnownOrder(orderId)) return false;
    const auto chargeOption = ChargeOptionStorage::itemForLogin(login_, payId);
    if (!chargeOption) LOG_INFO("Can't find product id for %u", payId);
    const bool isMonthly = chargeOption && chargeOption->charge_type() == pb::entity::game::shop_data::MONTHLY;
    if (isMonthly)
        addMonthlyOrder(orderId, payId, receipt);
    else
        addNormalOrder(orderId, payId, receipt);
    saveFile();
    return true;
}

bool PlayerStorage::isKnownOrder(const std::string& orderId) {
    if (orderId.empty()) return false;  // some channels don't assign order IDs
    return findTransaction(localStorage_, orderId) || contains(localStorage_.finished_order_ids(), orderId);
}

void PlayerStorage::addNormalOrder(const std::string& orderId, std::uint32_t payId, const std::string& receipt) {
    auto& orders = *localStorage_.mutable_orders();  // one entry for each product, with all its pending transactions
    auto order = findOrderOfProduct(orders, payId);
    if (order == orders.end()) {
        LOG_INFO("未发现记录，可能是第一次购买(%u)", payId);
        auto& newOrder = *orders.Add();
        newOrder.set_product_id(payId);
        newOrder.set_finished_times(0);
        order = orders.end() - 1;
    } else {
        LOG_INFO("存在(%u)的购买记录，当前完成次数(%u)", payId, order->finished_times());
    }
    auto& transaction = *order->add_queued_transactions();
    transaction.set_order_id(orderId);
    transaction.set_receipt(receipt);
}

/// Adds a pending order to the list of monthly orders (`single_orders` in the file). The list can contain several
/// orders for the same product: the player may have paid for each of them, so none must be lost.
void PlayerStorage::addMonthlyOrder(const std::string& orderId, std::uint32_t payId, const std::string& receipt) {
    auto& orders = *localStorage_.mutable_single_orders();
    const auto existingOrder = findOrderOfProduct(orders, payId);
    if (existingOrder != orders.end())
        LOG_INFO("Already has order with ID:%s", existingOrder->queued_transaction().order_id().c_str());
    // If the list contains an order for this product without an ID, overwrite it: the server can't be queried about an
    // order without an ID.
    auto order = std::find_if(orders.begin(), orders.end(), [payId](const auto& candidate) {
        return candidate.product_id() == payId && candidate.queued_transaction().order_id().empty();
    });
    if (order == orders.end()) {
        orders.Add()->set_product_id(payId);
        order = orders.end() - 1;
    }
    const Date date = currentCommitDate();
    order->set_queued_order_depreciated("");  // the field is no longer used, but still required
    *order->mutable_commit_date() = date;
    order->mutable_queued_transaction()->set_order_id(orderId);
    order->mutable_queued_transaction()->set_receipt(receipt);
    LOG_INFO("add single order:%s at %d-%d-%d %d:%d:%d", orderId.c_str(), int(date.year()), int(date.month()),
             int(date.day()), int(date.hour()), int(date.minute()), int(date.second()));
}

bool PlayerStorage::orderFinished(const std::string& orderId, bool success) {
    removePendingOrder(orderId, success);
    const bool isNewlyFinished = success && !contains(localStorage_.finished_order_ids(), orderId);
    if (isNewlyFinished) localStorage_.add_finished_order_ids(orderId);
    saveFile();
    return isNewlyFinished;
}

void PlayerStorage::removePendingOrder(const std::string& orderId, bool success) {
    auto& monthlyOrders = *localStorage_.mutable_single_orders();
    const auto monthlyOrder = findMonthlyOrder(monthlyOrders, orderId);
    if (monthlyOrder != monthlyOrders.end()) {
        LOG_INFO("Single order %s found!", orderId.c_str());
        return removeUnordered(monthlyOrders, monthlyOrder);
    }
    for (auto& order : *localStorage_.mutable_orders()) {
        auto& transactions = *order.mutable_queued_transactions();
        const auto transaction = findByOrderId(transactions, orderId);
        if (transaction == transactions.end()) continue;
        removeUnordered(transactions, transaction);
        if (success) order.set_finished_times(order.finished_times() + 1);
        LOG_INFO("Normal order %s found! New finished times:%u", orderId.c_str(), order.finished_times());
        return;
    }
    LOG_INFO("Can't find order id:%s", orderId.c_str());
}

/// Deletes the receipt of an order after the server has confirmed it, so that it isn't sent again.
void PlayerStorage::receiptReceived(const std::string& orderId) {
    if (auto* const transaction = findTransaction(localStorage_, orderId))
        transaction->clear_receipt();
    else
        LOG_INFO("Can't find order id:%s", orderId.c_str());
    saveFile();
}

std::vector<PlayerStorage::PaidOrder> PlayerStorage::queuedTransactions() {
    // Retry failed writes here, because every background sync calls this function.
    saveAllUnsavedData();
    std::vector<PaidOrder> paidOrders;
    for (const auto& order : localStorage_.orders())
        for (const auto& transaction : order.queued_transactions())
            paidOrders.emplace_back(transaction.order_id(), transaction.receipt());
    for (const auto& order : localStorage_.single_orders())
        paidOrders.emplace_back(order.queued_transaction().order_id(), order.queued_transaction().receipt());
    return paidOrders;
}

/// Returns whether a recent order for this monthly product is still pending. If so, the player can't buy the product
/// again yet. Ignores old orders: an order that the server never processes must not block the product forever.
bool PlayerStorage::singleOrderExists(std::uint32_t payId) const {
    const auto& monthlyOrders = localStorage_.single_orders();
    const auto isRecentOrderOfProduct = [payId, now = engine::wallTime()](const auto& order) {
        if (order.product_id() != payId) return false;
        return std::difftime(now, timeOfCommitDate(order.commit_date())) <= kRecentOrderSeconds;
    };
    return std::any_of(monthlyOrders.begin(), monthlyOrders.end(), isRecentOrderOfProduct);
}

}  // namespace qorv::global_data
