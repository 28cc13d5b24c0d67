#pragma once
#include <functional>

#include "engine/Node.h"

namespace qorv::control {

/// Timer that repeats an action faster and faster, for example while the player holds down a list row. It only runs
/// while it is on screen, so add it as a child to a visible node.
class AutoRepeat : public engine::Node {
public:
    /// All times are in seconds. The first repetition happens after `first`. Each following interval is shorter by
    /// `step`, until it reaches `last`. If `last` is 0, the action eventually repeats every frame.
    static AutoRepeat* create(float first, float step, float last = 0);

    /// Starts the timer. It calls `action` repeatedly until `action` returns false or `end()` is called.
    void begin(std::function<bool()> action);
    void end();

private:
    void repeat(float);

    float initialInterval_ = 0, step_ = 0, minInterval_ = 0, interval_ = 0;
    std::function<bool()> action_;
};

}  // namespace qorv::control
