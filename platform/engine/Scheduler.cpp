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
    /// Number of the frame in which a timer callback scheduled this timer; 0 if no callback did. The timer doesn't fire
    /// in that frame.
    unsigned schedulingFrame;
    bool isRemoved = false;
};

/// Flag that any thread can set to resume a paused target. `Scheduler::advance` clears it.
struct AtomicWakeFlag : WakeFlag {
    std::atomic<bool> isRaised = false;
    void wake() noexcept override { isRaised = true; }
};

struct Target {
    Object* object;
    std::weak_ptr<Object* const> lifeToken;
    bool isNode;
    /// The timers only run while this node is on screen. It is `object` itself if that is a node. Empty if the timers
    /// use real time.
    Weak<Node> followedNode;
    bool usesScaledTime;
    bool paused = false;
    std::shared_ptr<AtomicWakeFlag> wakeFlag = {};
    std::vector<Timer> timers = {};
    double now = 0;                  // in seconds; doesn't advance during pauses
    unsigned lastAdvancedFrame = 0;  // last frame in which `now` advanced; timers fire only if it is the current one

    bool isTimeRunning() const {
        if (paused) return false;
        if (!usesScaledTime) return true;
        const Ref<Node> node = followedNode.lock();
        return node && node->isOnScreen();
    }
    /// Whether the object is an action or a timeline player, which follows a node (see `Scheduler::followNode`).
    bool isFollower() const { return usesScaledTime && !isNode; }
    /// Whether the entry can be deleted while its object still exists, without losing state such as a pause or the
    /// followed node.
    bool isDeletable() const { return timers.empty() && isNode && !paused && !wakeFlag; }
};

constexpr double kTimeTolerance = 1e-6;  // in seconds; allows for rounding errors in the sum of frame times

}  // namespace

struct Scheduler::State {
    std::unordered_map<const Object*, std::shared_ptr<Target>> targetByObject;
    std::vector<std::shared_ptr<Target>> targets;  // in the order in which they were added
    unsigned currentFrame = 0;
    bool isAdvancing = false;
    bool needsCleanup = false;  // whether there are timers or targets to delete

    std::shared_ptr<Target> find(const Object* object) const {
        const auto it = targetByObject.find(object);
        // Ignore the entry of a destroyed object, because a new object may have been created at the same address.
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
        // If the timer is already due, let it fire in this frame. Otherwise, rescheduling it in every frame would
        // postpone it forever.
        if (timer.dueTime > target.now + kTimeTolerance) timer.schedulingFrame = schedulingFrame;
        // If the timer was periodic and stays periodic, its new interval counts from the last call. Otherwise it counts
        // from now.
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
    // Advance the clocks of all targets before calling any timer. Otherwise, if a callback scheduled a timer for a
    // target that comes later in the list, the length of this frame would already count towards the timer's delay.
    for (const std::shared_ptr<Target>& target : state_->targets) {
        const bool wasWokenByThread = target->wakeFlag && target->wakeFlag->isRaised.exchange(false);
        if (wasWokenByThread) target->paused = false;
        if (target->lifeToken.expired()) state_->needsCleanup = true;
        if (target->timers.empty() || target->lifeToken.expired() || !target->isTimeRunning()) continue;
        target->now += target->usesScaledTime ? scaledSeconds : realSeconds;
        target->lastAdvancedFrame = state_->currentFrame;
    }
    // The order within a frame is fixed: first ordinary timers, then actions and timelines, which follow a node.
    for (const bool callsFollowers : {false, true}) {
        // Iterate by index, since callbacks may add targets. The timers of a new target first fire in the next frame.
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
    // Stop if a callback pauses the target or removes its node from the screen. The remaining timers fire later.
    for (std::size_t i = 0; i < timerCount && target.isTimeRunning(); ++i) {
        Timer& timer = target.timers[i];
        const bool isDue = timer.dueTime <= target.now + kTimeTolerance;
        const bool isNewInThisFrame = timer.schedulingFrame == currentFrame;
        if (!isDue || isNewInThisFrame || timer.isRemoved) continue;
        const double secondsSinceLastCall = target.now - timer.lastCallTime;
        timer.lastCallTime = target.now;
        timer.dueTime += timer.interval;
        if (timer.dueTime <= target.now + kTimeTolerance)
            timer.dueTime = target.now + timer.interval;  // skips the calls missed in a long frame
        if (!timer.repeats) markAsRemoved(timer);
        const auto callback = timer.callback;  // a copy: the callback may add timers, which moves this one in memory
        callback(float(secondsSinceLastCall));
    }
}

void Scheduler::State::deleteRemovedTimers() {
    std::erase_if(targets, [this](const std::shared_ptr<Target>& target) {
        std::erase_if(target->timers, [](const Timer& timer) { return timer.isRemoved; });
        if (!target->lifeToken.expired() && !target->isDeletable()) return false;
        // Don't erase the entry of a new object that was created at the same address.
        const auto it = targetByObject.find(target->object);
        if (it != targetByObject.end() && it->second == target) targetByObject.erase(it);
        return true;
    });
}

}  // namespace engine
