#include "scene/main_menu/MainMenuScene.h"

#include "Routes.h"
#include "TalkingDataSdk.h"
#include "asset_mgr/Avatars.h"
#include "asset_mgr/Table.h"
#include "global_data/AccountManager.h"
#include "net/UrlManager.h"
#include "scene/SceneSwitcher.h"
#include "scene/loading/LoadingScene.h"
#include "scene/opening/OpeningScene.h"
#include "third_party_platform/PlatformSdk.h"
#include "updater/UpdateUtils.h"
#include "utility/DeviceInfo.h"
#include "utility/Localization.h"
#include "utility/Session.h"
#include "utility/SoundManager.h"

namespace qorv::scene::main_menu {

using utility::localizedString;

namespace {

/// Loads the view. If this fails, deletes the downloaded content, which may be damaged, and loads the view from the
/// content packaged with the application.
MainUi* loadMainUi() {
    if (MainUi* const mainUi = MainUi::load()) return mainUi;
    LOG_INFO("MainUi::load Failed!");
    updater::UpdateUtils::removeContent();
    return MainUi::load();
}

}  // namespace

bool Scene::init() {
    if (!GameEntryScene::init()) {
        LOG_INFO("GameScene::init failed");
        return false;
    }
    mainUi_ = uniqued_from_object(loadMainUi());
    if (!mainUi_) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->layoutCallback = [this](int layout) { onLayoutChanged(layout); };
    addChild(mainUi_.get());
    utility::SoundManager::instance().preloadMusic("media/music/title.mp3");

    // Discard the previous session's data.
    utility::Session::begin();
    asset_mgr::releaseAllInfo();
    asset_mgr::releaseAllAvatars();
    return true;
}

Scene::~Scene() {
    if (mainUi_) mainUi_->removeFromParent();
}

/// Shows a message with a single button. `buttonKey` is the key of the button's title.
void Scene::showMessageWithButton(const std::string& text, const char* buttonKey, std::function<void()> onClicked) {
    constexpr const char* kNoSecondButton = nullptr;
    if (auto* const messageBox = showConfirmMessageBox(text))
        messageBox->setButtons(buttonKey, kNoSecondButton, [onClicked](Buttons) { onClicked(); });
}

void Scene::onButtonClicked(int button) {
    switch (button) {
        case MainUi::kEnter:
            hasRenewedLogin_ = false;  // allows one automatic renewal if the login has expired
            return enterGame();
        case MainUi::kServer:
            return showServerListPanel();
        case MainUi::kReset:
            return resetContent();
        case MainUi::kAccount:
            return switchThirdPlatformAccount();
        case MainUi::kRegister:
            return global_data::AccountManager::instance().registerThirdPlatform([](bool) {});
        case MainUi::kExit:
            return confirmExit();
        default:
            return;
    }
}

// --- Entering the game

void Scene::enterGame() {
    if (!serverGroup_) return;
    const GameServer& server = serverGroup_->selectedServer;
    if (server.address().empty()) return showNoServersMessage();
    if (global_data::AccountManager::instance().reloginRequired_) return loginAgainAndEnterGame();
    net::remote_api::UrlManager::instance()->setGameServerAddress(server.address());
    const bool hasPlayerOnServer = server.has_summary() && server.summary().has_name();
    if (hasPlayerOnServer) {
        LOG_INFO("Player %s existed!", server.summary().name().c_str());
        return invokeEnterGame();
    }
    LOG_INFO("Player not existed!");
    // After the opening scene, the player creates a character.
    utility::SceneSwitcher::replace(loading::Scene::create<opening::Scene>(server.unique_id()));
}

/// Called if the gateway's login response contained no game servers. Offers to log in again.
void Scene::showNoServersMessage() {
    const auto onClosed = [this](Buttons button) {
        if (button == kOk) login();
    };
    constexpr bool kShowCancel = true;
    showRetryMessageBox(localizedString("NO_GAME_SERVER"), onClosed, kShowCancel);
}

void Scene::invokeEnterGame() {
    canExitGame_ = false;
    enterGameServer(serverGroup_->selectedServer.unique_id(),
                    {.onFinished = [this] { canExitGame_ = true; },
                     .onError = [this](const std::string& text) { onGameEntryFailed(text); }});
    const std::string serverWithClientVersion = serverGroup_->selectedServer.name() + "_" +
                                                std::to_string(utility::ClientDescription::major()) + "_" +
                                                std::to_string(utility::ClientDescription::minor());
    TalkingDataSdk::instance().setGameServer(serverWithClientVersion.c_str());
}

/// Called if the game server doesn't let the player in. The usual cause is a login that expired while the title screen
/// was open, so every retry begins with a new login. If the server reports an expired login, the first retry starts
/// automatically.
void Scene::onGameEntryFailed(const std::string& text) {
    if (global_data::AccountManager::instance().reloginRequired_ && !hasRenewedLogin_) return loginAgainAndEnterGame();
    const auto onClosed = [this](Buttons button) {
        if (button == kOk) loginAgainAndEnterGame();
    };
    constexpr bool kShowCancel = true;
    showRetryMessageBox(text, onClosed, kShowCancel);
}

void Scene::showServerListPanel() {
    if (!serverGroup_) return;
    if (!serverListPanel_) {
        serverListPanel_ = uniqued_from_object(createNode<ServerListPanel>(serverGroup_));
        if (!serverListPanel_) return LOG_ERROR("Can't create server list panel");
        serverListPanel_->closedCallback = [this](int) { mainUi_->setGameServer(serverGroup_->selectedServer); };
    }
    if (!serverListPanel_->parent()) addChild(serverListPanel_.get());
}

void Scene::confirmExit() {
    if (!canExitGame_ || exitMessageBox_.isOpen()) return;
    auto& platform = *third_party_platform::sharedPlatformSdk();
    const bool hasChannelExitDialog = platform.getSpec("exitable");
    if (hasChannelExitDialog) return platform.exit();
    auto* const messageBox = showQuestionMessageBox(localizedString("EXIT_GAME"));
    if (!messageBox) return platform.exit();
    exitMessageBox_ = messageBox;
    messageBox->setButtons("CONFIRM", "ABORT", [&platform](Buttons button) {
        if (button == kOk) platform.exit();
    });
}

}  // namespace qorv::scene::main_menu

// --- Routes to the title scene

namespace qorv::routes {
namespace {
using Title = scene::main_menu::Scene;
/// Returns a loading scene that opens the title scene. If the loading scene can't be created, opens the title scene
/// directly and returns null. The direct change has no fade: a fade would draw the old scene, but creating the title
/// scene has already released the old scene's data.
scene::loading::Scene* createLoadingSceneOrOpenTitle() {
    auto& director = engine::Director::instance();
    director.popToRoot();
    if (auto* const loadingScene = scene::loading::Scene::create<Title>()) return loadingScene;
    if (auto* const titleScene = createNode<Title>()) director.replace(titleScene);
    return nullptr;
}
}  // namespace

void toTitle() {
    if (auto* const loadingScene = createLoadingSceneOrOpenTitle()) utility::SceneSwitcher::replace(loadingScene);
}

void toTitleWithoutFade() {
    if (auto* const loadingScene = createLoadingSceneOrOpenTitle()) engine::Director::instance().replace(loadingScene);
}

bool isTitleVisible() { return dynamic_cast<Title*>(engine::Director::instance().runningScene()) != nullptr; }

bool handleAccountSwitchInTitle(bool hasSwitched) {
    const auto& director = engine::Director::instance();
    auto* const titleScene = dynamic_cast<Title*>(director.runningScene());
    // If the player has tapped "Enter" in this frame, another scene is about to replace the title scene. Return false,
    // so that the caller logs in again and reopens the title scene.
    if (!titleScene || !director.isInTopScene(titleScene)) return false;
    titleScene->handleSwitchThirdPlatformAccount(hasSwitched);
    return true;
}
}  // namespace qorv::routes
