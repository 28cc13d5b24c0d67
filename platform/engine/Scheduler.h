// Timers of nodes and other objects.
#pragma once
#include <array>
#include <cstring>
#include <functional>
#include <memory>

#include "engine/Object.h"

namespace engine {

class Node;

/// Wakes a paused timer target from any thread; it counts from the next frame on.
class WakeFlag {
public:
    virtual ~WakeFlag() = default;
    virtual void wake() noexcept = 0;
};

/// Calls methods of objects as time goes by: per frame, repeatedly, or once.
///
/// The first call comes after one interval, later ones at most once a frame, each told all the seconds since the last.
/// Interval 0 is the next frame, never this one. Scheduling the same method again changes its interval, counted from
/// its last call, also from inside that call; `scheduleOnce` counts from now. A target that dies loses its timers.
/// Nodes' timers run on scaled time and stand still while the node is off the stage; those of other objects get real
/// seconds.
class Scheduler {
public:
    static Scheduler& instance();

    template <class T, class Base>
    void schedule(T* target, void (Base::*method)(float), float interval = 0) {
        add(target, key(method), bound(target, method), interval, true);
    }
    template <class T, class Base>
    void scheduleOnce(T* target, void (Base::*method)(float), float delay) {
        add(target, key(method), bound(target, method), delay, false);
    }
    template <class Base>
    void unschedule(Object* target, void (Base::*method)(float)) {
        remove(target, key(method));
    }
    template <class Base>
    bool isScheduled(const Object* target, void (Base::*method)(float)) const {
        return has(target, key(method));
    }
    void unscheduleAll(Object* target);

    /// Gives an object that is no node the time of one: scaled, and standing still while that node is off the stage.
    /// Such objects (actions, timelines) are called after all others.
    void followNode(Object* target, Node* node);

    /// A paused target's timers stand still. Nodes need it not: theirs stop while they are off the stage.
    void pause(Object* target);
    void resume(Object* target);
    std::shared_ptr<WakeFlag> wakeFlag(Object* target);

    /// Called by the director alone.
    void advance(double realSeconds, double scaledSeconds);

    /// Identifies a method within its target.
    using Key = std::array<unsigned char, 2 * sizeof(void*)>;

private:
    Scheduler();
    ~Scheduler() = delete;  // lives as long as the process
    template <class Method>
    static Key key(Method method) {
        static_assert(sizeof method <= sizeof(Key));
        Key result{};
        std::memcpy(result.data(), &method, sizeof method);
        return result;
    }
    template <class T, class Base>
    static std::function<void(float)> bound(T* target, void (Base::*method)(float)) {
        return [target, method](float seconds) { (target->*method)(seconds); };
    }
    void add(Object* target, const Key& key, std::function<void(float)> call, float interval, bool repeats);
    void remove(Object* target, const Key& key);
    bool has(const Object* target, const Key& key) const;

    struct State;
    State* state_;
};

}  // namespace engine
