// Timers for nodes and other objects.
#pragma once
#include <array>
#include <cstring>
#include <functional>
#include <memory>

#include "engine/Object.h"

namespace engine {

class Node;

/// Lets any thread resume the timers of a paused object. The timers continue in the next frame.
class WakeFlag {
public:
    virtual ~WakeFlag() = default;
    virtual void wake() noexcept = 0;
};

/// Calls methods of objects every frame, at regular intervals, or once.
///
/// The first call is made after one interval. An interval of 0 means every frame, beginning with the next one. A method
/// is called at most once per frame, and receives the number of seconds since its last call.
///
/// Scheduling a method again replaces its interval. The new interval counts from the method's last call, but the delay
/// of `scheduleOnce` always counts from the current time.
///
/// Timers of nodes use scaled time (see `Director::setTimeScale`) and pause while the node is off screen. Timers of
/// other objects use real time. When an object is destroyed, its timers are removed.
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
    /// off screen. Used by actions and timelines, whose timers fire after all others.
    void followNode(Object* target, Node* node);

    /// Pauses all timers of a target. Not needed for nodes, whose timers pause automatically while the node is off
    /// screen.
    void pause(Object* target);
    void resume(Object* target);
    std::shared_ptr<WakeFlag> wakeFlag(Object* target);

    /// Called once per frame, only by the director.
    void advance(double realSeconds, double scaledSeconds);

    /// Bytes of a method pointer. They identify the method's timer among all timers of a target.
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
