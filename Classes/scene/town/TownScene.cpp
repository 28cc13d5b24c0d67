#include "scene/town/TownScene.h"

#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "Routes.h"
#include "scene/loading/LoadingScene.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene::town {

using utility::localizedString;

namespace {
constexpr const char* kMusic = "media/music/town.mp3";
}

Scene::Scene() : ViewScene(Ident::kTown) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init(ViewOption option) {
    if (!ViewScene::init()) return false;
    mainUi_->uiButtonCallback = [this](int button) { onUiButtonClicked(button); };
    mainUi_->navigateButtonCallback = [this](int button) { onNavigateButtonClicked(button); };
    mainUi_->worldMapButtonCallback = [this](int button) { onWorldMapButtonClicked(button); };
    mainUi_->statusBarButtonCallback = [this](int button) { onStatusBarButtonClicked(button); };
    if (!createPopup(playerStatusPanel_, &Scene::onPlayerStatusClosed, "player status panel") ||
        !createPopup(moneyExchangePanel_, &Scene::onMoneyExchangeClosed, "money exchange panel") ||
        !newsController_.init())
        return false;
    moneyExchangePanel_->exchangedCallback = [this] { mainUi_->refresh(); };
    utility::SoundManager::instance().preloadMusic(kMusic);

    viewOption_ = option;
    const bool hasTutorial = tutorial_.prepare(option);
    if (!hasTutorial) preloadMissions();  // may prepare a tutorial from the mission queue
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    constexpr bool kLoop = true;
    utility::SoundManager::instance().playMusic(kMusic, kLoop);
    using Sync = pb::entity::game::user_data::DataSyncInputData;
    constexpr std::uint32_t kDisplayedData = Sync::PLAYERINFO | Sync::DIAMOND | Sync::MESSAGE | Sync::ONLINE_REWARD |
                                             Sync::DAILY_TASK | Sync::TODO_LIST | Sync::ORDER_INFO;
    net::BackgroundSyncClient::instance()->addDelegateForBitmask(this, kDisplayedData);

    // Reset the option, so that its popup or tutorial is shown only once: `onEnter` is called again when the player
    // returns from a scene on top of the town.
    const ViewOption currentOption = viewOption_;
    viewOption_ = ViewOption::kPlain;
    switch (currentOption) {
        case ViewOption::kPlain:
            return startMissions();
        case ViewOption::kBattleSelect:
            return showBattleSelectPanel();
        default:
            return tutorial_.begin();
    }
}

void Scene::onExit() {
    ViewScene::onExit();
    net::BackgroundSyncClient::instance()->removeDelegate(this);
}

void Scene::onDataSynchronized(const SyncData& data) {
    mainUi_->refresh();
    if (data.has_daily_task_bonus_count()) mainUi_->refreshRewardButtonForNumber(int(data.daily_task_bonus_count()));
    if (data.has_todo_items_count()) mainUi_->refreshActivityButtonForNumber(int(data.todo_items_count()));
    creditedPaymentMessages_.showNextMessage();
}

void Scene::goBack() {
    if (titleMessageBox_.isOpen()) return;
    auto* const messageBox = showQuestionMessageBox(localizedString("RETURN_TO_TITLE"));
    if (!messageBox) return;
    titleMessageBox_ = messageBox;
    messageBox->setButtons("CONFIRM", "ABORT", [](Buttons button) {
        if (button == kOk) routes::toTitle();
    });
}

}  // namespace qorv::scene::town

void qorv::routes::toTown(scene::town::ViewOption option) { scene::loading::goTo<scene::town::Scene>(option); }
