#include "utility/GlobalScheduler.h"

#include "engine/Scheduler.h"

namespace qorv::utility {

TickConnection TickSignal::connect(std::function<void(float)> callback) {
    auto sharedCallback = std::make_shared<std::function<void(float)>>(std::move(callback));
    callbacks_.push_back(sharedCallback);
    return TickConnection(std::move(sharedCallback));
}

void TickSignal::operator()(float seconds) {
    const auto callbacksToCall = callbacks_;  // copied, because a callback may connect or disconnect other callbacks
    for (const auto& weakCallback : callbacksToCall)
        if (const auto connectedCallback = weakCallback.lock()) (*connectedCallback)(seconds);
    std::erase_if(callbacks_, [](const auto& callback) { return callback.expired(); });
}

GlobalScheduler* GlobalScheduler::instance() {
    constexpr float kIntervalSeconds = 1;
    // Never destroyed, because static objects stay connected to it until the process ends.
    static auto* const scheduler = new GlobalScheduler(kIntervalSeconds);
    return scheduler;
}

GlobalScheduler::GlobalScheduler(float interval) {
    engine::Scheduler::instance().schedule(this, &GlobalScheduler::onSchedule, interval);
}

}  // namespace qorv::utility
