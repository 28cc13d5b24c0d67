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
// deleted: a payment's result may arrive in a later run of the game, before the player has logged in.
constexpr const char* kPayers = "payers";

std::vector<Login> payersOnDevice() {
    std::istringstream texts(engine::KeyValueStore::instance().text(kPayers));
    std::vector<Login> payers;
    for (Login one; texts >> one.serverId >> one.playerId;) payers.push_back(one);
    return payers;
}

void keepPayer(const Login& payer) {
    std::vector<Login> payers = payersOnDevice();
    if (!payers.empty() && payers.back() == payer) return;
    std::erase(payers, payer);
    payers.push_back(payer);
    std::string texts;
    for (const Login& one : payers) texts += std::to_string(one.serverId) + ' ' + std::to_string(one.playerId) + ' ';
    auto& store = engine::KeyValueStore::instance();
    store.setText(kPayers, texts);
    store.flush();
}

/// Returns all players who may have made the payment. If none is known, returns an empty login.
std::vector<Login> payersOf(const AnySdkPlatformSdk::Payment& told) {
    if (told.payer.isPlayer()) return {told.payer};
    const std::vector<Login> payers = payersOnDevice();
    if (payers.empty()) return {Login::current().isPlayer() ? Login::current() : Login()};
    // Without an order ID, the server can't be queried about the payment, so assume that the most recent payer made it.
    if (told.orderId.empty()) return {payers.back()};
    return payers;
}

constexpr int kLoginCancelled = 5;
constexpr float kTitleDelay = 0.001f;

}  // namespace

void AnySdkPlatformSdk::expect(Question question, Callback callback) {
    question_ = question;
    callback_ = std::move(callback);
}

// --- Account

void AnySdkPlatformSdk::login(Callback callback) {
    log("login");
    loginInProgress_ = true;
    expect(Question::kLogin, std::move(callback));
    if (PluginChannel::getInstance()->login()) return;
    loginInProgress_ = false;
    answer(false);
}

void AnySdkPlatformSdk::logout(Callback callback) {
    expect(Question::kOther, std::move(callback));
    PluginChannel::getInstance()->logout();
}

void AnySdkPlatformSdk::registerNewAccount(Callback callback) {
    log("Unsupported function: registerNewAccount");
    if (callback) callback(false);
}

bool AnySdkPlatformSdk::switchAccount(Callback callback) {
    log("switchAccount");
    expect(Question::kOther, std::move(callback));
    return PluginChannel::getInstance()->accountSwitch();
}

void AnySdkPlatformSdk::improve(Callback callback) {
    if (callback) callback(false);
}

void AnySdkPlatformSdk::handleLogin(bool ok, int code, const std::string& message) {
    log("handleLogin " + std::to_string(ok));
    lastErrorCode_ = code;
    lastErrorMessage_ = message;
    const bool asked = std::exchange(loginInProgress_, false) && question_ == Question::kLogin && callback_;
    if (asked)
        answer(ok);
    else if (!ok && code == kLoginCancelled)
        enterMainMenuScene();
}

void AnySdkPlatformSdk::handleLogout(bool ok) {
    log("handleLogout " + std::to_string(ok));
    enterMainMenuScene();
}

void AnySdkPlatformSdk::handleSwitchAccount(bool ok) {
    log("handleSwitchAccount " + std::to_string(ok) + ":");
    if (loginInProgress_) return log("handleSwitchAccount: In login process,tern");
    if (qorv::routes::switchAccountInTitle(ok)) return log("handleSwitchAccount:Current scene is Main menu");
    log("handleSwitchAccount:force goto main menu");
    enterMainMenuScene();
}

/// Opens the channel SDK's login screen, then shows the title scene, even if the login fails.
void AnySdkPlatformSdk::enterMainMenuScene() {
    log("enterMainMenuScene");
    login([this](bool) {
        engine::Scheduler::instance().scheduleOnce(this, &AnySdkPlatformSdk::scheduledEnterMainMenuScene, kTitleDelay);
    });
}

void AnySdkPlatformSdk::scheduledEnterMainMenuScene(float) {
    log("scheduledEnterMainMenuScene");
    qorv::routes::toTitleAtOnce();
}

// --- Payments

void AnySdkPlatformSdk::pay(const PayInfo& info, Callback callback) {
    expect(Question::kPayment, std::move(callback));
    PluginChannel& channel = *PluginChannel::getInstance();
    noteNewestOrder(channel.newestOrder());
    newestPayment_ = {
        .orderId = "", .productId = std::to_string(info.productId), .payer = {info.serverId, info.roleId}};
    keepPayer(newestPayment_.payer);
    const bool asked = channel.pay({{"Product_Id", newestPayment_.productId},
                                    {"Product_Price", std::to_string(info.price)},
                                    {"Product_Name", info.productName},
                                    {"Server_Id", std::to_string(info.serverId)},
                                    {"Product_Count", "1"},
                                    {"Role_Id", std::to_string(info.roleId)},
                                    {"Role_Name", info.roleName},
                                    {"Role_Grade", std::to_string(info.roleLevel)}});
    if (!asked) return answer(false);
    unnumbered_.push_back(newestPayment_);
    noteNewestOrder(channel.newestOrder());
}

/// Stores a new order ID with each payment that it may belong to. Some channel SDKs only assign the ID after a payment
/// has started, or when they report its result. So the ID may belong to any payment without an ID, or to the reported
/// payment (`answered`), which may be from an earlier run of the game.
void AnySdkPlatformSdk::noteNewestOrder(const std::string& orderId, const Payment* answered) {
    const auto isSame = [&](const Payment& payment) { return payment.orderId == orderId; };
    if (orderId.empty() || std::any_of(numbered_.begin(), numbered_.end(), isSame)) return;
    const auto add = [&](const Payment& payment, const Login& payer) {
        const Payment possible{.orderId = orderId, .productId = payment.productId, .payer = payer};
        if (std::find(numbered_.begin(), numbered_.end(), possible) == numbered_.end()) numbered_.push_back(possible);
    };
    for (const Payment& payment : unnumbered_) add(payment, payment.payer);
    if (answered)
        for (const Login& payer : payersOf(*answered)) add(*answered, payer);
    else if (unnumbered_.size() == 1)
        unnumbered_.clear();
}

/// Returns whether the reported payment `told` may be the same as `payment`. Plug-ins report the product, and usually
/// the payer.
bool AnySdkPlatformSdk::canMean(const Payment& told, const Payment& payment) {
    return (told.productId.empty() || told.productId == payment.productId) &&
           (!told.payer.isPlayer() || told.payer == payment.payer);
}

/// Stores the orders of a successful payment. Only the server can determine which order the payment belongs to, and who
/// paid. So all possible orders are stored, and the server is queried about each of them.
void AnySdkPlatformSdk::addPaidOrders(const Payment& told) {
    std::vector<Payment> possible = numbered_;
    if (told.orderId.empty())
        possible.push_back({.orderId = "", .productId = told.productId, .payer = payersOf(told).back()});
    for (const auto& payment : possible) {
        if (!canMean(told, payment)) continue;
        const auto& [orderId, productId, price, payer] = payment;
        LOG_INFO("add new order id:%s", orderId.c_str());
        const auto payId = std::uint32_t(std::strtoul(productId.c_str(), nullptr, 10));
        const bool isAdded = PlayerStorage::addOrderForLogin(payer, orderId, payId, "");
        if (isAdded && (orderId.empty() || reported_.insert(orderId).second))
            qorv::TalkingDataSdk::instance().chargeRequested(orderId.c_str(), productId.c_str(), double(told.price));
    }
}

void AnySdkPlatformSdk::handlePayment(bool ok, const Payment& told) {
    noteNewestOrder(told.orderId, &told);
    if (ok) {
        addPaidOrders(told);
        qorv::net::BackgroundSyncClient::instance()->resume();
    }
    if (question_ == Question::kPayment && canMean(told, newestPayment_)) answer(ok);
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
