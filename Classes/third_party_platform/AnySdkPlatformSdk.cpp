#include "third_party_platform/AnySdkPlatformSdk.h"

#include "JavaBridge.h"
#include "Routes.h"
#include "TalkingDataSdk.h"
#include "engine/Numbers.h"
#include "engine/Scheduler.h"
#include "engine/Storage.h"
#include "global_data/PlayerStorage.h"
#include "utility/Logger.h"

namespace third_party_platform {
namespace {

void log(const std::string& text) {
    engine::writeSystemLog(engine::LogLevel::kDebug, qorv::utility::kLogTag, "AnySdkPlatformSdk::" + text);
}

using qorv::global_data::Login;
using qorv::global_data::PlayerStorage;

// Who has asked for the last payment. It stays on the device: the answer may come in the next run, before any login.
constexpr const char* kPayerServer = "payment_server_id";
constexpr const char* kPayerRole = "payment_role_id";

Login lastPayer() {
    const auto number = [](const char* key) {
        return engine::numberFrom<std::uint32_t>(engine::KeyValueStore::instance().text(key)).value_or(0);
    };
    return {number(kPayerServer), number(kPayerRole)};
}

void keepPayer(const Login& payer) {
    if (payer == lastPayer()) return;
    auto& store = engine::KeyValueStore::instance();
    store.setText(kPayerServer, std::to_string(payer.serverId));
    store.setText(kPayerRole, std::to_string(payer.playerId));
    store.flush();
}

/// The empty login when nothing tells.
Login payerOf(const AnySdkPlatformSdk::Payment& payment) {
    for (const Login& login : {payment.payer, lastPayer(), Login::current()})
        if (login.isPlayer()) return login;
    return {};
}

constexpr int kLoginCancelled = 5;
constexpr float kTitleDelay = 0.001f;

}  // namespace

void AnySdkPlatformSdk::expect(Question question, Callback callback) {
    question_ = question;
    callback_ = std::move(callback);
}

// --- The account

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

/// The channel's login opens at once; the title comes when it has answered.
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
    noteNewestOrder({.orderId = channel.newestOrder()});
    const Login payer{info.serverId, info.roleId};
    keepPayer(payer);
    const std::string productId = std::to_string(info.productId);
    payments_.push_back({.orderId = "", .productId = productId, .payer = payer});
    const bool asked = channel.pay({{"Product_Id", productId},
                                    {"Product_Price", std::to_string(info.price)},
                                    {"Product_Name", info.productName},
                                    {"Server_Id", std::to_string(info.serverId)},
                                    {"Product_Count", "1"},
                                    {"Role_Id", std::to_string(info.roleId)},
                                    {"Role_Name", info.roleName},
                                    {"Role_Grade", std::to_string(info.roleLevel)}});
    if (!asked) return answer(false);
    noteNewestOrder({.orderId = channel.newestOrder()});
}

/// Some channels number a payment only after it has begun, at the latest when they answer it.
void AnySdkPlatformSdk::noteNewestOrder(const Payment& told) {
    if (std::exchange(newestOrder_, told.orderId) == told.orderId || told.orderId.empty()) return;
    Payment* numbered = nullptr;
    for (Payment& payment : payments_) {
        if (payment.orderId == told.orderId) return;
        if (!canMean(told, payment)) continue;
        if (payment.orderId.empty())
            numbered = &payment;
        else if (!numbered)
            numbered = &payments_.back();  // the answered one has its number: this is of the next
    }
    if (numbered && numbered->orderId.empty()) numbered->orderId = told.orderId;
}

/// An answer names the offer, and mostly the payer.
bool AnySdkPlatformSdk::canMean(const Payment& told, const Payment& payment) {
    return (told.productId.empty() || told.productId == payment.productId) &&
           (!told.payer.isPlayer() || told.payer == payment.payer);
}

/// Which of his like payments it means, only the server knows: it is asked about each of them.
std::vector<AnySdkPlatformSdk::Payment> AnySdkPlatformSdk::paymentsMeantBy(const Payment& told) const {
    std::vector<Payment> meant;
    bool isRemembered = false;
    for (const Payment& payment : payments_) {
        if (payment.orderId.empty()) continue;
        isRemembered |= payment.orderId == told.orderId;
        if (canMean(told, payment)) meant.push_back(payment);
    }
    // Of an earlier run, a gift of the channel, or one without a number.
    if (!isRemembered) meant.push_back({.orderId = told.orderId, .productId = told.productId, .payer = payerOf(told)});
    return meant;
}

void AnySdkPlatformSdk::addPaidOrders(const Payment& told) {
    for (const auto& [orderId, productId, price, payer] : paymentsMeantBy(told)) {
        LOG_INFO("add new order id:%s", orderId.c_str());
        const auto payId = std::uint32_t(std::strtoul(productId.c_str(), nullptr, 10));
        if (PlayerStorage::addOrderForLogin(payer, orderId, payId, ""))
            qorv::TalkingDataSdk::instance().chargeRequested(orderId.c_str(), productId.c_str(), double(told.price));
    }
}

void AnySdkPlatformSdk::handlePayment(bool ok, const Payment& told) {
    noteNewestOrder(told);
    if (ok) addPaidOrders(told);
    if (question_ == Question::kPayment && canMean(told, payments_.back())) answer(ok);
}

// --- The rest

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
