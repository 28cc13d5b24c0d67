#include "engine/Director.h"

#include <algorithm>
#include <vector>

#include "engine/Clock.h"
#include "engine/Frame.h"
#include "engine/FrameClock.h"
#include "engine/FramePool.h"
#include "engine/SystemLog.h"

namespace engine {
namespace {
/// Maximum time, in seconds, by which animations and fades advance in one frame. It is high enough for a time scale of
/// 4 at 20 frames per second. With a lower limit, animations would lag behind code that uses the clock.
constexpr double kMaxAnimationStep = 0.2;
constexpr float kNoFade = 0;
}  // namespace

Scene* Scene::create() { return initAndAutorelease(new Scene); }

bool Scene::init() {
    setContentSize(Director::kStageSize);
    return Node::init();
}

struct Director::State {
    std::vector<Ref<Scene>> sceneStack;
    std::vector<Ref<Scene>> nextSceneStack;  // the stack after all pending scene changes

    bool isOnStack(const Ref<Scene>& scene) const {
        return std::find(sceneStack.begin(), sceneStack.end(), scene) != sceneStack.end();
    }
    bool isChangePending = false;
    float requestedFadeSeconds = 0;

    Ref<Scene> runningScene;
    Ref<Scene> fadingOutScene;  // the old scene during a fade
    float fadeSeconds = 0;
    double elapsedFadeSeconds = 0;

    float timeScale = 1;
    bool hasEnded = false;
    bool isPaused = false;
    std::int64_t pauseStartMilliseconds = 0;
    double pauseSeconds = 0;  // duration of pauses since the last step; added to the next step
};

Director::Director() : state_(new State) {}

Director& Director::instance() {
    static auto* const director = new Director;
    return *director;
}

// --- Scene stack. Requests only change `nextSceneStack`; the next `step` then performs a single scene change.

void Director::run(Scene* scene) {
    state_->hasEnded = state_->isPaused = false;  // may still be set if the game is started again in the same process
    state_->nextSceneStack.clear();
    replace(scene);
}

void Director::replace(Scene* scene, float fadeSeconds) {
    if (!scene) {
        LOG_FAILED_ASSERTION();
        return;
    }
    const Ref<Scene> keepAlive(scene);  // the stack may hold the only reference to it
    // Keep the replaced scene alive until the stack has been updated: its destructor may call the director.
    const Ref<Scene> replacedScene = state_->nextSceneStack.empty() ? Ref<Scene>() : state_->nextSceneStack.back();
    if (replacedScene) state_->nextSceneStack.pop_back();
    push(scene, fadeSeconds);
}

void Director::push(Scene* scene, float fadeSeconds) {
    if (!scene) {
        LOG_FAILED_ASSERTION();
        return;
    }
    const Ref<Scene> keepAlive(scene);          // the stack may hold the only reference to it
    std::erase(state_->nextSceneStack, scene);  // a scene can only be on the stack once
    state_->nextSceneStack.emplace_back(scene);
    requestSceneChange(fadeSeconds);
}

void Director::pop() {
    if (state_->nextSceneStack.size() <= 1) {
        LOG_FAILED_ASSERTION();
        return;
    }
    state_->nextSceneStack.pop_back();
    requestSceneChange(kNoFade);
}

void Director::popToRoot() {
    if (state_->nextSceneStack.size() <= 1) return;
    state_->nextSceneStack.resize(1);
    requestSceneChange(kNoFade);
}

void Director::end() {
    state_->nextSceneStack.clear();
    state_->hasEnded = true;
    requestSceneChange(kNoFade);
}

void Director::requestSceneChange(float fadeSeconds) {
    state_->isChangePending = true;
    state_->requestedFadeSeconds = fadeSeconds;
}

bool Director::hasEnded() const { return state_->hasEnded; }
Scene* Director::runningScene() const { return state_->runningScene.get(); }
bool Director::isInTopScene(const Node* node) const {
    const Node* root = node;
    while (root->parent()) root = root->parent();
    return !state_->nextSceneStack.empty() && state_->nextSceneStack.back().get() == root;
}
bool Director::isChangingScene() const { return state_->isChangePending || state_->fadingOutScene; }

void Director::performSceneChange() {
    finishFade();
    state_->isChangePending = false;
    const std::vector<Ref<Scene>> oldSceneStack = std::exchange(state_->sceneStack, state_->nextSceneStack);
    const Ref<Scene> newScene = state_->sceneStack.empty() ? Ref<Scene>() : state_->sceneStack.back();
    if (newScene != state_->runningScene) showScene(newScene);
    // Stop the timers and animations of removed scenes. If a scene is still fading out, `finishFade` stops them later.
    for (const Ref<Scene>& scene : oldSceneStack)
        if (scene != state_->fadingOutScene && !state_->isOnStack(scene)) scene->stopSubtree();
}

void Director::showScene(const Ref<Scene>& newScene) {
    const Ref<Scene> oldScene = std::exchange(state_->runningScene, newScene);
    const bool fades = state_->requestedFadeSeconds > 0 && oldScene && newScene;
    if (fades) {
        state_->fadingOutScene = oldScene;
        state_->fadeSeconds = state_->requestedFadeSeconds;
        state_->elapsedFadeSeconds = 0;
        newScene->enterScreen();
        return;
    }
    if (oldScene) oldScene->exitScreen();
    if (newScene) newScene->enterScreen();
    if (newScene) newScene->finishEntering();
}

void Director::finishFade() {
    const Ref<Scene> oldScene = std::exchange(state_->fadingOutScene, {});
    if (!oldScene) return;
    oldScene->exitScreen();
    if (!state_->isOnStack(oldScene)) oldScene->stopSubtree();
    if (const Ref<Scene> newScene = state_->runningScene) newScene->finishEntering();
}

// --- Frames

void Director::step(double seconds) {
    advanceFrameClock(seconds);
    // After `end`, one more frame is needed to remove the scenes.
    if (state_->isPaused || (state_->hasEnded && !state_->isChangePending)) return;
    // After a pause, timers that use real time catch up. Animations continue where they stopped.
    const double realSeconds = seconds + std::exchange(state_->pauseSeconds, 0);
    const double scaledSeconds = std::min(seconds * state_->timeScale, kMaxAnimationStep);
    Scheduler::instance().advance(realSeconds, scaledSeconds);

    if (isChangingScene()) TouchDispatcher::instance().cancelTouch();
    if (state_->fadingOutScene) {
        state_->elapsedFadeSeconds += std::min(seconds, kMaxAnimationStep);
        if (state_->elapsedFadeSeconds >= state_->fadeSeconds) finishFade();
    }
    if (state_->isChangePending) performSceneChange();

    drawScenes();
    drainFramePool();
}

void Director::drawScenes() const {
    if (!state_->fadingOutScene) return drawFrame(state_->runningScene.get(), /*curtain=*/0);
    // The old scene fades to black, then the new one fades in.
    const float progress = float(state_->elapsedFadeSeconds / state_->fadeSeconds);
    if (progress < 0.5f)
        drawFrame(state_->fadingOutScene.get(), /*curtain=*/progress * 2);
    else
        drawFrame(state_->runningScene.get(), /*curtain=*/2 - progress * 2);
}

void Director::setTimeScale(float scale) { state_->timeScale = scale; }
float Director::timeScale() const { return state_->timeScale; }

void Director::pause() {
    if (state_->isPaused) return;
    state_->isPaused = true;
    state_->pauseStartMilliseconds = monotonicMilliseconds();
    TouchDispatcher::instance().cancelTouch();
}

void Director::resume() {
    if (!state_->isPaused) return;
    state_->isPaused = false;
    state_->pauseSeconds += double(monotonicMilliseconds() - state_->pauseStartMilliseconds) / 1000;
}

}  // namespace engine
