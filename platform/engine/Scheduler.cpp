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
    std::function<void(float)> call;
    double interval;
    bool repeats;
    double last;  // time of the last call; before the first call, the time when the timer was scheduled
    double due;
    /// Number of the frame in which a timer callback scheduled this timer, or 0 if none did. The timer isn't called in
    /// that frame.
    unsigned frame;
    bool ended = false;
};

struct Wake : WakeFlag {
    std::atomic<bool> raised = false;
    void wake() noexcept override { raised = true; }
};

struct Target {
    Object* object;
    std::weak_ptr<Object* const> life;
    bool isNode;
    Weak<Node> clock;  // node whose time is used; empty for real time
    bool scaled;
    bool paused = false;
    std::shared_ptr<Wake> wake = {};
    std::vector<Timer> timers = {};
    double now = 0;        // in seconds; doesn't advance during pauses
    unsigned movedIn = 0;  // last frame in which `now` advanced

    bool moves() const {
        if (paused) return false;
        if (!scaled) return true;
        const Ref<Node> node = clock.lock();
        return node && node->isRunning();
    }
    bool follows() const { return scaled && !isNode; }
    /// Whether the entry can be deleted. It is kept even without timers if it stores a pause, a wake flag, or the node
    /// that an object follows.
    bool isIdle() const { return timers.empty() && isNode && !paused && !wake; }
};

constexpr double kRounding = 1e-6;  // tolerance in seconds: 60 frames of 1/60 second must count as one second

}  // namespace

struct Scheduler::State {
    std::unordered_map<const Object*, std::shared_ptr<Target>> byObject;
    std::vector<std::shared_ptr<Target>> inOrder;  // in insertion order
    unsigned frame = 0;
    bool advancing = false;
    bool hasEnded = false;  // whether there are timers or targets to delete

    std::shared_ptr<Target> find(const Object* object) const {
        const auto place = byObject.find(object);
        // The object may have been destroyed, and a new one created at the same address.
        return place != byObject.end() && !place->second->life.expired() ? place->second : nullptr;
    }
    Target& targetFor(Object* object) {
        if (auto known = find(object)) return *known;
        auto* const node = dynamic_cast<Node*>(object);
        auto target =
            std::make_shared<Target>(Target{object, object->lifeToken(), node != nullptr, node, node != nullptr});
        byObject[object] = target;
        inOrder.push_back(target);
        return *target;
    }
    void end(Timer& timer) { timer.ended = hasEnded = true; }
    void call(Target& target);
    void forgetEnded();
};

Scheduler::Scheduler() : state_(new State) {}

Scheduler& Scheduler::instance() {
    static auto* const scheduler = new Scheduler;
    return *scheduler;
}

void Scheduler::add(Object* object, const Key& key, std::function<void(float)> call, float interval, bool repeats) {
    Target& target = state_->targetFor(object);
    const unsigned thisFrame = state_->advancing ? state_->frame : 0;
    for (Timer& timer : target.timers) {
        if (timer.ended || timer.key != key) continue;
        // A timer that is already due can still be called in this frame. Otherwise, code that schedules it again in
        // every frame would delay it forever.
        if (timer.due > target.now + kRounding) timer.frame = thisFrame;
        if (!repeats || !timer.repeats) timer.last = target.now;
        timer.interval = interval;
        timer.due = timer.last + interval;
        timer.repeats = repeats;
        return;
    }
    target.timers.push_back({key, std::move(call), interval, repeats, target.now, target.now + interval, thisFrame});
}

void Scheduler::remove(Object* object, const Key& key) {
    if (const auto target = state_->find(object))
        for (Timer& timer : target->timers)
            if (timer.key == key) state_->end(timer);
}

bool Scheduler::has(const Object* object, const Key& key) const {
    const auto target = state_->find(object);
    return target && std::any_of(target->timers.begin(), target->timers.end(),
                                 [&](const Timer& timer) { return !timer.ended && timer.key == key; });
}

void Scheduler::unscheduleAll(Object* object) {
    if (const auto target = state_->find(object))
        for (Timer& timer : target->timers) state_->end(timer);
}

void Scheduler::followNode(Object* object, Node* node) {
    Target& target = state_->targetFor(object);
    target.clock = node;
    target.scaled = true;
}

void Scheduler::pause(Object* object) { state_->targetFor(object).paused = true; }
void Scheduler::resume(Object* object) { state_->targetFor(object).paused = false; }

std::shared_ptr<WakeFlag> Scheduler::wakeFlag(Object* object) {
    Target& target = state_->targetFor(object);
    if (!target.wake) target.wake = std::make_shared<Wake>();
    return target.wake;
}

void Scheduler::advance(double realSeconds, double scaledSeconds) {
    ++state_->frame;
    state_->advancing = true;
    // Advance the time of all targets before calling any timer. If a callback schedules a timer, the delay of this
    // timer then always starts at the end of the current frame, whatever its target is.
    for (const std::shared_ptr<Target>& target : state_->inOrder) {
        if (target->wake && target->wake->raised.exchange(false)) target->paused = false;
        if (target->life.expired()) state_->hasEnded = true;
        if (target->timers.empty() || target->life.expired() || !target->moves()) continue;
        target->now += target->scaled ? scaledSeconds : realSeconds;
        target->movedIn = state_->frame;
    }
    for (const bool follows : {false, true}) {
        // Iterate by index, since callbacks may add targets. The timers of a new target are first called in the next
        // frame.
        const std::size_t targets = state_->inOrder.size();
        for (std::size_t t = 0; t < targets; ++t) {
            const std::shared_ptr<Target> target = state_->inOrder[t];
            if (target->movedIn == state_->frame && target->follows() == follows) state_->call(*target);
        }
    }
    state_->advancing = false;
    if (std::exchange(state_->hasEnded, false)) state_->forgetEnded();
}

void Scheduler::State::call(Target& target) {
    if (target.life.expired()) return;
    const Ref<Object> alive(target.object);
    const std::size_t timers = target.timers.size();
    for (std::size_t i = 0; i < timers && target.moves(); ++i) {
        Timer& timer = target.timers[i];
        if (timer.ended || timer.frame == frame || timer.due > target.now + kRounding) continue;
        const double told = target.now - timer.last;
        timer.last = target.now;
        timer.due += timer.interval;
        if (timer.due <= target.now + kRounding) timer.due = target.now + timer.interval;  // skips missed calls
        if (!timer.repeats) end(timer);
        const auto call = timer.call;  // a copy: the callback may add timers, which moves this one in memory
        call(float(told));
    }
}

void Scheduler::State::forgetEnded() {
    std::erase_if(inOrder, [this](const std::shared_ptr<Target>& target) {
        std::erase_if(target->timers, [](const Timer& timer) { return timer.ended; });
        if (!target->life.expired() && !target->isIdle()) return false;
        const auto place = byObject.find(target->object);
        if (place != byObject.end() && place->second == target) byObject.erase(place);
        return true;
    });
}

}  // namespace engine
