#include <cmath>
#include <optional>

#include "BuildSettings.h"
#include "engine/Director.h"
#include "engine/Numbers.h"
#include "engine/SystemLog.h"
#include "third_party_platform/AnySdkPlatformSdk.h"

namespace third_party_platform {

using anysdk::framework::AgentManager;

namespace {

void log(const std::string& text) { engine::writeSystemLog(engine::LogLevel::kDebug, "PluginChannel", text); }

AnySdkPlatformSdk& platformSdk() { return static_cast<AnySdkPlatformSdk&>(*sharedPlatformSdk()); }

// Result codes of the user plug-in.
enum ActionCode {
    kInitFailed = 1,
    kLoginSucceeded = 2,
    kLoginNetworkError = 3,
    kLoginNotNeeded = 4,
    kLoginCancelled = 5,
    kLoginFailed = 6,
    kLogoutSucceeded = 7,
    kLogoutFailed = 8,
    kExitPageClosed = 12,
    kSwitchSucceeded = 15,
    kSwitchFailed = 16,
};

constexpr int kToolBarPosition = 1;

std::string findText(const PluginChannel::Texts& info, const char* key) {
    const auto it = info.find(key);
    return it == info.end() ? "" : it->second;
}

std::uint32_t findNumber(const PluginChannel::Texts& info, const char* key) {
    return engine::parseNumber<std::uint32_t>(findText(info, key)).value_or(0);
}

/// Returns whether a payment has succeeded. Returns `std::nullopt` for a preliminary result, which is followed by a
/// final one.
std::optional<bool> findPaymentResult(int resultCode) {
    const bool hasSucceeded = resultCode == 0 || resultCode == 7;
    const bool hasFailed = resultCode >= 1 && resultCode <= 4;
    const bool isFinal = hasSucceeded || hasFailed;
    return isFinal ? std::optional(hasSucceeded) : std::nullopt;
}

float priceOf(const PluginChannel::Texts& info) {
    const std::string text = findText(info, "Product_Price");
    const auto price = engine::parseNumber<float>(text);
    if (price && std::isfinite(*price)) return *price;
    log("onPayResult: no price in \"" + text + "\"");
    return 0;
}

}  // namespace

PluginChannel* PluginChannel::instance_ = nullptr;

PluginChannel* PluginChannel::getInstance() {
    if (!instance_) instance_ = new PluginChannel;
    return instance_;
}

void PluginChannel::purge() {
    delete instance_;
    instance_ = nullptr;
}

void PluginChannel::loadPlugins() {
    log("Load plugins invoked");
    AgentManager& agents = *AgentManager::getInstance();
    using namespace qorv::build_settings;
    agents.init(kChannelAppKey, kChannelAppSecret, kChannelPrivateKey, kChannelLoginServer);
    agents.loadAllPlugins();
    loaded_ = true;
    for (auto& [name, plugin] : agents.iapPlugins()) plugin.setResultListener(this);
    if (UserPlugin* const plugin = userPlugin()) plugin->setActionListener(this);
    log("Load plugins invoked");
    getAnnouncementInfo();
}

void PluginChannel::unloadPlugins() {
    const bool wereLoaded = std::exchange(loaded_, false);
    if (wereLoaded) AgentManager::getInstance()->unloadAllPlugins();
}

PluginChannel::UserPlugin* PluginChannel::userPlugin() const {
    return loaded_ ? AgentManager::getInstance()->userPlugin() : nullptr;
}

std::string PluginChannel::getChannelId() const { return AgentManager::getInstance()->getChannelId(); }

// --- Requests

bool PluginChannel::login() {
    UserPlugin* const plugin = userPlugin();
    if (plugin) plugin->login();
    return plugin != nullptr;
}

bool PluginChannel::pay(const Texts& product) {
    if (!loaded_ || AgentManager::getInstance()->iapPlugins().empty()) return false;
    auto& firstPlugin = AgentManager::getInstance()->iapPlugins().begin()->second;
    firstPlugin.payForProduct(product);
    return true;
}

std::string PluginChannel::newestOrderId() const {
    const auto& plugins = AgentManager::getInstance()->iapPlugins();
    return loaded_ && !plugins.empty() ? plugins.begin()->second.getOrderId() : "";
}

bool PluginChannel::isFunctionSupported(const std::string& name) const {
    const UserPlugin* const plugin = userPlugin();
    return plugin && plugin->isFunctionSupported(name);
}

bool PluginChannel::callFunction(const char* name, std::optional<int> parameter) {
    if (!isFunctionSupported(name)) return false;
    userPlugin()->callFuncWithParam(name, parameter);
    return true;
}

bool PluginChannel::accountSwitch() {
    if (callFunction("accountSwitch")) return true;
    if (userPlugin()) log("accountSwitch not supportted");
    return false;
}

/// Calls the function of the same name in the app store's SDK, if there is one. Despite its name, it returns nothing.
void PluginChannel::getAnnouncementInfo() {
    if (!isFunctionSupported("getAnnouncementInfo")) return;
    log("getAnnouncementInfo invoked!");
    callFunction("getAnnouncementInfo");
}

// --- Results

void PluginChannel::refreshUserInfo(const UserPlugin* plugin) {
    const std::string id = plugin ? plugin->getUserID() : "";
    platformSdk().setChannelUserInfo({.channelUserName = id, .channelUserId = id, .channelToken = ""});
}

void PluginChannel::onActionResult(UserPlugin* plugin, int code, const std::string& message) {
    log("onActionResult " + std::to_string(code) + " " + message);
    switch (code) {
        case kInitFailed:
        case kExitPageClosed:
            engine::Director::instance().end();
            break;
        case kLoginSucceeded:
        case kLoginNotNeeded:
            showToolBar(kToolBarPosition);
            refreshUserInfo(plugin);
            platformSdk().handleLogin(true, code, message);
            log("Login successed!");
            break;
        case kLoginNetworkError:
        case kLoginCancelled:
        case kLoginFailed:
            platformSdk().handleLogin(false, code, message);
            log("Login failed!");
            break;
        case kLogoutSucceeded:
        case kLogoutFailed:
            platformSdk().handleLogout(code == kLogoutSucceeded);
            break;
        case kSwitchSucceeded:
        case kSwitchFailed:
            refreshUserInfo(plugin);
            platformSdk().handleSwitchAccount(code == kSwitchSucceeded);
            break;
        default:
            break;
    }
}

void PluginChannel::onPayResult(int code, const std::string& message, const Texts& info) {
    const AnySdkPlatformSdk::Payment payment = {.orderId = newestOrderId(),
                                                .productId = findText(info, "Product_Id"),
                                                .price = priceOf(info),
                                                .payer = {findNumber(info, "Server_Id"), findNumber(info, "Role_Id")}};
    if (const std::optional<bool> isPaid = findPaymentResult(code)) platformSdk().handlePayment(*isPaid, payment);
    log("onPayResult: Ret: " + std::to_string(code) + " Msg:" + message + " Order Id:" + payment.orderId +
        " Price: " + engine::formatDecimal(double(payment.price), 6));
}

}  // namespace third_party_platform
