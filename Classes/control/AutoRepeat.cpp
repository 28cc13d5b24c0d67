#include "control/AutoRepeat.h"

#include <algorithm>

#include "utility/Binding.h"

namespace qorv::control {

AutoRepeat* AutoRepeat::create(float first, float step, float last) {
    auto* const repeat = createNode<AutoRepeat>();
    repeat->first_ = first;
    repeat->step_ = step;
    repeat->last_ = last;
    return repeat;
}

void AutoRepeat::begin(std::function<bool()> once) {
    end();
    once_ = std::move(once);
    wait_ = first_;
    scheduleOnce(&AutoRepeat::repeat, wait_);
}

void AutoRepeat::end() {
    unschedule(&AutoRepeat::repeat);
    once_ = nullptr;
}

void AutoRepeat::repeat(float) {
    const auto once = once_;  // a copy, because `once()` may call `end()`, which clears `once_`
    if (!once() || !once_) return end();
    wait_ = std::max(wait_ - step_, last_);
    scheduleOnce(&AutoRepeat::repeat, wait_);
}

}  // namespace qorv::control
