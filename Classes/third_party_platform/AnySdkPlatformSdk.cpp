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
    keepPayer({info.serverId, info.roleId});
    const bool asked = PluginChannel::getInstance()->pay({{"Product_Id", std::to_string(info.productId)},
                                                          {"Product_Price", std::to_string(info.price)},
                                                          {"Product_Name", info.productName},
                                                          {"Server_Id", std::to_string(info.serverId)},
                                                          {"Product_Count", "1"},
                                                          {"Role_Id", std::to_string(info.roleId)},
                                                          {"Role_Name", info.roleName},
                                                          {"Role_Grade", std::to_string(info.roleLevel)}});
    if (!asked) answer(false);
}

void AnySdkPlatformSdk::handlePayment(bool ok, const Payment& payment) {
    if (ok) {
        LOG_INFO("add new order id:%s", payment.orderId.c_str());
        const auto payId = std::uint32_t(std::strtoul(payment.productId.c_str(), nullptr, 10));
        // What the channel tells again is no answer to a newer payment.
        if (!qorv::global_data::PlayerStorage::addOrderForLogin(payerOf(payment), payment.orderId, payId, "")) return;
        qorv::TalkingDataSdk::instance().chargeRequested(payment.orderId.c_str(), payment.productId.c_str(),
                                                         double(payment.price));
    }
    const bool isOfAnother = payment.payer.isPlayer() && payment.payer != lastPayer();
    if (question_ == Question::kPayment && !isOfAnother) answer(ok);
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
