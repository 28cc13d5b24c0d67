// Timers for nodes and other objects.
#pragma once
#include <array>
#include <cstring>
#include <functional>
#include <memory>

#include "engine/Object.h"

namespace engine {

class Node;

/// Flag that resumes the timers of a paused target in the next frame. Any thread can set it.
class WakeFlag {
public:
    virtual ~WakeFlag() = default;
    virtual void wake() noexcept = 0;
};

/// Calls methods of objects: in every frame, at regular intervals, or once.
///
/// The first call is made after one interval. A method is called at most once per frame. It receives the number of
/// seconds since its last call. An interval of 0 means every frame, beginning with the next one. Scheduling a method
/// again changes its interval, which is measured from the last call, or from the current call if the method reschedules
/// itself. `scheduleOnce` always measures the delay from the current time. When a target is destroyed, its timers are
/// removed. Timers of nodes use scaled time (see `Director::setTimeScale`) and pause while the node is off screen.
/// Timers of other objects use real time.
class Scheduler {
public:
    static Scheduler& instance();

    template <class T, class Base>
    void schedule(T* target, void (Base::*method)(float), float interval = 0) {
        addTimer(target, keyOf(method), bindMethod(target, method), interval, /*repeats=*/true);
    }
    template <class T, class Base>
    void scheduleOnce(T* target, void (Base::*method)(float), float delay) {
        addTimer(target, keyOf(method), bindMethod(target, method), delay, /*repeats=*/false);
    }
    template <class Base>
    void unschedule(Object* target, void (Base::*method)(float)) {
        removeTimer(target, keyOf(method));
    }
    template <class Base>
    bool isScheduled(const Object* target, void (Base::*method)(float)) const {
        return hasTimer(target, keyOf(method));
    }
    void unscheduleAll(Object* target);

    /// Makes the timers of an object that isn't a node follow a node: they use scaled time and pause while the node is
    /// off screen. Actions and timelines use this. Their timers are called after all others.
    void followNode(Object* target, Node* node);

    /// Pauses all timers of a target. Not needed for nodes, whose timers pause automatically while the node is off
    /// screen.
    void pause(Object* target);
    void resume(Object* target);
    std::shared_ptr<WakeFlag> wakeFlag(Object* target);

    /// Called once per frame, only by the director.
    void advance(double realSeconds, double scaledSeconds);

    /// Identifies a method among the timers of a target.
    using Key = std::array<unsigned char, 2 * sizeof(void*)>;

private:
    Scheduler();
    ~Scheduler() = delete;  // the only instance is never destroyed
    template <class Method>
    static Key keyOf(Method method) {
        static_assert(sizeof method <= sizeof(Key));
        Key result{};
        std::memcpy(result.data(), &method, sizeof method);
        return result;
    }
    template <class T, class Base>
    static std::function<void(float)> bindMethod(T* target, void (Base::*method)(float)) {
        return [target, method](float seconds) { (target->*method)(seconds); };
    }
    void addTimer(Object* target, const Key& key, std::function<void(float)> callback, float interval, bool repeats);
    void removeTimer(Object* target, const Key& key);
    bool hasTimer(const Object* target, const Key& key) const;

    struct State;
    State* state_;
};

}  // namespace engine
