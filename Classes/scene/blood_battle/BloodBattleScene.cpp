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

void EnterBattleButton::setHighlight(bool highlighted) {
    if (isHighlighted_ != highlighted) playTimeline(highlighted ? "highlight" : "normal");
    isHighlighted_ = highlighted;
}

void EnterBattleButton::onTouched(engine::ButtonEvent event) {
    using engine::ButtonEvent;
    setHighlight(event == ButtonEvent::kDown || event == ButtonEvent::kDragIn);
    if (event != ButtonEvent::kUpInside) return;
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
    const auto before = [](std::uint32_t number) { return std::max(number, 1u) - 1; };
    setLabel(passedLevelLabel_.get(), before(status.current_level()));
    setLabelForFraction(challengeTimesLabel_.get(), before(status.current_batch()), status.total_times());
    setLabel(todayBestLevelLabel_.get(), status.max_reached_level());
    setLabel(starLabels_.get(), status.total_stars());
    setLabel(formationLabel_.get(), rankedTeamSize());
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
    BattleDataManager::instance().clear();
    RankDataManager::instance().clear();
    goBack();
}

void Scene::invokeBloodBattleEnter(std::function<void()> told) {
    const auto show = [this, told](const BloodBattleEnter& answer) {
        BattleDataManager::instance().set(answer.bloodBattleData());
        LOG_INFO("View type:%d", answer.bloodBattleData().status_data().view_type());
        mainUi_->refresh();
        safeCallFunction(told);
    };
    panel::callServer<BloodBattleEnter>(this, "REFRESHING", show, {.cancelled = [this] { goBack(); }});
}

/// Continues with the next fight. If the player has used up all of today's runs, first requests the data again, because
/// a new day may have begun.
void Scene::enterBattle() {
    const auto data = BattleDataManager::instance().data();
    const bool isOver = data && data->status_data().view_type() == END;
    if (!isOver) return gotoNextScene();
    invokeBloodBattleEnter([this] { gotoNextScene(); });
}

void Scene::gotoNextScene() {
    const auto data = BattleDataManager::instance().data();
    if (!data) return panel::tutorial::Guide::refuse();
    const Status& status = data->status_data();
    if (status.view_type() == END) {
        panel::tutorial::Guide::refuse();
        auto* const box = showConfirmMessageBox(utility::localizedString("OUT_OF_BLOODBATTLE_CHALLENGE_TIMES"));
        if (box) box->setAnswers("CONFIRM", nullptr, {});
        return;
    }
    if (status.available_additions().empty()) return routes::toBloodChallenge();
    routes::toBloodImprovement(status.view_type() == START ? kInherit : kImprove);
}

void Scene::goBack() { routes::toTown(town::ViewOption::kBattleSelect); }

bool SceneWithTutorial::init() {
    if (!Scene::init()) return false;
    panel::tutorial::Guide::of(this).show<panel::tutorial::TutorialUi_step51>(mainUi_->enterBattleButton());
    return true;
}

}  // namespace qorv::scene::blood_battle

void qorv::routes::toBloodBattle() { scene::loading::goTo<scene::blood_battle::Scene>(); }
void qorv::routes::toBloodBattleGuided() { scene::loading::goTo<scene::blood_battle::SceneWithTutorial>(); }
