// Does a thing again and again while a finger rests, faster and faster.
#pragma once
#include <functional>

#include "engine/Node.h"

namespace qorv::control {

/// A child of what is held.
class HoldRepeat : public engine::Node {
public:
    /// Seconds: the first time comes after `first`, and each further wait is shorter by `step`, down to `last`. That is
    /// every frame for 0.
    static HoldRepeat* create(float first, float step, float last = 0);

    /// `once` returns whether there may be a next time.
    void begin(std::function<bool()> once);
    void end();

private:
    void repeat(float);

    float first_ = 0, step_ = 0, last_ = 0, wait_ = 0;
    std::function<bool()> once_;
};

}  // namespace qorv::control
