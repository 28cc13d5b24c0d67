#include "control/AutoRepeat.h"

#include <algorithm>

#include "utility/Binding.h"

namespace qorv::control {

AutoRepeat* AutoRepeat::create(float initialInterval, float intervalStep, float minInterval) {
    auto* const timer = createNode<AutoRepeat>();
    timer->initialInterval_ = initialInterval;
    timer->intervalStep_ = intervalStep;
    timer->minInterval_ = minInterval;
    return timer;
}

void AutoRepeat::start(std::function<bool()> action) {
    stop();
    action_ = std::move(action);
    currentInterval_ = initialInterval_;
    scheduleOnce(&AutoRepeat::repeatAction, currentInterval_);
}

void AutoRepeat::stop() {
    unschedule(&AutoRepeat::repeatAction);
    action_ = nullptr;
}

void AutoRepeat::repeatAction(float) {
    const auto action = action_;  // a copy, because `action()` may call `stop()`, which clears `action_`
    const bool shouldContinue = action();
    const bool wasStopped = !action_;
    if (!shouldContinue || wasStopped) return stop();
    currentInterval_ = std::max(currentInterval_ - intervalStep_, minInterval_);
    scheduleOnce(&AutoRepeat::repeatAction, currentInterval_);
}

}  // namespace qorv::control
