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
/// 2. Ask the gateway for updates, and install them.
/// 3. Log in through the channel SDK, then through the gateway.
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
    void handleSwitchThirdPlatformAccount(bool switched);

private:
    using ClientUpdateInfo = pb::entity::system::package::ClientUpdateInfo;
    enum class Update { kContent, kClient, kExtraction, kNone };

    void onButtonClicked(int button);
    void onLayoutChanged(int layout);
    void confirm(const std::string& text, const char* buttonKey, std::function<void()> confirmed);

    // --- Content and updates
    void checkNativeContent();
    void onContentExtracted(bool ok);
    void handleErrorForDiskUnavailable();
    void checkClientVersion();
    void handleCheckClientVersion(const net::remote_api::contract::system::package::VersionCheck& answer);
    void processUpdatingForClient(const ClientUpdateInfo& info);
    void chooseClientUpdate(const ClientUpdateInfo& info);
    void onClientOutOfDateWithDownloadUrl(const ClientUpdateInfo& info);
    void onClientOutOfDateWithMarketUrl(const std::string& url);
    void onClientUpdated(int result, const std::string& path);
    void installPackage(const std::string& path);
    void askForInstallation(float);
    void updateClientAnew();
    void processUpdatingForContent(const ClientUpdateInfo& info);
    void onContentOutOfDate();
    void onContentUpdated(int result);
    void resetContent();
    void updateContent(float);
    void updateClient(float);
    void onVersionChecked();

    // --- Accounts
    void loginThirdPlatform();
    void scheduledLoginThirdPlatform(float);
    void askForChannel(float);
    void handleLoginThirdPlatform(bool ok);
    void scheduledLoginThirdPlatformFailed(float);
    void scheduledLogin(float) { login(); }
    void login();
    void loginAgainAndEnter();
    void loginInPassport();
    void onLoginRefused(const std::string& text);
    void retrievePassport();
    void handleLoginInPassport(const net::remote_api::contract::system::passport::Login& answer);
    void handleRetrievePassport(const net::remote_api::contract::system::passport::Retrieve& answer);
    template <class Answer>
    void takeAccount(const Answer& answer, std::uint32_t kind);
    void onPassportLogon();
    void updateVersionLabel();
    void switchThirdPlatformAccount();
    void forgetAccount();
    void forgetServers();

    // --- Menu
    void enterGame();
    void invokeEnterGame();
    void onEntryRefused(const std::string& text);
    void askForServers();
    void showServerListPanel();
    void askExit();

    Owned<MainUi> mainUi_;
    std::unique_ptr<updater::ContentUpdater> contentUpdater_;
    std::unique_ptr<updater::ClientUpdater> clientUpdater_;
    Owned<updater::ContentExtractor> contentExtractor_;
    Owned<ServerListPanel> serverListPanel_;
    std::shared_ptr<ServerGroup> serverGroup_;  // null until the player is logged in
    // The update that starts as soon as the layout with the progress bars is visible.
    Update update_ = Update::kNone;
    bool contentExtracted_ = false;
    bool isUpToDate_ = false;  // whether all updates are done, so that the login can start
    bool backAllowed_ = true;  // whether the back key can exit the game; false while the player is entering it
    bool entersAfterLogin_ = false;
    bool loggedInAgain_ = false;  // whether the login was renewed after the player tapped the enter button
    panel::message_box::MessageBoxHandle exitQuestion_;
    panel::message_box::MessageBoxHandle channelQuestion_;
};

}  // namespace qorv::scene::main_menu
