#include "scene/opening/OpeningScene.h"

#include "scene/SceneSwitcher.h"
#include "scene/create_player/CreatePlayerScene.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene::opening {

LAYOUT_CLASS(MainUi, "enter");

namespace {
constexpr const char* kMusic = "media/music/battle.mp3";
constexpr bool kShowAnnouncementBar = false;
}  // namespace

// --- Story

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    setTimelineDelegate(this);
    playTimeline("enter");
}

void MainUi::pause() {
    if (auto* const timelinePlayer = timelinePlayerOf(this)) timelinePlayer->pause();
}

void MainUi::resume() {
    if (auto* const timelinePlayer = timelinePlayerOf(this)) timelinePlayer->resume();
}

void MainUi::onAnimationSequenceCompleted(const std::string&) {
    setTimelineDelegate(nullptr);
    constexpr float kUntilNextFrame = 0;
    scheduleOnce(&MainUi::scheduledFinish, kUntilNextFrame);
}

// --- Scene

Scene::Scene() : ViewScene(Ident::kLogo, kShowAnnouncementBar) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init(std::uint32_t serverId) {
    if (!ViewScene::init()) return false;
    serverId_ = serverId;
    mainUi_->setFinishedCallback([this](bool isSkipRequested) { gotoNextScene(isSkipRequested); });
    utility::SoundManager::instance().preloadMusic(kMusic);
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    constexpr bool kLoop = true;
    utility::SoundManager::instance().playMusic(kMusic, kLoop);
}

void Scene::createPlayer() {
    if (engine::Director::instance().isChangingScene()) return;  // the transition to the next scene has already started
    utility::SceneSwitcher::replace(createNode<create_player::Scene>(serverId_));
}

void Scene::gotoNextScene(bool isSkipRequested) {
    if (!isSkipRequested) return createPlayer();
    auto* const messageBox = showQuestionMessageBox(utility::localizedString("ASK_SKIP_OPENING"));
    if (!messageBox) return createPlayer();
    mainUi_->pause();
    messageBox->setButtons("SKIP", "CANCEL", [this](Buttons button) {
        mainUi_->resume();
        if (button == kOk) createPlayer();
    });
}

}  // namespace qorv::scene::opening
