#include "control/AutoRepeat.h"

#include <algorithm>

#include "utility/Binding.h"

namespace qorv::control {

AutoRepeat* AutoRepeat::create(float first, float step, float last) {
    auto* const repeat = createNode<AutoRepeat>();
    repeat->initialInterval_ = first;
    repeat->step_ = step;
    repeat->minInterval_ = last;
    return repeat;
}

void AutoRepeat::begin(std::function<bool()> action) {
    end();
    action_ = std::move(action);
    interval_ = initialInterval_;
    scheduleOnce(&AutoRepeat::repeat, interval_);
}

void AutoRepeat::end() {
    unschedule(&AutoRepeat::repeat);
    action_ = nullptr;
}

void AutoRepeat::repeat(float) {
    const auto action = action_;  // a copy, because `action()` may call `end()`, which clears `action_`
    if (!action() || !action_) return end();
    interval_ = std::max(interval_ - step_, minInterval_);
    scheduleOnce(&AutoRepeat::repeat, interval_);
}

}  // namespace qorv::control
