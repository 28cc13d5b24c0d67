#include "scene/opening/OpeningScene.h"

#include "scene/create_player/CreatePlayerScene.h"
#include "scene/loading/LoadingScene.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene::opening {

namespace {
constexpr const char* kMusic = "media/music/battle.mp3";
}

// --- The story

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    hearTimelines(this);
    run("enter");
}

void MainUi::pause() {
    if (auto* const player = timelinesOf(this)) player->pause();
}

void MainUi::resume() {
    if (auto* const player = timelinesOf(this)) player->resume();
}

void MainUi::onAnimationSequenceCompleted(const std::string&) {
    hearTimelines(nullptr);
    scheduleOnce(&MainUi::scheduledFinish, 0);
}

// --- The scene

Scene::Scene() : MessageBoxScene(Ident::kLogo, false) {
    releaseUnused();
    TRACE_CONSTRUCTION();
}

Scene::~Scene() {
    if (mainUi_) mainUi_->removeFromParent();
}

bool Scene::init(std::uint32_t serverId) {
    if (!GameScene::init()) return false;
    serverId_ = serverId;
    mainUi_ = uniqued_from_object(MainUi::load());
    if (!mainUi_) {
        LOG_INFO("MainUi::load() failed");
        return false;
    }
    mainUi_->setFinishedCallback([this](bool asks) { gotoNextScene(asks); });
    addChild(mainUi_.get());
    utility::SoundManager::instance().preloadMusic(kMusic);
    return true;
}

void Scene::onEnter() {
    GameScene::onEnter();
    utility::SoundManager::instance().playMusic(kMusic, true);
}

void Scene::createPlayer() {
    if (engine::Director::instance().isChangingScene()) return;  // it was asked for already
    loading::replaceOrReturnToTitle(createNode<create_player::Scene>(serverId_), *this);
}

void Scene::gotoNextScene(bool askFirst) {
    if (!askFirst) return createPlayer();
    auto* const box = showQuestionMessageBox(utility::localizedString("ASK_SKIP_OPENING"));
    if (!box) return createPlayer();
    mainUi_->pause();
    box->setAnswers("SKIP", "CANCEL", [this](Buttons button) {
        removeMessageBox();
        mainUi_->resume();
        if (button == kOk) createPlayer();
    });
}

}  // namespace qorv::scene::opening
