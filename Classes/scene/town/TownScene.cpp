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
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool Scene::init(ViewOption option) {
    if (!ViewScene::init()) return false;
    mainUi_->uiButtonCallback = [this](int button) { onUiButtonClicked(button); };
    mainUi_->navigateButtonCallback = [this](int button) { onNavigateButtonClicked(button); };
    mainUi_->worldMapButtonCallback = [this](int button) { onWorldMapButtonClicked(button); };
    mainUi_->statusBarButtonCallback = [this](int button) { onStatusBarButtonClicked(button); };
    if (!makePopup(playerStatusPanel_, &Scene::onPlayerStatusClosed, "player status panel") ||
        !makePopup(moneyExchangePanel_, &Scene::onMoneyExchangeClosed, "money exchange panel") || !news_.init())
        return false;
    moneyExchangePanel_->exchangedCallback = [this] { mainUi_->refresh(); };
    utility::SoundManager::instance().preloadMusic(kMusic);

    option_ = option;
    if (!tutorial_.prepare(option)) preloadMissions();
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    utility::SoundManager::instance().playMusic(kMusic, true);
    constexpr std::uint32_t kAllThatItShows = 0x1CF;
    net::BackgroundSyncClient::instance()->addDelegateForBitmask(this, kAllThatItShows);

    // Reset the option, because `onEnter` is called again when the player returns from a scene on top of the town.
    switch (std::exchange(option_, ViewOption::kPlain)) {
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

void Scene::onDataSynchronized(const Answer& data) {
    mainUi_->refresh();
    if (data.has_daily_task_bonus_count()) mainUi_->refreshRewardButtonForNumber(int(data.daily_task_bonus_count()));
    if (data.has_todo_items_count()) mainUi_->refreshActivityButtonForNumber(int(data.todo_items_count()));
    creditedOrders_.tell();
}

void Scene::goBack() {
    if (backQuestion_.isOpen()) return;
    auto* const box = showQuestionMessageBox(localizedString("RETURN_TO_TITLE"));
    if (!box) return;
    backQuestion_ = box;
    box->setAnswers("CONFIRM", "ABORT", [](Buttons button) {
        if (button == kOk) routes::toTitle();
    });
}

}  // namespace qorv::scene::town

void qorv::routes::toTown(scene::town::ViewOption option) { scene::loading::goTo<scene::town::Scene>(option); }
