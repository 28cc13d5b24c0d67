#include "scene/create_player/CreatePlayerScene.h"

#include <algorithm>
#include <random>

#include "Entity/Game/Config/PlayerName.pb.h"
#include "Entity/Game/UserData/DefaultHeroConfig.pb.h"
#include "TalkingDataSdk.h"
#include "global_data/AccountManager.h"
#include "net/contract/Player.h"
#include "panel/ServerCall.h"
#include "utility/IoKit.h"
#include "utility/Localization.h"

namespace qorv::scene::create_player {

using net::remote_api::Error;
using utility::localizedString;

namespace {
constexpr const char* kInitialHeroesFile = "%s/configuration/initial_heroes.bin";
void logCreationEvent(const char* event, std::uint32_t heroClassId) {
    TalkingDataSdk::instance().onEventForName(event, "英雄", heroClassId);
}
}  // namespace

Scene::Scene() : ViewScene(Ident::kCreatePlayer) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init(std::uint32_t serverId) {
    if (!ViewScene::init()) return false;
    serverId_ = serverId;
    mainUi_->displayModeChangedCallback = [this](int mode) { onMainUiDisplayModeChanged(mode); };
    mainUi_->heroClickedCallback = [this](std::uint32_t heroClassId) { onIconPanelClicked(heroClassId); };
    mainUi_->buttonCallback = [this](int button) { onMainUiButtonClicked(button); };
    mainUi_->nameTooLongCallback = [this] { showNotification(localizedString("NICKNAME_TOO_LONG")); };
    return createPopup(detailPanel_, &Scene::onDetailPanelClosed, "hero details") && loadConfiguration();
}

bool Scene::loadConfiguration() {
    pb::entity::game::user_data::DefaultHeroConfig config;
    if (!utility::IoKit::loadProtobuf(utility::IoKit::makeLocalizedFileName(kInitialHeroesFile), config)) {
        LOG_INFO("无法加载配置文件:%s", kInitialHeroesFile);
        return false;
    }
    if (config.default_heroes_size() != MainUi::kHeroCount) {
        LOG_INFO("空配置文件:%s", kInitialHeroesFile);
        return false;
    }
    for (int index = 0; index < MainUi::kHeroCount; ++index) {
        mainUi_->heroInfoPanel(index)->setHeroClassId(config.default_heroes(index));
        LOG_INFO("初始英雄:(%u)", config.default_heroes(index));
    }
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    setTouchesBlocked(true);  // until the animation has ended, see `onMainUiDisplayModeChanged`
    mainUi_->setDisplayMode(MainUi::kChooseHero);
}

// --- Player input

/// Called when the animation that shows a display mode has ended.
void Scene::onMainUiDisplayModeChanged(int mode) {
    setTouchesBlocked(false);
    if (mode == MainUi::kInputName) invokeRandomPlayerNamesGet();
}

void Scene::onIconPanelClicked(std::uint32_t heroClassId) {
    if (detailPanel_->parent()) return;
    detailPanel_->setHeroClassId(heroClassId);
    addChild(detailPanel_.get());
}

void Scene::onDetailPanelClosed(int reason) {
    if (reason != DetailUi::kConfirm) return;
    setTouchesBlocked(true);  // until the animation has ended, see `onMainUiDisplayModeChanged`
    mainUi_->setDisplayMode(MainUi::kInputName);
}

void Scene::onMainUiButtonClicked(int button) {
    // Ignore the tap if it has just opened a message box. Tapping outside the text box ends the input, which truncates
    // a name that is too long and shows a message. The player must see the truncated name before confirming it.
    if (getMessageBoxFromContainer()) return;
    if (button == MainUi::kCreate) {
        if (isPlayerCreated_)
            enterGameServer(serverId_);
        else
            invokePlayerCreate();
    }
    if (button == MainUi::kRandomName) {
        if (randomNames_.empty())
            invokeRandomPlayerNamesGet();
        else
            nextRandomizePlayerName();
    }
}

void Scene::nextRandomizePlayerName() {
    if (randomNames_.empty()) return;  // the server sent no names; the next tap requests them again
    mainUi_->setPlayerName(randomNames_.back());
    randomNames_.pop_back();
}

// --- Server calls

void Scene::invokeRandomPlayerNamesGet() {
    const auto handleError = [this](const Error& error) {
        return handleServerError(error, error.title(), &Scene::invokeRandomPlayerNamesGet);
    };
    panel::callServer(this, "GET_RANDOM_PLAYER_NAMES", &Scene::handleRandomPlayerNamesGet, {.onFailed = handleError});
}

void Scene::handleRandomPlayerNamesGet(
    const net::remote_api::contract::game::user_data::RandomPlayerNamesGet& response) {
    static std::mt19937 randomGenerator(std::random_device{}());
    for (const auto& name : response.playerNameSequence().names()) randomNames_.push_back(name.name());
    std::shuffle(randomNames_.begin(), randomNames_.end(), randomGenerator);
    nextRandomizePlayerName();
}

void Scene::invokePlayerCreate() {
    const std::uint32_t heroClassId = detailPanel_->heroClassId();
    const auto logBegin = [heroClassId] { logCreationEvent("创建角色(begin)", heroClassId); };
    const auto handleError = [this, heroClassId](const Error& error) {
        logCreationEvent("创建角色(failed)", heroClassId);
        return handleServerError(error, localizedString("CREATING_PLAYER_FAILED"), &Scene::invokePlayerCreate);
    };
    panel::callServer(this, "CREATING_PLAYER", &Scene::handlePlayerCreate,
                      {.onSend = logBegin, .onFailed = handleError}, heroClassId, mainUi_->playerName());
}

void Scene::handlePlayerCreate(const net::remote_api::contract::game::user_data::PlayerCreate& response) {
    LOG_INFO("Contract successed and result is %d", response.success());
    const std::uint32_t heroClassId = detailPanel_->heroClassId();
    if (response.success()) {
        LOG_INFO("Player created!");
        logCreationEvent("创建角色(successed)", heroClassId);
        isPlayerCreated_ = true;
        return enterGameServer(serverId_);
    }
    logCreationEvent("创建角色(failed)", heroClassId);
    // Try to enter the game, because the account may already have a player, for example if an earlier response was
    // lost.
    enterGameOrOfferRetry(localizedString("CREATING_PLAYER_FAILED"), &Scene::invokePlayerCreate);
}

/// Handles refusals from the server. Returns false for all other errors, such as timeouts. `defaultText` is shown if
/// the server's response contains no message.
bool Scene::handleServerError(const Error& error, const std::string& defaultText, RequestMethod sendRequest) {
    const bool isErrorFromServer = error.kind() == Error::kContactError;
    if (!isErrorFromServer) return false;
    enterGameOrOfferRetry(error.message().empty() ? defaultText : error.message(), sendRequest);
    return true;
}

/// Called after the server refuses a request. The account may already have a player, which was created on another
/// device or by a request whose response was lost. So this function first tries to enter the game. If the server
/// refuses that too, a message box shows `errorText` and offers to call `sendRequest` again. If the login has expired,
/// the message box says so instead.
void Scene::enterGameOrOfferRetry(const std::string& errorText, RequestMethod sendRequest) {
    const auto onMessageBoxClosed = [this, sendRequest](Buttons button) {
        if (button == kOk) (this->*sendRequest)();
    };
    const auto onEntryFailed = [this, errorText, onMessageBoxClosed](const std::string&) {
        if (global_data::AccountManager::instance().reloginRequired_) return showLoginExpiredMessageBox();
        constexpr bool kShowCancel = true;
        showRetryMessageBox(errorText, onMessageBoxClosed, kShowCancel);
    };
    enterGameServer(serverId_, {.onError = onEntryFailed});
}

}  // namespace qorv::scene::create_player
