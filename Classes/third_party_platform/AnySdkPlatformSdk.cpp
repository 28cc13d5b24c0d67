#include "third_party_platform/AnySdkPlatformSdk.h"

#include <algorithm>
#include <sstream>

#include "JavaBridge.h"
#include "Routes.h"
#include "TalkingDataSdk.h"
#include "engine/Scheduler.h"
#include "engine/Storage.h"
#include "global_data/PlayerStorage.h"
#include "net/BackgroundSyncClient.h"
#include "utility/Logger.h"

namespace third_party_platform {
namespace {

void log(const std::string& text) {
    engine::writeSystemLog(engine::LogLevel::kDebug, qorv::utility::kLogTag, "AnySdkPlatformSdk::" + text);
}

using qorv::global_data::Login;
using qorv::global_data::PlayerStorage;

// Key of the stored list of players who have paid on this device, with the most recent one last. The list is never
// deleted: a payment's result may arrive after the game has been restarted, before the player has logged in.
constexpr const char* kPayersKey = "payers";

std::vector<Login> loadPayers() {
    std::istringstream ids(engine::KeyValueStore::instance().text(kPayersKey));
    std::vector<Login> payers;
    for (Login payer; ids >> payer.serverId >> payer.playerId;) payers.push_back(payer);
    return payers;
}

/// Adds the payer to the end of the stored list, or moves the existing entry there.
void savePayer(const Login& latestPayer) {
    std::vector<Login> payers = loadPayers();
    if (!payers.empty() && payers.back() == latestPayer) return;
    std::erase(payers, latestPayer);
    payers.push_back(latestPayer);
    std::string ids;
    for (const Login& payer : payers)
        ids += std::to_string(payer.serverId) + ' ' + std::to_string(payer.playerId) + ' ';
    auto& store = engine::KeyValueStore::instance();
    store.setText(kPayersKey, ids);
    store.flush();
}

/// Returns all players who may have made the payment. If none is known, returns a single empty `Login`.
std::vector<Login> possiblePayersOf(const AnySdkPlatformSdk::Payment& reportedPayment) {
    if (reportedPayment.payer.isValid()) return {reportedPayment.payer};
    const std::vector<Login> payers = loadPayers();
    const Login unknownPayer;
    if (payers.empty()) return {Login::current().isValid() ? Login::current() : unknownPayer};
    // Without an order ID, the server can't be queried about the payment, so assume that the most recent payer made it.
    if (reportedPayment.orderId.empty()) return {payers.back()};
    return payers;
}

constexpr int kLoginCancelled = 5;
constexpr float kTitleDelaySeconds = 0.001f;  // opens the title scene in the next frame

}  // namespace

void AnySdkPlatformSdk::setPendingRequest(RequestType requestType, Callback callback) {
    pendingRequest_ = requestType;
    callback_ = std::move(callback);
}

// --- Account

void AnySdkPlatformSdk::login(Callback callback) {
    log("login");
    loginInProgress_ = true;
    setPendingRequest(RequestType::kLogin, std::move(callback));
    const bool hasStarted = PluginChannel::getInstance()->login();
    if (hasStarted) return;
    loginInProgress_ = false;
    finishRequest(false);
}

void AnySdkPlatformSdk::logout(Callback callback) {
    setPendingRequest(RequestType::kOther, std::move(callback));
    PluginChannel::getInstance()->logout();
}

void AnySdkPlatformSdk::registerNewAccount(Callback callback) {
    log("Unsupported function: registerNewAccount");
    if (callback) callback(false);
}

bool AnySdkPlatformSdk::switchAccount(Callback callback) {
    log("switchAccount");
    setPendingRequest(RequestType::kOther, std::move(callback));
    return PluginChannel::getInstance()->accountSwitch();
}

void AnySdkPlatformSdk::improve(Callback callback) {
    if (callback) callback(false);
}

void AnySdkPlatformSdk::handleLogin(bool ok, int code, const std::string& message) {
    log("handleLogin " + std::to_string(ok));
    lastErrorCode_ = code;
    lastErrorMessage_ = message;
    const bool wasLoginInProgress = std::exchange(loginInProgress_, false);
    const bool hasPendingLogin = wasLoginInProgress && pendingRequest_ == RequestType::kLogin && callback_;
    if (hasPendingLogin)
        finishRequest(ok);
    else if (!ok && code == kLoginCancelled)
        enterMainMenuScene();  // the game hasn't requested this login, so no callback handles its result
}

void AnySdkPlatformSdk::handleLogout(bool ok) {
    log("handleLogout " + std::to_string(ok));
    enterMainMenuScene();
}

void AnySdkPlatformSdk::handleSwitchAccount(bool ok) {
    log("handleSwitchAccount " + std::to_string(ok) + ":");
    // Do nothing during a login, which reports its own result.
    if (loginInProgress_) return log("handleSwitchAccount: In login process,tern");
    if (qorv::routes::handleAccountSwitchInTitle(ok)) return log("handleSwitchAccount:Current scene is Main menu");
    log("handleSwitchAccount:force goto main menu");
    enterMainMenuScene();
}

/// Opens the login screen of the channel SDK (the app store's login and payment library), then shows the title scene,
/// whether or not the login succeeds.
void AnySdkPlatformSdk::enterMainMenuScene() {
    log("enterMainMenuScene");
    login([this](bool) {
        engine::Scheduler::instance().scheduleOnce(this, &AnySdkPlatformSdk::scheduledEnterMainMenuScene,
                                                   kTitleDelaySeconds);
    });
}

void AnySdkPlatformSdk::scheduledEnterMainMenuScene(float) {
    log("scheduledEnterMainMenuScene");
    qorv::routes::toTitleWithoutFade();
}

// --- Payments

void AnySdkPlatformSdk::pay(const PayInfo& info, Callback callback) {
    setPendingRequest(RequestType::kPayment, std::move(callback));
    PluginChannel& channel = *PluginChannel::getInstance();
    // The newest order ID still belongs to an earlier payment. Store it before the new payment starts.
    assignOrderId(channel.newestOrderId());
    newestPayment_ = {
        .orderId = "", .productId = std::to_string(info.productId), .payer = {info.serverId, info.roleId}};
    savePayer(newestPayment_.payer);
    const bool hasStarted = channel.pay({{"Product_Id", newestPayment_.productId},
                                         {"Product_Price", std::to_string(info.price)},
                                         {"Product_Name", info.productName},
                                         {"Server_Id", std::to_string(info.serverId)},
                                         {"Product_Count", "1"},
                                         {"Role_Id", std::to_string(info.roleId)},
                                         {"Role_Name", info.roleName},
                                         {"Role_Grade", std::to_string(info.roleLevel)}});
    if (!hasStarted) return finishRequest(false);
    paymentsWithoutOrderId_.push_back(newestPayment_);
    assignOrderId(channel.newestOrderId());
}

/// Stores a new order ID with every payment that it could belong to: all payments without an ID, and the reported
/// payment, which may be from an earlier run of the game. The match is ambiguous because some channel SDKs (the app
/// stores' payment libraries) only assign the ID after a payment has started, or when they report its result.
void AnySdkPlatformSdk::assignOrderId(const std::string& orderId, const Payment* reportedPayment) {
    if (orderId.empty()) return;
    const bool isAssigned = std::any_of(orderCandidates_.begin(), orderCandidates_.end(),
                                        [&](const Payment& payment) { return payment.orderId == orderId; });
    if (isAssigned) return;
    for (const Payment& payment : paymentsWithoutOrderId_) addOrderCandidate(orderId, payment.productId, payment.payer);
    if (reportedPayment) {
        // The plug-in may not have reported who paid, so add a candidate for each possible payer.
        for (const Login& payer : possiblePayersOf(*reportedPayment))
            addOrderCandidate(orderId, reportedPayment->productId, payer);
    } else if (paymentsWithoutOrderId_.size() == 1) {
        paymentsWithoutOrderId_.clear();  // the order ID can only belong to this payment
    }
}

void AnySdkPlatformSdk::addOrderCandidate(const std::string& orderId, const std::string& productId,
                                          const Login& payer) {
    const Payment candidate{.orderId = orderId, .productId = productId, .payer = payer};
    const bool isListed =
        std::find(orderCandidates_.begin(), orderCandidates_.end(), candidate) != orderCandidates_.end();
    if (!isListed) orderCandidates_.push_back(candidate);
}

/// Returns whether the reported payment may be the same as `payment`. A product or payer that the plug-in hasn't
/// reported matches any payment.
bool AnySdkPlatformSdk::mayBeSamePayment(const Payment& reportedPayment, const Payment& payment) {
    const bool mayBeSameProduct = reportedPayment.productId.empty() || reportedPayment.productId == payment.productId;
    const bool mayBeSamePayer = !reportedPayment.payer.isValid() || reportedPayment.payer == payment.payer;
    return mayBeSameProduct && mayBeSamePayer;
}

/// Stores every order that a successful payment may belong to. Only the server can determine which one it is and who
/// paid, so the client queries the server about each of them.
void AnySdkPlatformSdk::addPaidOrders(const Payment& reportedPayment) {
    std::vector<Payment> payments = orderCandidates_;
    if (reportedPayment.orderId.empty()) {  // some channels don't assign order IDs
        const Login latestPayer = possiblePayersOf(reportedPayment).back();
        payments.push_back({.orderId = "", .productId = reportedPayment.productId, .payer = latestPayer});
    }
    for (const Payment& payment : payments)
        if (mayBeSamePayment(reportedPayment, payment)) addPaidOrder(payment, reportedPayment.price);
}

void AnySdkPlatformSdk::addPaidOrder(const Payment& payment, float price) {
    LOG_INFO("add new order id:%s", payment.orderId.c_str());
    const std::string noReceipt;
    const auto payId = std::uint32_t(std::strtoul(payment.productId.c_str(), nullptr, 10));
    // Store the order for its payer, who may no longer be logged in.
    const bool isNewOrder = PlayerStorage::addOrderForLogin(payment.payer, payment.orderId, payId, noReceipt);
    if (!isNewOrder) return;
    // The same order may be stored for several players, but is only reported to analytics once.
    const bool isFirstReport = payment.orderId.empty() || ordersInAnalytics_.insert(payment.orderId).second;
    if (isFirstReport)
        qorv::TalkingDataSdk::instance().chargeRequested(payment.orderId.c_str(), payment.productId.c_str(),
                                                         double(price));
}

void AnySdkPlatformSdk::handlePayment(bool ok, const Payment& reportedPayment) {
    assignOrderId(reportedPayment.orderId, &reportedPayment);
    if (ok) {
        addPaidOrders(reportedPayment);
        qorv::net::BackgroundSyncClient::instance()->resume();
    }
    const bool isPendingPayment =
        pendingRequest_ == RequestType::kPayment && mayBeSamePayment(reportedPayment, newestPayment_);
    if (isPendingPayment) finishRequest(ok);
}

// --- Channel ID, features and exit

std::string AnySdkPlatformSdk::platformChannelId() const { return PluginChannel::getInstance()->getChannelId(); }

bool AnySdkPlatformSdk::getSpec(const std::string& key) const {
    return key == "exitable" ? PluginChannel::getInstance()->hasExitPage() : PlatformSdk::getSpec(key);
}

void AnySdkPlatformSdk::exit() {
    if (PluginChannel::getInstance()->hasExitPage())
        PluginChannel::getInstance()->exit();
    else
        PlatformSdk::exit();
}

void AnySdkPlatformSdk::shutdown() {
    qorv::android::java_callStaticVoidMethod(qorv::android::kUtilityClass, "shutdown");
}

}  // namespace third_party_platform
