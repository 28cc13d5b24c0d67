#include "scene/battle/BattleScene.h"

#include <iterator>

#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/EventData/Feature.pb.h"
#include "Routes.h"
#include "panel/OpenFeature.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/ReplayData.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene::battle {
namespace {
constexpr auto kMusic = "media/music/battle.mp3";
constexpr unsigned kSpeeds[] = {1, 2, 4};
}  // namespace

Scene::Scene() : ViewScene(Ident::kBattle, false) {
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool Scene::init(BattleContext context, const std::shared_ptr<user_data::ReplayData>& battle) {
    if (!battle || !battle->replay || !ViewScene::init()) return false;
    context_ = context;
    battle_ = battle;
    LOG_INFO("Rounds:%u", unsigned(battle->replay->rounds_size()));
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->setReplay(*battle->replay);
    mainUi_->enableQuitButton(battle->skippable);
    utility::SoundManager::instance().preloadMusic(kMusic);
    replayManager_.emplace(mainUi_.get(), [this] { gotoResultScene(); });
    replayManager_->playback(battle->replay, 1);
    engine::TextureCache::instance().prepare();
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    applySpeed();
    utility::SoundManager::instance().playMusic(kMusic, true);
}

void Scene::onEnterTransitionFinished() {
    ViewScene::onEnterTransitionFinished();
    schedule(&Scene::update);
}

void Scene::onExit() {
    ViewScene::onExit();
    engine::Director::instance().setTimeScale(1);
    utility::SoundManager::instance().stopMusic();
}

void Scene::update(float seconds) { replayManager_->update(seconds); }

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kAccelerate) accelerate();
    if (button == MainUi::kQuit) gotoResultScene();
}

void Scene::accelerate() {
    // Faster playback is unlocked together with the arena.
    if (!panel::isFeatureOpen(*this, pb::entity::game::event_data::ARENA)) return;
    level_ = (level_ + 1) % std::size(kSpeeds);
    mainUi_->setAccelerateButton(level_ == 0 ? utility::localizedString("ACCELERATE")
                                             : utility::formatText("ACCELERATE_%u", kSpeeds[level_]));
    applySpeed();
}

void Scene::applySpeed() {
    const auto speed = float(kSpeeds[level_]);
    replayManager_->setSpeedRatio(speed);
    engine::Director::instance().setTimeScale(speed);
}

void Scene::gotoResultScene() {
    if (!battle_) return;
    replayManager_->stop();
    const auto battle = std::exchange(battle_, nullptr);
    // A tutorial battle always continues in the normal result scene, which shows the next tutorial step.
    if (battle->type == user_data::ReplayData::kBloodBattle && context_->tutorial == TutorialBattle::kNone)
        routes::toBloodBattleResult(*context_, battle);
    else
        routes::toBattleResult(*context_, battle);
}

}  // namespace qorv::scene::battle

void qorv::routes::toBattle(scene::battle::BattleContext context,
                            const std::shared_ptr<user_data::ReplayData>& battle) {
    using scene::loading::Scene;
    // Don't show the advert again if the player replays the battle.
    const bool showsAdvert = std::exchange(context.showsAdvert, false);
    Scene* const loading = Scene::create<scene::battle::Scene>(context, battle);
    if (loading && showsAdvert) loading->showAdImage(true);
    utility::SceneSwitcher::replace(loading);
}
