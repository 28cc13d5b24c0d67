#include "control/HoldRepeat.h"

#include <algorithm>

#include "utility/Binding.h"

namespace qorv::control {

HoldRepeat* HoldRepeat::create(float first, float step, float last) {
    auto* const repeat = createNode<HoldRepeat>();
    repeat->first_ = first;
    repeat->step_ = step;
    repeat->last_ = last;
    return repeat;
}

void HoldRepeat::begin(std::function<bool()> once) {
    end();
    once_ = std::move(once);
    wait_ = first_;
    scheduleOnce(&HoldRepeat::repeat, wait_);
}

void HoldRepeat::end() {
    unschedule(&HoldRepeat::repeat);
    once_ = nullptr;
}

void HoldRepeat::repeat(float) {
    const auto once = once_;  // a copy, because the call may run `end()`, which clears `once_`
    if (!once() || !once_) return end();
    wait_ = std::max(wait_ - step_, last_);
    scheduleOnce(&HoldRepeat::repeat, wait_);
}

}  // namespace qorv::control
