#include <cmath>

#include "BuildSettings.h"
#include "engine/Director.h"
#include "engine/Numbers.h"
#include "engine/SystemLog.h"
#include "third_party_platform/AnySdkPlatformSdk.h"

namespace third_party_platform {

using anysdk::framework::AgentManager;

namespace {

void log(const std::string& text) { engine::writeSystemLog(engine::LogLevel::kDebug, "PluginChannel", text); }

AnySdkPlatformSdk& platform() { return static_cast<AnySdkPlatformSdk&>(*sharedPlatformSdk()); }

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

std::string textFor(const PluginChannel::Texts& info, const char* key) {
    const auto entry = info.find(key);
    return entry == info.end() ? "" : entry->second;
}

std::uint32_t numberFor(const PluginChannel::Texts& info, const char* key) {
    return engine::numberFrom<std::uint32_t>(textFor(info, key)).value_or(0);
}

float priceOf(const PluginChannel::Texts& info) {
    const std::string text = textFor(info, "Product_Price");
    const auto price = engine::numberFrom<float>(text);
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
    if (UserPlugin* const user = userPlugin()) user->setActionListener(this);
    log("Load plugins invoked");
    getAnnouncementInfo();
}

void PluginChannel::unloadPlugins() {
    if (std::exchange(loaded_, false)) AgentManager::getInstance()->unloadAllPlugins();
}

PluginChannel::UserPlugin* PluginChannel::userPlugin() const {
    return loaded_ ? AgentManager::getInstance()->userPlugin() : nullptr;
}

std::string PluginChannel::getChannelId() const { return AgentManager::getInstance()->getChannelId(); }

// --- Requests

bool PluginChannel::login() {
    UserPlugin* const user = userPlugin();
    if (user) user->login();
    return user != nullptr;
}

bool PluginChannel::pay(const Texts& product) {
    if (!loaded_ || AgentManager::getInstance()->iapPlugins().empty()) return false;
    AgentManager::getInstance()->iapPlugins().begin()->second.payForProduct(product);
    return true;
}

std::string PluginChannel::newestOrder() const {
    const auto& plugins = AgentManager::getInstance()->iapPlugins();
    return loaded_ && !plugins.empty() ? plugins.begin()->second.getOrderId() : "";
}

bool PluginChannel::isFunctionSupported(const std::string& name) const {
    const UserPlugin* const user = userPlugin();
    return user && user->isFunctionSupported(name);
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

void PluginChannel::getAnnouncementInfo() {
    if (!isFunctionSupported("getAnnouncementInfo")) return;
    log("getAnnouncementInfo invoked!");
    callFunction("getAnnouncementInfo");
}

// --- Results

void PluginChannel::refreshUserInfo(const UserPlugin* plugin) {
    const std::string id = plugin ? plugin->getUserID() : "";
    platform().setChannelUserInfo({.channelUserName = id, .channelUserId = id, .channelToken = ""});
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
            showToolBar(1);
            refreshUserInfo(plugin);
            platform().handleLogin(true, code, message);
            log("Login successed!");
            break;
        case kLoginNetworkError:
        case kLoginCancelled:
        case kLoginFailed:
            platform().handleLogin(false, code, message);
            log("Login failed!");
            break;
        case kLogoutSucceeded:
        case kLogoutFailed:
            platform().handleLogout(code == kLogoutSucceeded);
            break;
        case kSwitchSucceeded:
        case kSwitchFailed:
            refreshUserInfo(plugin);
            platform().handleSwitchAccount(code == kSwitchSucceeded);
            break;
        default:
            break;
    }
}

void PluginChannel::onPayResult(int code, const std::string& message, const Texts& info) {
    // Codes 5, 6 and those above 7 aren't final: the result of the payment is reported later.
    const bool isPaid = code == 0 || code == 7, hasFailed = code >= 1 && code <= 4;
    const AnySdkPlatformSdk::Payment payment = {.orderId = newestOrder(),
                                                .productId = textFor(info, "Product_Id"),
                                                .price = priceOf(info),
                                                .payer = {numberFor(info, "Server_Id"), numberFor(info, "Role_Id")}};
    if (isPaid || hasFailed) platform().handlePayment(isPaid, payment);
    log("onPayResult: Ret: " + std::to_string(code) + " Msg:" + message + " Order Id:" + payment.orderId +
        " Price: " + engine::withDecimals(double(payment.price), 6));
}

}  // namespace third_party_platform
