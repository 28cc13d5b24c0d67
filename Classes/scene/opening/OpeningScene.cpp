#include "scene/opening/OpeningScene.h"

#include "scene/SceneSwitcher.h"
#include "scene/create_player/CreatePlayerScene.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene::opening {

LAYOUT_CLASS(MainUi, "enter");

namespace {
constexpr const char* kMusic = "media/music/battle.mp3";
}

// --- Story

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    setTimelineDelegate(this);
    playTimeline("enter");
}

void MainUi::pause() {
    if (auto* const player = timelinesOf(this)) player->pause();
}

void MainUi::resume() {
    if (auto* const player = timelinesOf(this)) player->resume();
}

void MainUi::onAnimationSequenceCompleted(const std::string&) {
    setTimelineDelegate(nullptr);
    scheduleOnce(&MainUi::scheduledFinish, 0);
}

// --- Scene

Scene::Scene() : ViewScene(Ident::kLogo, false) {
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool Scene::init(std::uint32_t serverId) {
    if (!ViewScene::init()) return false;
    serverId_ = serverId;
    mainUi_->setFinishedCallback([this](bool asks) { gotoNextScene(asks); });
    utility::SoundManager::instance().preloadMusic(kMusic);
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    utility::SoundManager::instance().playMusic(kMusic, true);
}

void Scene::createPlayer() {
    if (engine::Director::instance().isChangingScene()) return;  // the transition to the next scene has already started
    utility::SceneSwitcher::replace(createNode<create_player::Scene>(serverId_));
}

void Scene::gotoNextScene(bool askFirst) {
    if (!askFirst) return createPlayer();
    auto* const box = showQuestionMessageBox(utility::localizedString("ASK_SKIP_OPENING"));
    if (!box) return createPlayer();
    mainUi_->pause();
    box->setAnswers("SKIP", "CANCEL", [this](Buttons button) {
        mainUi_->resume();
        if (button == kOk) createPlayer();
    });
}

}  // namespace qorv::scene::opening
