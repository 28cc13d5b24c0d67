// The part of the title scene that logs the player in, first through the channel SDK and then through the gateway.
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

constexpr float kChannelPause = 0.1f;  // seconds; gives the channel SDK time to close its own pages
// Seconds until the player can retry the login. The timer is paused while a channel SDK page covers the game.
constexpr float kChannelTimeout = 3;
constexpr int kChannelRefused = 5;
constexpr int kAccountUnknown = 101;
constexpr const char* kSwitchCall = "(SDK_CALL)switchThirdPlatformAccount";

enum LoginKind : std::uint32_t { kRetrieve, kLogin };

void logChannelEvent(const char* event) {
    TalkingDataSdk::instance().onEventForName(event, "渠道", AccountManager::instance().channelId());
}
void logGatewayEvent(const char* event, LoginKind kind) {
    TalkingDataSdk::instance().onEventForName(event, "类型", kind);
}

}  // namespace

// --- Login through the channel SDK

void Scene::loginThirdPlatform() { scheduleOnce(&Scene::scheduledLoginThirdPlatform, kChannelPause); }

void Scene::scheduledLoginThirdPlatform(float) {
    logChannelEvent("登陆SDK(begin)");
    scheduleOnce(&Scene::askForChannel, kChannelTimeout);
    AccountManager::instance().loginThirdPlatform(engine::bindWeak(this, &Scene::handleLoginThirdPlatform));
}

/// Called if the channel SDK doesn't respond in time. The response may just be late, or the player may have closed the
/// SDK's login page. So this function offers a retry, but the scene continues to wait for the response.
void Scene::askForChannel(float) {
    auto* const box = showSystemMessageBox(localizedString("WAITING_CHANNEL_LOGIN"));
    if (!box) return;
    channelQuestion_ = box;
    box->setAnswers("RETRY", nullptr, [this](Buttons) { loginThirdPlatform(); });
}

void Scene::handleLoginThirdPlatform(bool ok) {
    unschedule(&Scene::askForChannel);
    unschedule(&Scene::scheduledLoginThirdPlatform);  // cancels a scheduled retry, which is no longer needed
    channelQuestion_.remove();
    scheduleOnce(ok ? &Scene::scheduledLogin : &Scene::scheduledLoginThirdPlatformFailed, kChannelPause);
    logChannelEvent(ok ? "登陆SDK(successed)" : "登陆SDK(failed)");
}

void Scene::scheduledLoginThirdPlatformFailed(float) {
    const int code = AccountManager::instance().lastErrorCode();
    const std::string message = AccountManager::instance().lastErrorMessage();
    LOG_INFO("Error code: %d  Error message: %s", code, message.c_str());
    if (code != kChannelRefused)
        return showRetryMessageBox(
            localizedString("LOGIN_FAILED"), [this](Buttons) { loginThirdPlatform(); }, false);
    std::string text;
    if (!native::getLoginFailedNotification(text) || text.empty()) text = message;
    confirm(text, "QUIT", [] { engine::Director::instance().end(); });
}

void Scene::switchThirdPlatformAccount() {
    TalkingDataSdk::instance().contractInvokeBegan(3, kSwitchCall, nullptr);
    const auto answered = engine::bindWeak(this, [this](bool ok) { handleSwitchThirdPlatformAccount(ok); });
    if (AccountManager::instance().switchThirdPlatformAccount(answered)) return;
    AccountManager::instance().logoutThirdPlatform(engine::bindWeak(this, [this](bool) { loginThirdPlatform(); }));
}

/// Called when the channel SDK switches accounts or fails to do so. The player can switch accounts at any time on the
/// channel SDK's own pages.
void Scene::handleSwitchThirdPlatformAccount(bool switched) {
    LOG_INFO("Switch account:%d", switched);
    if (switched)
        TalkingDataSdk::instance().contractInvokeFinished(5, kSwitchCall);
    else
        TalkingDataSdk::instance().contractInvokeFailed(1, kSwitchCall, "SDK CALLBACK", nullptr);
    forgetAccount();
    if (!isUpToDate_) return;  // the login starts automatically after the updates
    removeMessageBox();        // the open message boxes are about the previous account
    if (switched)
        scheduleOnce(&Scene::scheduledLogin, kChannelPause);
    else
        loginThirdPlatform();
}

/// Discards the account and its server list, and cancels any attempt to enter the game. The player must log in again
/// before entering.
void Scene::forgetAccount() {
    entersAfterLogin_ = false;
    backAllowed_ = true;
    forgetServers();
    AccountManager::instance().clearLocalAccount();
}

void Scene::forgetServers() {
    if (serverListPanel_) serverListPanel_->removeFromParent();
    serverListPanel_ = nullptr;
    serverGroup_ = nullptr;
}

// --- Gateway login

void Scene::login() {
    // Some channel SDKs don't report an account switch: the player just logs out and logs in as another user.
    if (AccountManager::instance().isOfAnotherChannelUser()) forgetAccount();
    const std::string& userId = AccountManager::instance().userId_;
    if (userId.empty()) {
        LOG_INFO(" 帐号不存在，从服务器生成");
        return retrievePassport();
    }
    LOG_INFO(" 使用帐号\"%s\"登录", userId.c_str());
    loginInPassport();
}

void Scene::loginAgainAndEnter() {
    entersAfterLogin_ = loggedInAgain_ = true;
    login();
}

void Scene::loginInPassport() {
    const auto began = [] { logGatewayEvent("登陆游戏(begin)", kLogin); };
    const auto failed = [this](const net::remote_api::Error& error) {
        logGatewayEvent("登陆游戏(failed)", kLogin);
        if (error.kind() != net::remote_api::Error::kContactError) return false;
        if (error.code() == kAccountUnknown) {
            AccountManager::instance().clearLocalAccount();
            retrievePassport();
        } else {
            onLoginRefused(error.message().empty() ? error.title() : error.message());
        }
        return true;
    };
    panel::callServer(this, "LOGINING_IN_PASSPORT", &Scene::handleLoginInPassport,
                      {.began = began, .canCancel = false, .failed = failed}, nullptr, nullptr);
}

/// Offers a retry or a login with another account. A retry alone isn't enough, because the gateway may refuse this
/// account permanently, for example if its password was changed on another device.
void Scene::onLoginRefused(const std::string& text) {
    auto* const box = showSystemMessageBox(text);
    if (!box) return;
    box->setAnswers("RETRY", "OTHER_ACCOUNT", [this](Buttons button) {
        if (button == kOk) return login();
        forgetAccount();
        loginThirdPlatform();
    });
}

void Scene::retrievePassport() {
    const auto began = [] { logGatewayEvent("登陆游戏(begin)", kRetrieve); };
    const auto failed = [](const net::remote_api::Error&) {
        logGatewayEvent("登陆游戏(failed)", kRetrieve);
        return false;
    };
    panel::callServer(this, "RETRIEVING_PASSPORT", &Scene::handleRetrievePassport,
                      {.began = began, .canCancel = false, .failed = failed});
}

template <class Answer>
void Scene::takeAccount(const Answer& answer, std::uint32_t kind) {
    logGatewayEvent("登陆游戏(successed)", LoginKind(kind));
    AccountManager::instance().token_ = answer.token();
    AccountManager::instance().setUserAccount(answer.userAccount());
    mainUi_->refreshUserName();
    const auto before = serverGroup_;
    forgetServers();
    serverGroup_ = std::make_shared<ServerGroup>(answer.allServers(), answer.currentServer(), answer.recentServers());
    if (before && entersAfterLogin_) serverGroup_->choose(before->chosen.unique_id());
    mainUi_->setGameServer(serverGroup_->chosen);
    onPassportLogon();
}

void Scene::handleLoginInPassport(const net::remote_api::contract::system::passport::Login& answer) {
    takeAccount(answer, kLogin);
}

void Scene::handleRetrievePassport(const net::remote_api::contract::system::passport::Retrieve& answer) {
    takeAccount(answer, kRetrieve);
}

void Scene::onPassportLogon() {
    updateVersionLabel();
    mainUi_->setLayout(MainUi::kMenu);
    utility::SoundManager::instance().playMusic("media/music/title.mp3", true);
    TalkingDataSdk::instance().setName(AccountManager::instance().userName().c_str());
    if (std::exchange(entersAfterLogin_, false)) enterGame();
}

void Scene::updateVersionLabel() {
    using updater::UpdateUtils;
    UpdateUtils::ContentVersion packaged, downloaded;
    UpdateUtils::loadNativeContentVersion(&packaged);
    UpdateUtils::loadUpdateContentVersion(&downloaded);
    char text[96];
    std::snprintf(text, sizeof text, "Ver:%d.%d.%d (%u)/(%u)", utility::ClientDescription::major(),
                  utility::ClientDescription::minor(), utility::ClientDescription::serialNumber(), packaged.serial_no(),
                  downloaded.serial_no());
    mainUi_->setVersionText(text);
}

}  // namespace qorv::scene::main_menu
