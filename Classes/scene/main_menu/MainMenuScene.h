#pragma once
#include "scene/GameEntryScene.h"
#include "scene/main_menu/MainUi.h"
#include "scene/main_menu/ServerList.h"
#include "updater/ClientUpdater.h"
#include "updater/ContentExtractor.h"
#include "updater/ContentUpdater.h"

namespace qorv::net::remote_api::contract::system {
namespace package {
struct VersionCheck;
}
namespace passport {
struct Login;
struct Retrieve;
}  // namespace passport
}  // namespace qorv::net::remote_api::contract::system
namespace qorv::pb::entity::system::package {
class ClientUpdateInfo;
}

namespace qorv::scene::main_menu {

/// Title scene. Its steps run in this order:
/// 1. Extract the content that was packaged with the application.
/// 2. Request updates from the gateway (the update and login server), and install them.
/// 3. Log in through the channel SDK (the app store's login and payment library), then at the gateway.
/// 4. Open the menu.
///
/// Each step starts when a response arrives or an animation ends. The implementation is divided into
/// ContentUpdateFlow.cpp, LoginFlow.cpp and MainMenuScene.cpp.
class Scene : public GameEntryScene {
public:
    Scene() : GameEntryScene(Ident::kTitle) {}
    ~Scene() override;
    bool init() override;
    void onEnter() override;

    /// Called when the channel SDK switches accounts or fails to do so.
    void handleSwitchThirdPlatformAccount(bool hasSwitched);

private:
    using ClientUpdateInfo = pb::entity::system::package::ClientUpdateInfo;
    enum class UpdateType { kContent, kClient, kExtraction, kNone };  // `kExtraction` installs the packaged content

    void onButtonClicked(int button);
    void onLayoutChanged(int layout);
    void showMessageWithButton(const std::string& text, const char* buttonKey, std::function<void()> onClicked);

    // --- Content and updates
    void checkNativeContent();
    void onContentExtracted(bool succeeded);
    void handleErrorForDiskUnavailable();
    void checkClientVersion();
    void handleCheckClientVersion(const net::remote_api::contract::system::package::VersionCheck& response);
    void processUpdatingForClient(const ClientUpdateInfo& updateInfo);
    void startClientUpdate(const ClientUpdateInfo& updateInfo);
    void onClientOutOfDateWithDownloadUrl(const ClientUpdateInfo& updateInfo);
    void onClientOutOfDateWithMarketUrl(const std::string& url);
    void onClientUpdated(int result, const std::string& path);
    void installPackage(const std::string& path);
    void offerClientUpdateAgain(float);
    void restartClientUpdate();
    void processUpdatingForContent(const ClientUpdateInfo& updateInfo);
    void onContentOutOfDate();
    void onContentUpdated(int result);
    void resetContent();
    void updateContent(float);
    void updateClient(float);
    void onVersionChecked();

    // --- Accounts. The "third platform" is the channel SDK. A "passport" is an account of the gateway.
    void loginThirdPlatform();
    void scheduledLoginThirdPlatform(float);
    void offerChannelLoginRetry(float);
    void handleLoginThirdPlatform(bool succeeded);
    void scheduledLoginThirdPlatformFailed(float);
    void scheduledLogin(float) { login(); }
    void login();
    void loginAgainAndEnterGame();
    void logInToGateway();
    void showGatewayLoginError(const std::string& text);
    void requestNewAccount();
    void handleLoginInPassport(const net::remote_api::contract::system::passport::Login& response);
    void handleRetrievePassport(const net::remote_api::contract::system::passport::Retrieve& response);
    template <class Response>
    void applyLoginResponse(const Response& response, std::uint32_t loginKind);
    void onPassportLogon();
    void updateVersionLabel();
    void switchThirdPlatformAccount();
    void clearAccount();
    void clearServerList();

    // --- Menu
    void enterGame();
    void invokeEnterGame();
    void onGameEntryFailed(const std::string& text);
    void showNoServersMessage();
    void showServerListPanel();
    void confirmExit();

    Owned<MainUi> mainUi_;
    std::unique_ptr<updater::ContentUpdater> contentUpdater_;
    std::unique_ptr<updater::ClientUpdater> clientUpdater_;
    Owned<updater::ContentExtractor> contentExtractor_;
    Owned<ServerListPanel> serverListPanel_;
    std::shared_ptr<ServerGroup> serverGroup_;  // null until the player is logged in
    // The update that starts as soon as the progress bars are visible.
    UpdateType nextUpdate_ = UpdateType::kNone;
    bool isContentExtracted_ = false;
    bool isUpToDate_ = false;  // whether all updates are done, so that the login can start
    bool canExitGame_ = true;  // false while the player is entering the game
    bool entersGameAfterLogin_ = false;
    bool hasRenewedLogin_ = false;  // whether the login was renewed since the player last tapped the enter button
    panel::message_box::MessageBoxHandle exitMessageBox_;
    panel::message_box::MessageBoxHandle channelMessageBox_;
};

}  // namespace qorv::scene::main_menu
