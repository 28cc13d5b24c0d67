#pragma once
#include <functional>

#include "engine/Node.h"

namespace qorv::control {

/// Timer that repeats an action faster and faster, for example while the player holds down a list row. It only runs
/// while it is on screen, so add it as a child to a visible node.
class AutoRepeat : public engine::Node {
public:
    /// Creates a stopped timer. The action is first called `initialInterval` after `start()`. Each subsequent interval
    /// is `intervalStep` shorter, down to `minInterval`. All times are in seconds. If `minInterval` is 0, the action
    /// eventually repeats every frame.
    static AutoRepeat* create(float initialInterval, float intervalStep, float minInterval = 0);

    /// Starts the timer. It calls `action` repeatedly until `action` returns false or `stop()` is called.
    void start(std::function<bool()> action);
    void stop();

private:
    void repeatAction(float);

    float initialInterval_ = 0, intervalStep_ = 0, minInterval_ = 0, currentInterval_ = 0;
    std::function<bool()> action_;
};

}  // namespace qorv::control
