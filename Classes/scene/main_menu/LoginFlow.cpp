// The part of the title scene that logs the player in: first through the channel SDK (the app store's login and payment
// library), then at the gateway (the login server).
#include "Entity/System/Package/ClientInfo.pb.h"
#include "Entity/System/Passport/UserAccount.pb.h"
#include "JavaBridge.h"
#include "TalkingDataSdk.h"
#include "global_data/AccountManager.h"
#include "net/contract/System.h"
#include "panel/ServerCall.h"
#include "scene/main_menu/MainMenuScene.h"
#include "updater/UpdateUtils.h"
#include "utility/DeviceInfo.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene::main_menu {

using global_data::AccountManager;
using utility::localizedString;

namespace {

constexpr float kChannelPauseSeconds = 0.1f;  // gives the app store's SDK time to close its own pages
// Seconds after the start of an app store (channel) login until the player can retry it. The timer is paused while the
// store's login page covers the game.
constexpr float kChannelTimeoutSeconds = 3;
constexpr int kLoginCancelledCode = 5;    // error code from the channel SDK
constexpr int kUnknownAccountCode = 101;  // error code from the gateway
constexpr const char* kSwitchAccountCall = "(SDK_CALL)switchThirdPlatformAccount";
// Levels of the analytics events for `kSwitchAccountCall` (see TalkingDataSdk.h).
constexpr int kBeganEventLevel = 3, kFinishedEventLevel = 5, kFailedEventLevel = 1;

/// How the player logs in to the gateway: with a new account from the gateway, or with the account stored on the
/// device.
enum LoginKind : std::uint32_t { kWithNewAccount, kWithStoredAccount };

void logChannelEvent(const char* event) {
    TalkingDataSdk::instance().onEventForName(event, "渠道", AccountManager::instance().channelId());
}
void logGatewayEvent(const char* event, LoginKind kind) {
    TalkingDataSdk::instance().onEventForName(event, "类型", kind);
}

}  // namespace

// --- Login through the channel SDK

void Scene::loginThirdPlatform() { scheduleOnce(&Scene::scheduledLoginThirdPlatform, kChannelPauseSeconds); }

void Scene::scheduledLoginThirdPlatform(float) {
    logChannelEvent("登陆SDK(begin)");
    scheduleOnce(&Scene::offerChannelLoginRetry, kChannelTimeoutSeconds);
    AccountManager::instance().loginThirdPlatform(engine::bindWeak(this, &Scene::handleLoginThirdPlatform));
}

/// Called if the channel SDK doesn't respond in time. The response may just be late, or the player may have closed the
/// SDK's login page. So this function offers a retry, but the scene keeps waiting for the response.
void Scene::offerChannelLoginRetry(float) {
    auto* const messageBox = showSystemMessageBox(localizedString("WAITING_CHANNEL_LOGIN"));
    if (!messageBox) return;
    channelMessageBox_ = messageBox;
    constexpr const char* kNoSecondButton = nullptr;
    messageBox->setButtons("RETRY", kNoSecondButton, [this](Buttons) { loginThirdPlatform(); });
}

void Scene::handleLoginThirdPlatform(bool succeeded) {
    unschedule(&Scene::offerChannelLoginRetry);
    unschedule(&Scene::scheduledLoginThirdPlatform);  // cancels a scheduled retry, which is no longer needed
    channelMessageBox_.remove();
    const auto nextStep = succeeded ? &Scene::scheduledLogin : &Scene::scheduledLoginThirdPlatformFailed;
    scheduleOnce(nextStep, kChannelPauseSeconds);
    logChannelEvent(succeeded ? "登陆SDK(successed)" : "登陆SDK(failed)");
}

void Scene::scheduledLoginThirdPlatformFailed(float) {
    const int errorCode = AccountManager::instance().lastErrorCode();
    const std::string errorMessage = AccountManager::instance().lastErrorMessage();
    LOG_INFO("Error code: %d  Error message: %s", errorCode, errorMessage.c_str());
    if (errorCode != kLoginCancelledCode) {
        constexpr bool kShowCancel = false;
        const auto retryLogin = [this](Buttons) { loginThirdPlatform(); };
        showRetryMessageBox(localizedString("LOGIN_FAILED"), retryLogin, kShowCancel);
        return;
    }
    // After cancelling the login, the player can only quit the game.
    std::string channelText;
    const bool hasChannelText = native::getLoginFailedNotification(channelText) && !channelText.empty();
    showMessageWithButton(hasChannelText ? channelText : errorMessage, "QUIT",
                          [] { engine::Director::instance().end(); });
}

void Scene::switchThirdPlatformAccount() {
    TalkingDataSdk::instance().contractInvokeBegan(kBeganEventLevel, kSwitchAccountCall, nullptr);
    const auto onFinished =
        engine::bindWeak(this, [this](bool hasSwitched) { handleSwitchThirdPlatformAccount(hasSwitched); });
    const bool isSwitchStarted = AccountManager::instance().switchThirdPlatformAccount(onFinished);
    if (isSwitchStarted) return;
    // The channel SDK (the app store's login library) can't switch accounts, so log out and log back in.
    AccountManager::instance().logoutThirdPlatform(engine::bindWeak(this, [this](bool) { loginThirdPlatform(); }));
}

/// Called when the channel SDK switches accounts or fails to do so. The player can switch accounts at any time on the
/// channel SDK's own pages.
void Scene::handleSwitchThirdPlatformAccount(bool hasSwitched) {
    LOG_INFO("Switch account:%d", hasSwitched);
    if (hasSwitched)
        TalkingDataSdk::instance().contractInvokeFinished(kFinishedEventLevel, kSwitchAccountCall);
    else
        TalkingDataSdk::instance().contractInvokeFailed(kFailedEventLevel, kSwitchAccountCall, "SDK CALLBACK", nullptr);
    clearAccount();            // the player must log in again, even if the switch failed
    if (!isUpToDate_) return;  // the login starts automatically after the updates
    removeMessageBox();        // the open message boxes are about the previous account
    if (hasSwitched)
        scheduleOnce(&Scene::scheduledLogin, kChannelPauseSeconds);  // the player only has to log in to the gateway
    else
        loginThirdPlatform();
}

/// Discards the account and its server list, and cancels any attempt to enter the game. The player must log in again
/// before entering.
void Scene::clearAccount() {
    entersGameAfterLogin_ = false;
    canExitGame_ = true;
    clearServerList();
    AccountManager::instance().clearLocalAccount();
}

void Scene::clearServerList() {
    if (serverListPanel_) serverListPanel_->removeFromParent();
    serverListPanel_ = nullptr;
    serverGroup_ = nullptr;
}

// --- Gateway login

void Scene::login() {
    // Some app stores' SDKs don't report account switches: the player just logs out of the store and logs in as another
    // user. Detect this here.
    if (AccountManager::instance().isAccountOfOtherChannelUser()) clearAccount();
    const std::string& userId = AccountManager::instance().userId_;
    if (userId.empty()) {
        LOG_INFO(" 帐号不存在，从服务器生成");
        return requestNewAccount();
    }
    LOG_INFO(" 使用帐号\"%s\"登录", userId.c_str());
    logInToGateway();
}

void Scene::loginAgainAndEnterGame() {
    entersGameAfterLogin_ = true;
    hasRenewedLogin_ = true;
    login();
}

/// Logs in to the gateway with the account stored on the device. A "passport" is a gateway account.
void Scene::logInToGateway() {
    const auto logBegin = [] { logGatewayEvent("登陆游戏(begin)", kWithStoredAccount); };
    // Handles errors that the gateway reports. Returns false for all other errors, such as a timeout, so that the usual
    // message box offers a retry.
    const auto handleError = [this](const net::remote_api::Error& error) {
        logGatewayEvent("登陆游戏(failed)", kWithStoredAccount);
        const bool isErrorFromGateway = error.kind() == net::remote_api::Error::kContactError;
        if (!isErrorFromGateway) return false;
        if (error.code() == kUnknownAccountCode) {
            AccountManager::instance().clearLocalAccount();
            requestNewAccount();
        } else {
            showGatewayLoginError(error.message().empty() ? error.title() : error.message());
        }
        return true;
    };
    constexpr const char* kStoredUserName = nullptr;  // null means the value in `AccountManager`
    constexpr const char* kStoredPassword = nullptr;
    panel::callServer(this, "LOGINING_IN_PASSPORT", &Scene::handleLoginInPassport,
                      {.onSend = logBegin, .canCancel = false, .onFailed = handleError}, kStoredUserName,
                      kStoredPassword);
}

/// Offers a retry or a login with another account. A retry alone isn't enough, because the gateway may refuse this
/// account permanently, for example if its password was changed on another device.
void Scene::showGatewayLoginError(const std::string& text) {
    auto* const messageBox = showSystemMessageBox(text);
    if (!messageBox) return;
    messageBox->setButtons("RETRY", "OTHER_ACCOUNT", [this](Buttons button) {
        if (button == kOk) return login();
        clearAccount();
        loginThirdPlatform();
    });
}

/// Requests a new account from the gateway and logs in with it.
void Scene::requestNewAccount() {
    const auto logBegin = [] { logGatewayEvent("登陆游戏(begin)", kWithNewAccount); };
    const auto logError = [](const net::remote_api::Error&) {
        logGatewayEvent("登陆游戏(failed)", kWithNewAccount);
        return false;  // the usual message box offers a retry
    };
    panel::callServer(this, "RETRIEVING_PASSPORT", &Scene::handleRetrievePassport,
                      {.onSend = logBegin, .canCancel = false, .onFailed = logError});
}

/// `loginKind` is a `LoginKind`. The header declares it as an integer, because that type is local to this file.
template <class Response>
void Scene::applyLoginResponse(const Response& response, std::uint32_t loginKind) {
    logGatewayEvent("登陆游戏(successed)", LoginKind(loginKind));
    AccountManager::instance().token_ = response.token();
    AccountManager::instance().setUserAccount(response.userAccount());
    mainUi_->refreshUserName();
    const auto oldServerGroup = serverGroup_;
    clearServerList();
    serverGroup_ =
        std::make_shared<ServerGroup>(response.allServers(), response.currentServer(), response.recentServers());
    // Keep the server that the player is entering. The response may have preselected another one.
    if (oldServerGroup && entersGameAfterLogin_) serverGroup_->selectServer(oldServerGroup->selectedServer.unique_id());
    mainUi_->setGameServer(serverGroup_->selectedServer);
    onPassportLogon();
}

void Scene::handleLoginInPassport(const net::remote_api::contract::system::passport::Login& response) {
    applyLoginResponse(response, kWithStoredAccount);
}

void Scene::handleRetrievePassport(const net::remote_api::contract::system::passport::Retrieve& response) {
    applyLoginResponse(response, kWithNewAccount);
}

void Scene::onPassportLogon() {
    updateVersionLabel();
    mainUi_->setLayout(MainUi::kMenu);
    constexpr bool kLoop = true;
    utility::SoundManager::instance().playMusic("media/music/title.mp3", kLoop);
    TalkingDataSdk::instance().setName(AccountManager::instance().userName().c_str());
    if (!entersGameAfterLogin_) return;
    entersGameAfterLogin_ = false;
    enterGame();
}

void Scene::updateVersionLabel() {
    using updater::UpdateUtils;
    UpdateUtils::ContentVersion packagedVersion, downloadedVersion;
    UpdateUtils::loadNativeContentVersion(&packagedVersion);
    UpdateUtils::loadUpdateContentVersion(&downloadedVersion);
    char text[96];
    std::snprintf(text, sizeof text, "Ver:%d.%d.%d (%u)/(%u)", utility::ClientDescription::major(),
                  utility::ClientDescription::minor(), utility::ClientDescription::serialNumber(),
                  packagedVersion.serial_no(), downloadedVersion.serial_no());
    mainUi_->setVersionText(text);
}

}  // namespace qorv::scene::main_menu
