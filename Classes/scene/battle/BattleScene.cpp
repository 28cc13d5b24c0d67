/*
 * Runs the replay of a finished battle and then moves on to a result scene. `init` fills the user
 * interface from the replay and hands both to the replay manager, which `update` advances on each
 * tick once the transition into the scene is over. The accelerate button cycles through the
 * playback speeds, and both the quit button and the replay manager's callback lead to
 * `gotoResultScene`. `battle_` doubles as the marker for whether the scene has already been left.
 */
#include "scene/battle/BattleScene.h"

#include <iterator>

#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/EventData/Feature.pb.h"
#include "Routes.h"
#include "panel/FeatureCheck.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/ReplayData.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::scene::battle {
namespace {
constexpr auto kMusic = "media/music/battle.mp3";
constexpr unsigned kSpeedRatios[] = {1, 2, 4};
constexpr bool kShowAnnouncementBar = false;
}  // namespace

Scene::Scene() : ViewScene(Ident::kBattle, kShowAnnouncementBar) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init(BattleContext context, const std::shared_ptr<user_data::ReplayData>& battle) {
    // The order of the checks matters: `battle` must be known to be non-null before its replay is
    // read. Later code dereferences both without checking again.
    if (!battle || !battle->replay || !ViewScene::init()) return false;
    context_ = context;
    battle_ = battle;
    LOG_INFO("Rounds:%u", unsigned(battle->replay->rounds_size()));
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->setReplay(*battle->replay);
    mainUi_->enableQuitButton(battle->skippable);
    utility::SoundManager::instance().preloadMusic(kMusic);
    // Created after `setReplay`, so the teams are already displayed when the manager receives the
    // user interface. Its callback goes through `gotoResultScene`, like the quit button.
    replayManager_.emplace(mainUi_.get(), [this] { gotoResultScene(); });
    replayManager_->playback(battle->replay, float(kSpeedRatios[speedIndex_]));
    engine::TextureCache::instance().uploadUsedTextures();  // so that the first frame isn't delayed
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    // The time scale belongs to the director, which is shared by all scenes, so it is set on
    // entering and reset to 1 in `onExit`. Otherwise later scenes would keep running at the
    // battle's speed.
    applyPlaybackSpeed();
    constexpr bool kLoops = true;
    utility::SoundManager::instance().playMusic(kMusic, kLoops);
}

void Scene::onEnterTransitionFinished() {
    ViewScene::onEnterTransitionFinished();
    // Updates start only now, so the replay doesn't advance while the transition still covers the
    // scene.
    schedule(&Scene::update);
}

void Scene::onExit() {
    ViewScene::onExit();
    engine::Director::instance().setTimeScale(1);
    utility::SoundManager::instance().stopMusic();
}

void Scene::update(float seconds) { replayManager_->update(seconds); }

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kAccelerate) switchToNextSpeed();
    if (button == MainUi::kQuit) gotoResultScene();
}

void Scene::switchToNextSpeed() {
    // Faster playback is unlocked together with the arena.
    if (!panel::checkFeatureUnlocked(*this, pb::entity::game::event_data::ARENA)) return;
    // Goes through the ratios 1, 2, 4 and back to 1: from index 2, (2 + 1) % 3 gives 0.
    speedIndex_ = (speedIndex_ + 1) % std::size(kSpeedRatios);
    const bool isNormalSpeed = speedIndex_ == 0;
    // The faster speeds have their own texts, with the keys "ACCELERATE_2" and "ACCELERATE_4".
    mainUi_->setAccelerateButton(isNormalSpeed ? utility::localizedString("ACCELERATE")
                                               : utility::formatText("ACCELERATE_%u", kSpeedRatios[speedIndex_]));
    applyPlaybackSpeed();
}

void Scene::applyPlaybackSpeed() {
    // Set both speeds: the time scale only affects animations, while the replay measures its pauses in real time.
    const auto speed = float(kSpeedRatios[speedIndex_]);
    replayManager_->setSpeedRatio(speed);
    engine::Director::instance().setTimeScale(speed);
}

void Scene::gotoResultScene() {
    // The player may quit just as the replay ends, so this method can be called twice. The second
    // call finds `battle_` empty and must not open another scene.
    const bool hasLeftScene = !battle_;
    if (hasLeftScene) return;
    replayManager_->stop();
    // Clears the member, which marks the scene as left, while the local pointer keeps the battle
    // alive for the route call below.
    const auto battle = std::exchange(battle_, nullptr);
    const bool isBloodBattle = battle->type == user_data::ReplayData::kBloodBattle;
    const bool isTutorialBattle = context_->tutorial != TutorialBattle::kNone;
    // A tutorial battle always continues in the normal result scene, which shows the next tutorial step.
    if (isBloodBattle && !isTutorialBattle)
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
    // `Scene` is the loading scene here; the template argument is the battle scene. The context
    // passed on already has `showsAdvert` cleared, so only the local copy of the flag decides
    // about the picture below.
    Scene* const loadingScene = Scene::create<scene::battle::Scene>(context, battle);
    if (loadingScene && showsAdvert) loadingScene->showAdImage(true);
    utility::SceneSwitcher::replace(loadingScene);
}
