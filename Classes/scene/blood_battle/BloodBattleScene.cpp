#include "scene/blood_battle/BloodBattleScene.h"

#include "Routes.h"
#include "net/contract/Activity.h"
#include "panel/ServerCall.h"
#include "panel/tutorial/Guide.h"
#include "scene/blood_battle/RankDataManager.h"
#include "scene/loading/LoadingScene.h"
#include "scene/town/ViewOption.h"
#include "utility/Localization.h"

namespace qorv::scene::blood_battle {

using namespace pb::entity::game::activity;
using net::remote_api::contract::game::activity::BloodBattleEnter;

LAYOUT_CLASS(EnterBattleButton, "normal", "highlight");
LAYOUT_CLASS(MainUi, "enter");

// --- EnterBattleButton and MainUi

void EnterBattleButton::onEnter() {
    LayoutWidget::onEnter();
    particleSystem_->setVisible(false);
}

void EnterBattleButton::onEnterTransitionFinished() {
    LayoutWidget::onEnterTransitionFinished();
    particleSystem_->setVisible(true);
    particleSystem_->reset();
}

void EnterBattleButton::setHighlight(bool isHighlighted) {
    if (isHighlighted_ != isHighlighted) playTimeline(isHighlighted ? "highlight" : "normal");
    isHighlighted_ = isHighlighted;
}

void EnterBattleButton::onTouched(engine::ButtonEvent event) {
    using engine::ButtonEvent;
    const bool isPressed = event == ButtonEvent::kDown || event == ButtonEvent::kDragIn;
    setHighlight(isPressed);
    const bool isClicked = event == ButtonEvent::kUpInside;
    if (!isClicked) return;
    utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
    safeCallFunction(clickCallback);
}

void MainUi::onLayoutLoaded() {
    initWidget(enterBattleButton_);
    enterBattleButton_->clickCallback = [this] { safeCallFunction(buttonCallback, int(kEnterBattle)); };
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    refresh();
    playTimeline("enter");
}

void MainUi::refresh() {
    const auto data = BattleDataManager::instance().data();
    if (!data) return;
    const Status& status = data->status_data();
    // `current_level()` (the floor) and `current_batch()` (the run) count from 1, but can be 0 before the first fight.
    const std::uint32_t passedLevels = std::max(status.current_level(), 1u) - 1;
    const std::uint32_t finishedRuns = std::max(status.current_batch(), 1u) - 1;
    setLabel(passedLevelLabel_.get(), passedLevels);
    setLabelForFraction(challengeTimesLabel_.get(), finishedRuns, status.total_times());
    setLabel(todayBestLevelLabel_.get(), status.max_reached_level());
    setLabel(starLabels_.get(), status.total_stars());
    setLabel(formationLabel_.get(), teamSizeOfPlayersRanking());
    rankDescriptionLabel_->setText(status.predicated_rank());
}

// --- Scene

bool Scene::init() {
    if (!LadderScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    if (!BattleDataManager::instance().valid()) invokeBloodBattleEnter();
    return true;
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kEnterBattle) enterBattle();
    if (button == MainUi::kShowRanking) routes::toBloodRanking();
    if (button != MainUi::kExit) return;
    // Clear the cached data, so that the next visit requests it again.
    BattleDataManager::instance().clear();
    RankDataManager::instance().clear();
    goBack();
}

void Scene::invokeBloodBattleEnter(std::function<void()> refreshedCallback) {
    const auto handleResponse = [this, refreshedCallback](const BloodBattleEnter& response) {
        BattleDataManager::instance().set(response.bloodBattleData());
        LOG_INFO("View type:%d", response.bloodBattleData().status_data().view_type());
        mainUi_->refresh();
        safeCallFunction(refreshedCallback);
    };
    panel::callServer<BloodBattleEnter>(this, "REFRESHING", handleResponse, {.onCancelled = [this] { goBack(); }});
}

/// Continues with the next fight. If the player has used up all of today's runs, first requests the data again, because
/// a new day may have begun.
void Scene::enterBattle() {
    const auto data = BattleDataManager::instance().data();
    const bool hasUsedAllRuns = data && data->status_data().view_type() == END;
    if (hasUsedAllRuns)
        invokeBloodBattleEnter([this] { gotoNextScene(); });
    else
        gotoNextScene();
}

void Scene::gotoNextScene() {
    const auto data = BattleDataManager::instance().data();
    if (!data) return panel::tutorial::Guide::onActionFailed();  // ends a tutorial step that waits for the next scene
    const Status& status = data->status_data();
    const bool hasUsedAllRuns = status.view_type() == END;
    if (hasUsedAllRuns) {
        panel::tutorial::Guide::onActionFailed();
        auto* const box = showConfirmMessageBox(utility::localizedString("OUT_OF_BLOODBATTLE_CHALLENGE_TIMES"));
        constexpr const char* kNoCancelButton = nullptr;
        if (box) box->setButtons("CONFIRM", kNoCancelButton, {});
        return;
    }
    const bool canChooseBoost = !status.available_additions().empty();
    if (!canChooseBoost) return routes::toBloodChallenge();
    const bool isNewRun = status.view_type() == START;
    routes::toBloodImprovement(isNewRun ? kInherit : kImprove);
}

void Scene::goBack() { routes::toTown(town::ViewOption::kBattleSelect); }

bool SceneWithTutorial::init() {
    if (!Scene::init()) return false;
    panel::tutorial::Guide::of(this).show<panel::tutorial::TutorialUi_step51>(mainUi_->enterBattleButton());
    return true;
}

}  // namespace qorv::scene::blood_battle

void qorv::routes::toBloodBattle() { scene::loading::goTo<scene::blood_battle::Scene>(); }
void qorv::routes::toBloodBattleTutorial() { scene::loading::goTo<scene::blood_battle::SceneWithTutorial>(); }
