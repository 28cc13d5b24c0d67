#include "scene/create_player/CreatePlayerScene.h"

#include <algorithm>
#include <random>

#include "Entity/Game/Config/PlayerName.pb.h"
#include "Entity/Game/UserData/DefaultHeroConfig.pb.h"
#include "TalkingDataSdk.h"
#include "net/contract/Player.h"
#include "panel/ServerCall.h"
#include "utility/IoKit.h"
#include "utility/Localization.h"

namespace qorv::scene::create_player {

using utility::localizedString;

namespace {
constexpr const char* kInitialHeroes = "%s/configuration/initial_heroes.bin";
constexpr int kHeroes = 5;
void tellCreation(const char* event, std::uint32_t heroClassId) {
    TalkingDataSdk::instance().onEventForName(event, "英雄", heroClassId);
}
}  // namespace

Scene::Scene() : GameEntryScene(Ident::kCreatePlayer) {
    releaseUnused();
    TRACE_CONSTRUCTION();
}

Scene::~Scene() {
    if (mainUi_) mainUi_->removeFromParent();
}

bool Scene::init(std::uint32_t serverId) {
    if (!GameEntryScene::init()) return false;
    serverId_ = serverId;
    mainUi_ = uniqued_from_object(MainUi::load());
    if (!mainUi_) {
        LOG_INFO("MainUi::load() failed");
        return false;
    }
    mainUi_->displayModeChangedCallback = [this](int mode) { onMainUiDisplayModeChanged(mode); };
    mainUi_->heroClickedCallback = [this](std::uint32_t id) { onIconPanelClicked(id); };
    mainUi_->buttonCallback = [this](int button) { onMainUiButtonClicked(button); };
    mainUi_->nameTooLongCallback = [this] { showNotification(localizedString("NICKNAME_TOO_LONG")); };
    addChild(mainUi_.get());

    if (!makePopup(detailPanel_, &Scene::onDetailPanelClosed, "hero details")) return false;
    touchSwallower_ = uniqued_from_object(createNode<control::TouchSwallower>());
    return loadConfiguration();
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

void Scene::blockTouches() {
    if (!touchSwallower_->parent()) addChild(touchSwallower_.get());
}

void Scene::onEnter() {
    GameEntryScene::onEnter();
    blockTouches();
    mainUi_->setDisplayMode(MainUi::kChooseHero);
}

// --- What the player does

void Scene::onMainUiDisplayModeChanged(int mode) {
    touchSwallower_->removeFromParent();
    if (mode == MainUi::kInputName) invokeRandomPlayerNamesGet();
}

void Scene::onIconPanelClicked(std::uint32_t heroClassId) {
    if (detailPanel_->parent()) return;
    detailPanel_->setHeroClassId(heroClassId);
    addChild(detailPanel_.get());
}

void Scene::onDetailPanelClosed(int reason) {
    if (reason != DetailUi::kConfirm) return;
    blockTouches();
    mainUi_->setDisplayMode(MainUi::kInputName);
}

void Scene::onMainUiButtonClicked(int button) {
    if (button == MainUi::kCreate) return created_ ? enterGameServer(serverId_) : invokePlayerCreate();
    if (button != MainUi::kRandomName) return;
    if (randomNames_.empty())
        invokeRandomPlayerNamesGet();
    else
        nextRandomizePlayerName();
}

void Scene::nextRandomizePlayerName() {
    if (randomNames_.empty()) return;  // the server had none: the next press asks again
    mainUi_->setPlayerName(randomNames_.back());
    randomNames_.pop_back();
}

// --- What the server is asked

void Scene::invokeRandomPlayerNamesGet() {
    panel::callServer(this, "GET_RANDOM_PLAYER_NAMES", &Scene::handleRandomPlayerNamesGet, {});
}

void Scene::handleRandomPlayerNamesGet(const net::remote_api::contract::game::user_data::RandomPlayerNamesGet& answer) {
    static std::mt19937 random(std::random_device{}());
    for (const auto& name : answer.playerNameSequence().names()) randomNames_.push_back(name.name());
    std::shuffle(randomNames_.begin(), randomNames_.end(), random);
    nextRandomizePlayerName();
}

void Scene::invokePlayerCreate() {
    const std::uint32_t hero = detailPanel_->heroClassId();
    const auto began = [hero] { tellCreation("创建角色(begin)", hero); };
    const auto failed = [hero](const net::remote_api::Error&) {
        tellCreation("创建角色(failed)", hero);
        return false;
    };
    panel::callServer(this, "CREATING_PLAYER", &Scene::handlePlayerCreate, {.began = began, .failed = failed}, hero,
                      mainUi_->playerName());
}

void Scene::handlePlayerCreate(const net::remote_api::contract::game::user_data::PlayerCreate& answer) {
    LOG_INFO("Contract successed and result is %d", answer.success());
    const std::uint32_t hero = detailPanel_->heroClassId();
    if (answer.success()) {
        LOG_INFO("Player created!");
        tellCreation("创建角色(successed)", hero);
        created_ = true;
        return enterGameServer(serverId_);
    }
    tellCreation("创建角色(failed)", hero);
    showRetryMessageBox(
        localizedString("CREATING_PLAYER_FAILED"),
        [this](Buttons button) {
            removeMessageBox();
            if (button == kOk) invokePlayerCreate();
        },
        true);
}

}  // namespace qorv::scene::create_player
