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
constexpr const char* kInitialHeroes = "%s/configuration/initial_heroes.bin";
constexpr int kHeroes = 5;
void logCreationEvent(const char* event, std::uint32_t heroClassId) {
    TalkingDataSdk::instance().onEventForName(event, "英雄", heroClassId);
}
}  // namespace

Scene::Scene() : ViewScene(Ident::kCreatePlayer) {
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool Scene::init(std::uint32_t serverId) {
    if (!ViewScene::init()) return false;
    serverId_ = serverId;
    mainUi_->displayModeChangedCallback = [this](int mode) { onMainUiDisplayModeChanged(mode); };
    mainUi_->heroClickedCallback = [this](std::uint32_t id) { onIconPanelClicked(id); };
    mainUi_->buttonCallback = [this](int button) { onMainUiButtonClicked(button); };
    mainUi_->nameTooLongCallback = [this] { showNotification(localizedString("NICKNAME_TOO_LONG")); };
    return makePopup(detailPanel_, &Scene::onDetailPanelClosed, "hero details") && loadConfiguration();
}

bool Scene::loadConfiguration() {
    pb::entity::game::user_data::DefaultHeroConfig config;
    if (!utility::IoKit::loadProtobuf(utility::IoKit::makeLocalizedFileName(kInitialHeroes), config)) {
        LOG_INFO("无法加载配置文件:%s", kInitialHeroes);
        return false;
    }
    if (config.default_heroes_size() != kHeroes) {
        LOG_INFO("空配置文件:%s", kInitialHeroes);
        return false;
    }
    for (int index = 0; index < kHeroes; ++index) {
        mainUi_->heroPanel(index)->setHeroClassId(config.default_heroes(index));
        LOG_INFO("初始英雄:(%u)", config.default_heroes(index));
    }
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    blockTouches(true);
    mainUi_->setDisplayMode(MainUi::kChooseHero);
}

// --- Player input

void Scene::onMainUiDisplayModeChanged(int mode) {
    blockTouches(false);
    if (mode == MainUi::kInputName) invokeRandomPlayerNamesGet();
}

void Scene::onIconPanelClicked(std::uint32_t heroClassId) {
    if (detailPanel_->parent()) return;
    detailPanel_->setHeroClassId(heroClassId);
    addChild(detailPanel_.get());
}

void Scene::onDetailPanelClosed(int reason) {
    if (reason != DetailUi::kConfirm) return;
    blockTouches(true);
    mainUi_->setDisplayMode(MainUi::kInputName);
}

void Scene::onMainUiButtonClicked(int button) {
    // A tap outside the text box ends the input. If the name is too long, this tap also shortens the name and opens a
    // message box. It must not press a button as well, because the player hasn't seen the shortened name yet.
    if (getMessageBoxFromContainer()) return;
    if (button == MainUi::kCreate) return created_ ? enterGameServer(serverId_) : invokePlayerCreate();
    if (button != MainUi::kRandomName) return;
    if (randomNames_.empty())
        invokeRandomPlayerNamesGet();
    else
        nextRandomizePlayerName();
}

void Scene::nextRandomizePlayerName() {
    if (randomNames_.empty()) return;  // the server sent no names; the next tap requests them again
    mainUi_->setPlayerName(randomNames_.back());
    randomNames_.pop_back();
}

// --- Server calls

void Scene::invokeRandomPlayerNamesGet() {
    const auto failed = [this](const Error& error) {
        return onRefused(error, error.title(), &Scene::invokeRandomPlayerNamesGet);
    };
    panel::callServer(this, "GET_RANDOM_PLAYER_NAMES", &Scene::handleRandomPlayerNamesGet, {.failed = failed});
}

void Scene::handleRandomPlayerNamesGet(const net::remote_api::contract::game::user_data::RandomPlayerNamesGet& answer) {
    static std::mt19937 random(std::random_device{}());
    for (const auto& name : answer.playerNameSequence().names()) randomNames_.push_back(name.name());
    std::shuffle(randomNames_.begin(), randomNames_.end(), random);
    nextRandomizePlayerName();
}

void Scene::invokePlayerCreate() {
    const std::uint32_t hero = detailPanel_->heroClassId();
    const auto began = [hero] { logCreationEvent("创建角色(begin)", hero); };
    const auto failed = [this, hero](const Error& error) {
        logCreationEvent("创建角色(failed)", hero);
        return onRefused(error, localizedString("CREATING_PLAYER_FAILED"), &Scene::invokePlayerCreate);
    };
    panel::callServer(this, "CREATING_PLAYER", &Scene::handlePlayerCreate, {.began = began, .failed = failed}, hero,
                      mainUi_->playerName());
}

void Scene::handlePlayerCreate(const net::remote_api::contract::game::user_data::PlayerCreate& answer) {
    LOG_INFO("Contract successed and result is %d", answer.success());
    const std::uint32_t hero = detailPanel_->heroClassId();
    if (answer.success()) {
        LOG_INFO("Player created!");
        logCreationEvent("创建角色(successed)", hero);
        created_ = true;
        return enterGameServer(serverId_);
    }
    logCreationEvent("创建角色(failed)", hero);
    lookForPlayer(localizedString("CREATING_PLAYER_FAILED"), &Scene::invokePlayerCreate);
}

/// Handles an error if it means that the server refused the request. Returns false for all other errors, such as a
/// missing response. `text` is shown if the server's response contains no message.
bool Scene::onRefused(const Error& error, const std::string& text, Call call) {
    if (error.kind() != Error::kContactError) return false;
    lookForPlayer(error.message().empty() ? text : error.message(), call);
    return true;
}

/// Called after the server refuses a request. The account may already have a player, which was created on another
/// device or by a request whose response was lost. So this function first tries to enter the game. If the server
/// refuses that too, a message box shows `refusal` and offers to retry `call`. If the login has expired, the message
/// box says so instead.
void Scene::lookForPlayer(const std::string& refusal, Call call) {
    const auto decide = [this, call](Buttons button) {
        if (button == kOk) (this->*call)();
    };
    const auto refused = [this, refusal, decide](const std::string&) {
        if (global_data::AccountManager::instance().reloginRequired_) return showLoginExpiredMessageBox();
        showRetryMessageBox(refusal, decide, true);
    };
    enterGameServer(serverId_, {.refused = refused});
}

}  // namespace qorv::scene::create_player
