#include "engine/Director.h"

#include <algorithm>
#include <vector>

#include "engine/Clock.h"
#include "engine/Frame.h"
#include "engine/FramePool.h"
#include "engine/StepClock.h"
#include "engine/SystemLog.h"

namespace engine {
namespace {
/// Maximum time, in seconds, by which animations and fades advance in one frame. It allows for a time scale of 4 at 20
/// frames per second. With a lower limit, animations would fall behind code that uses the clock.
constexpr double kLongestStep = 0.2;
}  // namespace

Scene* Scene::create() { return initialized(new Scene); }

bool Scene::init() {
    setContentSize(Director::kStage);
    return Node::init();
}

struct Director::State {
    std::vector<Ref<Scene>> stack;
    std::vector<Ref<Scene>> wanted;  // the stack after all pending scene changes
    bool changeDue = false;
    float fadeWanted = 0;

    Ref<Scene> running;
    Ref<Scene> leaving;  // the old scene during a fade
    float fadeSeconds = 0;
    double fadeElapsed = 0;

    float timeScale = 1;
    bool ended = false;
    bool paused = false;
    std::int64_t pausedAt = 0;
    double secondsAway = 0;  // length of the last pause, which is added to the next step
};

Director::Director() : state_(new State) {}

Director& Director::instance() {
    static auto* const director = new Director;
    return *director;
}

// --- Scene stack. Requests only change `wanted`; the next `step` then performs a single scene change.

void Director::run(Scene* scene) {
    state_->ended = state_->paused = false;
    state_->wanted.clear();
    replace(scene);
}

void Director::replace(Scene* scene, float fadeSeconds) {
    if (!scene) {
        ASSERTION_LINE();
        return;
    }
    const Ref<Scene> alive(scene);  // the stack may hold the only reference to it
    const Ref<Scene> top = state_->wanted.empty() ? Ref<Scene>() : state_->wanted.back();
    std::erase(state_->wanted, top);
    push(scene, fadeSeconds);
}

void Director::push(Scene* scene, float fadeSeconds) {
    if (!scene) {
        ASSERTION_LINE();
        return;
    }
    const Ref<Scene> alive(scene);
    std::erase(state_->wanted, scene);  // a scene can only be on the stack once
    state_->wanted.emplace_back(scene);
    requestChange(fadeSeconds);
}

void Director::pop() {
    if (state_->wanted.size() <= 1) {
        ASSERTION_LINE();
        return;
    }
    state_->wanted.pop_back();
    requestChange(0);
}

void Director::popToRoot() {
    if (state_->wanted.size() <= 1) return;
    state_->wanted.resize(1);
    requestChange(0);
}

void Director::end() {
    state_->wanted.clear();
    state_->ended = true;
    requestChange(0);
}

void Director::requestChange(float fadeSeconds) {
    state_->changeDue = true;
    state_->fadeWanted = fadeSeconds;
}

bool Director::hasEnded() const { return state_->ended; }
Scene* Director::runningScene() const { return state_->running.get(); }
bool Director::isOnTop(const Node* node) const {
    while (node->parent()) node = node->parent();
    return !state_->wanted.empty() && state_->wanted.back().get() == node;
}
bool Director::isChangingScene() const { return state_->changeDue || state_->leaving; }

void Director::changeScene() {
    finishFade();
    state_->changeDue = false;
    const std::vector<Ref<Scene>> before = std::exchange(state_->stack, state_->wanted);
    const Ref<Scene> incoming = state_->stack.empty() ? Ref<Scene>() : state_->stack.back();
    const Ref<Scene> outgoing = state_->running;
    if (incoming != outgoing) {
        state_->running = incoming;
        if (state_->fadeWanted > 0 && outgoing && incoming) {
            state_->leaving = outgoing;
            state_->fadeSeconds = state_->fadeWanted;
            state_->fadeElapsed = 0;
            incoming->enter();
        } else {
            if (outgoing) outgoing->leave();
            if (incoming) incoming->enter();
            if (incoming) incoming->finishEntering();
        }
    }
    for (const Ref<Scene>& scene : before)
        if (scene != state_->leaving &&
            std::find(state_->stack.begin(), state_->stack.end(), scene) == state_->stack.end())
            scene->cleanup();
}

void Director::finishFade() {
    const Ref<Scene> outgoing = std::exchange(state_->leaving, {});
    if (!outgoing) return;
    outgoing->leave();
    if (std::find(state_->stack.begin(), state_->stack.end(), outgoing) == state_->stack.end()) outgoing->cleanup();
    if (const Ref<Scene> incoming = state_->running) incoming->finishEntering();
}

// --- Frames

void Director::step(double seconds) {
    advanceStepClock(seconds);
    if (state_->paused || (state_->ended && !state_->changeDue)) return;
    const double away = std::exchange(state_->secondsAway, 0);
    Scheduler::instance().advance(seconds + away, std::min(seconds * state_->timeScale, kLongestStep));

    if (isChangingScene()) TouchDispatcher::instance().cancelled();
    if (state_->leaving) {
        state_->fadeElapsed += std::min(seconds, kLongestStep);
        if (state_->fadeElapsed >= state_->fadeSeconds) finishFade();
    }
    if (state_->changeDue) changeScene();

    draw();
    drainFramePool();
}

void Director::draw() const {
    if (!state_->leaving) return drawFrame(state_->running.get(), 0);
    // The old scene fades to black, then the new one fades in.
    const float progress = float(state_->fadeElapsed / state_->fadeSeconds);
    if (progress < 0.5f)
        drawFrame(state_->leaving.get(), progress * 2);
    else
        drawFrame(state_->running.get(), 2 - progress * 2);
}

void Director::setTimeScale(float scale) { state_->timeScale = scale; }
float Director::timeScale() const { return state_->timeScale; }

void Director::pause() {
    if (std::exchange(state_->paused, true)) return;
    state_->pausedAt = monotonicMilliseconds();
    TouchDispatcher::instance().cancelled();
}

void Director::resume() {
    if (!std::exchange(state_->paused, false)) return;
    state_->secondsAway += double(monotonicMilliseconds() - state_->pausedAt) / 1000;
}

}  // namespace engine
