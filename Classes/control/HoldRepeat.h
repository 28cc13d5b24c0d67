// Repeats an action faster and faster while a finger is held down.
#pragma once
#include <functional>

#include "engine/Node.h"

namespace qorv::control {

/// The timer of the repetition. Add it as a child to the node that is held.
class HoldRepeat : public engine::Node {
public:
    /// All times are in seconds. The first call happens after `first`. Each following interval is shorter by `step`,
    /// until it reaches `last`. A `last` of 0 means one call per frame.
    static HoldRepeat* create(float first, float step, float last = 0);

    /// Calls `once` repeatedly until it returns false or `end()` is called.
    void begin(std::function<bool()> once);
    void end();

private:
    void repeat(float);

    float first_ = 0, step_ = 0, last_ = 0, wait_ = 0;
    std::function<bool()> once_;
};

}  // namespace qorv::control
