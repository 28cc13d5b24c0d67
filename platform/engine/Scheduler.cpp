#include "engine/Scheduler.h"

#include <algorithm>
#include <atomic>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/Node.h"

namespace engine {
namespace {

struct Timer {
    Scheduler::Key key;
    std::function<void(float)> callback;
    double interval;
    bool repeats;
    double lastCallTime;  // before the first call, the time when the timer was scheduled
    double dueTime;
    /// Number of the frame in which a timer callback scheduled this timer, or 0 if none did. The timer isn't called in
    /// that frame.
    unsigned schedulingFrame;
    bool isRemoved = false;
};

/// Raised by any thread to resume a paused target. `Scheduler::advance` lowers it again.
struct AtomicWakeFlag : WakeFlag {
    std::atomic<bool> isRaised = false;
    void wake() noexcept override { isRaised = true; }
};

struct Target {
    Object* object;
    std::weak_ptr<Object* const> lifeToken;
    bool isNode;
    Weak<Node> followedNode;  // the object itself if it is a node; empty for real time
    bool usesScaledTime;
    bool paused = false;
    std::shared_ptr<AtomicWakeFlag> wakeFlag = {};
    std::vector<Timer> timers = {};
    double now = 0;                  // in seconds; doesn't advance during pauses
    unsigned lastAdvancedFrame = 0;  // last frame in which `now` advanced

    bool isTimeRunning() const {
        if (paused) return false;
        if (!usesScaledTime) return true;
        const Ref<Node> node = followedNode.lock();
        return node && node->isOnScreen();
    }
    /// Whether the object isn't a node, but follows one.
    bool isFollower() const { return usesScaledTime && !isNode; }
    /// Whether the entry can be deleted while its object still exists. It is kept even without timers if it stores a
    /// pause or a wake flag, or if its object isn't a node: it may then store the node that the object follows.
    bool isDeletable() const { return timers.empty() && isNode && !paused && !wakeFlag; }
};

constexpr double kTimeTolerance = 1e-6;  // tolerance in seconds: 60 frames of 1/60 second must count as one second

}  // namespace

struct Scheduler::State {
    std::unordered_map<const Object*, std::shared_ptr<Target>> targetByObject;
    std::vector<std::shared_ptr<Target>> targets;  // in the order in which they were added
    unsigned currentFrame = 0;
    bool isAdvancing = false;
    bool needsCleanup = false;  // whether there are timers or targets to delete

    std::shared_ptr<Target> find(const Object* object) const {
        const auto it = targetByObject.find(object);
        // The object may have been destroyed, and a new one created at the same address.
        return it != targetByObject.end() && !it->second->lifeToken.expired() ? it->second : nullptr;
    }
    Target& targetFor(Object* object) {
        if (auto existingTarget = find(object)) return *existingTarget;
        auto* const node = dynamic_cast<Node*>(object);
        const bool isNode = node != nullptr;
        auto target = std::make_shared<Target>(Target{.object = object,
                                                      .lifeToken = object->lifeToken(),
                                                      .isNode = isNode,
                                                      .followedNode = node,
                                                      .usesScaledTime = isNode});
        targetByObject[object] = target;
        targets.push_back(target);
        return *target;
    }
    /// The timer is deleted at the end of `advance`, because a loop over the timers may still be running.
    void markAsRemoved(Timer& timer) { timer.isRemoved = needsCleanup = true; }
    void callDueTimers(Target& target);
    void deleteRemovedTimers();
};

Scheduler::Scheduler() : state_(new State) {}

Scheduler& Scheduler::instance() {
    static auto* const scheduler = new Scheduler;
    return *scheduler;
}

void Scheduler::addTimer(Object* object, const Key& key, std::function<void(float)> callback, float interval,
                         bool repeats) {
    Target& target = state_->targetFor(object);
    const unsigned schedulingFrame = state_->isAdvancing ? state_->currentFrame : 0;
    for (Timer& timer : target.timers) {
        if (timer.isRemoved || timer.key != key) continue;
        // A timer that is already due can still be called in this frame. Otherwise, code that schedules it again in
        // every frame would delay it forever.
        if (timer.dueTime > target.now + kTimeTolerance) timer.schedulingFrame = schedulingFrame;
        // Only a timer that keeps repeating measures its new interval from its last call. A delay begins now.
        const bool measuresFromNow = !repeats || !timer.repeats;
        if (measuresFromNow) timer.lastCallTime = target.now;
        timer.interval = interval;
        timer.dueTime = timer.lastCallTime + interval;
        timer.repeats = repeats;
        return;
    }
    target.timers.push_back(
        {key, std::move(callback), interval, repeats, target.now, target.now + interval, schedulingFrame});
}

void Scheduler::removeTimer(Object* object, const Key& key) {
    if (const auto target = state_->find(object))
        for (Timer& timer : target->timers)
            if (!timer.isRemoved && timer.key == key) state_->markAsRemoved(timer);
}

bool Scheduler::hasTimer(const Object* object, const Key& key) const {
    const auto target = state_->find(object);
    return target && std::any_of(target->timers.begin(), target->timers.end(),
                                 [&](const Timer& timer) { return !timer.isRemoved && timer.key == key; });
}

void Scheduler::unscheduleAll(Object* object) {
    if (const auto target = state_->find(object))
        for (Timer& timer : target->timers) state_->markAsRemoved(timer);
}

void Scheduler::followNode(Object* object, Node* node) {
    Target& target = state_->targetFor(object);
    target.followedNode = node;
    target.usesScaledTime = true;
}

void Scheduler::pause(Object* object) { state_->targetFor(object).paused = true; }
void Scheduler::resume(Object* object) { state_->targetFor(object).paused = false; }

std::shared_ptr<WakeFlag> Scheduler::wakeFlag(Object* object) {
    Target& target = state_->targetFor(object);
    if (!target.wakeFlag) target.wakeFlag = std::make_shared<AtomicWakeFlag>();
    return target.wakeFlag;
}

void Scheduler::advance(double realSeconds, double scaledSeconds) {
    ++state_->currentFrame;
    state_->isAdvancing = true;
    // Advance the time of all targets before calling any timer. If a callback schedules a timer, the delay of this
    // timer then always starts at the end of the current frame, whatever its target is.
    for (const std::shared_ptr<Target>& target : state_->targets) {
        const bool wasWokenByThread = target->wakeFlag && target->wakeFlag->isRaised.exchange(false);
        if (wasWokenByThread) target->paused = false;
        if (target->lifeToken.expired()) state_->needsCleanup = true;
        if (target->timers.empty() || target->lifeToken.expired() || !target->isTimeRunning()) continue;
        target->now += target->usesScaledTime ? scaledSeconds : realSeconds;
        target->lastAdvancedFrame = state_->currentFrame;
    }
    // In each frame, ordinary timers come first, then the objects that follow a node: actions and timelines.
    for (const bool callsFollowers : {false, true}) {
        // Iterate by index, since callbacks may add targets. The timers of a new target are first called in the next
        // frame.
        const std::size_t targetCount = state_->targets.size();
        for (std::size_t i = 0; i < targetCount; ++i) {
            const std::shared_ptr<Target> target = state_->targets[i];
            const bool hasAdvanced = target->lastAdvancedFrame == state_->currentFrame;
            if (hasAdvanced && target->isFollower() == callsFollowers) state_->callDueTimers(*target);
        }
    }
    state_->isAdvancing = false;
    if (std::exchange(state_->needsCleanup, false)) state_->deleteRemovedTimers();
}

void Scheduler::State::callDueTimers(Target& target) {
    if (target.lifeToken.expired()) return;
    const Ref<Object> keepAlive(target.object);
    const std::size_t timerCount = target.timers.size();
    // A callback may pause the target or remove its node from the screen. The other timers are then called later.
    for (std::size_t i = 0; i < timerCount && target.isTimeRunning(); ++i) {
        Timer& timer = target.timers[i];
        const bool isDue = timer.dueTime <= target.now + kTimeTolerance;
        const bool isNewInThisFrame = timer.schedulingFrame == currentFrame;
        if (!isDue || isNewInThisFrame || timer.isRemoved) continue;
        const double secondsSinceLastCall = target.now - timer.lastCallTime;
        timer.lastCallTime = target.now;
        timer.dueTime += timer.interval;
        if (timer.dueTime <= target.now + kTimeTolerance)
            timer.dueTime = target.now + timer.interval;  // skips missed calls
        if (!timer.repeats) markAsRemoved(timer);
        const auto callback = timer.callback;  // a copy: the callback may add timers, which moves this one in memory
        callback(float(secondsSinceLastCall));
    }
}

void Scheduler::State::deleteRemovedTimers() {
    std::erase_if(targets, [this](const std::shared_ptr<Target>& target) {
        std::erase_if(target->timers, [](const Timer& timer) { return timer.isRemoved; });
        if (!target->lifeToken.expired() && !target->isDeletable()) return false;
        // The map may already contain the target of a new object at the same address.
        const auto it = targetByObject.find(target->object);
        if (it != targetByObject.end() && it->second == target) targetByObject.erase(it);
        return true;
    });
}

}  // namespace engine
