#include "engine/Scheduler.h"

#include <atomic>
#include <unordered_map>
#include <vector>

#include "engine/Node.h"

namespace engine {
namespace {

struct Timer {
    Scheduler::Key key;
    std::function<void(float)> call;
    double interval;
    double due;            // seconds until the next call
    double sinceCall = 0;  // what the next call is told
    bool repeats;
    bool ended = false;
    unsigned addedIn;  // frame
};

struct Wake : WakeFlag {
    std::atomic<bool> raised = false;
    void wake() noexcept override { raised = true; }
};

struct Target {
    Object* object;
    std::weak_ptr<Object* const> life;
    Weak<Node> clock;  // whose time counts
    bool scaled;       // or real time
    bool paused = false;
    std::shared_ptr<Wake> wake = {};
    std::vector<Timer> timers = {};

    bool moves() const {
        if (!scaled) return !paused;
        const Ref<Node> node = clock.lock();
        return !paused && node && node->isRunning();
    }
};

constexpr double kRounding = 1e-6;  // sixty sixtieths of a second are one second

}  // namespace

struct Scheduler::State {
    std::unordered_map<const Object*, std::shared_ptr<Target>> byObject;
    std::vector<std::shared_ptr<Target>> inOrder;  // of arrival
    unsigned frame = 0;
    bool advancing = false;

    std::shared_ptr<Target> find(const Object* object) const {
        const auto place = byObject.find(object);
        // An address can be used again after its object has died.
        return place != byObject.end() && !place->second->life.expired() ? place->second : nullptr;
    }
    Target& targetFor(Object* object) {
        if (auto known = find(object)) return *known;
        auto* const node = dynamic_cast<Node*>(object);
        auto target = std::make_shared<Target>(Target{object, object->lifeToken(), node, node != nullptr});
        byObject[object] = target;
        inOrder.push_back(target);
        return *target;
    }
};

Scheduler::Scheduler() : state_(new State) {}

Scheduler& Scheduler::instance() {
    static auto* const scheduler = new Scheduler;
    return *scheduler;
}

void Scheduler::add(Object* object, const Key& key, std::function<void(float)> call, float interval, bool repeats) {
    Target& target = state_->targetFor(object);
    for (Timer& timer : target.timers) {
        if (timer.ended || timer.key != key) continue;
        timer.interval = timer.due = interval;
        timer.repeats = repeats;
        timer.addedIn = state_->advancing ? state_->frame : 0;
        return;
    }
    target.timers.push_back(
        {key, std::move(call), interval, interval, 0, repeats, false, state_->advancing ? state_->frame : 0});
}

void Scheduler::remove(Object* object, const Key& key) {
    if (const auto target = state_->find(object))
        for (Timer& timer : target->timers)
            if (timer.key == key) timer.ended = true;
}

bool Scheduler::has(const Object* object, const Key& key) const {
    const auto target = state_->find(object);
    return target && std::any_of(target->timers.begin(), target->timers.end(),
                                 [&](const Timer& timer) { return !timer.ended && timer.key == key; });
}

void Scheduler::unscheduleAll(Object* object) {
    if (const auto target = state_->find(object))
        for (Timer& timer : target->timers) timer.ended = true;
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
    // By index: calls add targets and timers, which count from the next frame on.
    const std::size_t targets = state_->inOrder.size();
    for (std::size_t t = 0; t < targets; ++t) {
        const std::shared_ptr<Target> target = state_->inOrder[t];
        if (target->wake && target->wake->raised.exchange(false)) target->paused = false;
        if (target->timers.empty() || target->life.expired() || !target->moves()) continue;
        const Ref<Object> alive(target->object);
        const double seconds = target->scaled ? scaledSeconds : realSeconds;
        const std::size_t timers = target->timers.size();
        for (std::size_t i = 0; i < timers; ++i) {
            Timer& timer = target->timers[i];
            if (timer.ended || timer.addedIn == state_->frame) continue;
            timer.sinceCall += seconds;
            timer.due -= seconds;
            if (timer.due > kRounding) continue;
            const double told = timer.sinceCall;
            timer.sinceCall = 0;
            timer.due += timer.interval;
            if (timer.due <= kRounding) timer.due = timer.interval;  // one call a frame, however late
            if (!timer.repeats) timer.ended = true;
            const auto call = timer.call;  // the call may add timers, which moves this one
            call(float(told));
            if (!target->moves()) break;
        }
    }
    state_->advancing = false;

    std::erase_if(state_->inOrder, [this](const std::shared_ptr<Target>& target) {
        std::erase_if(target->timers, [](const Timer& timer) { return timer.ended; });
        const bool gone = target->life.expired();
        // A pause, a clock or a wake flag outlives the timers.
        if (!gone &&
            (!target->timers.empty() || target->paused || target->wake || !dynamic_cast<Node*>(target->object)))
            return false;
        const auto place = state_->byObject.find(target->object);
        if (place != state_->byObject.end() && place->second == target) state_->byObject.erase(place);
        return true;
    });
}

}  // namespace engine
