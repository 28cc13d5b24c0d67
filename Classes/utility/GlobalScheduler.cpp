#include "utility/GlobalScheduler.h"

#include "engine/Scheduler.h"

namespace qorv::utility {

TickConnection TickSignal::connect(std::function<void(float)> slot) {
    auto held = std::make_shared<std::function<void(float)>>(std::move(slot));
    slots_.push_back(held);
    return TickConnection(std::move(held));
}

void TickSignal::operator()(float seconds) {
    const auto told = slots_;  // copied, because a callback may connect or disconnect other callbacks
    for (const auto& slot : told)
        if (const auto held = slot.lock()) (*held)(seconds);
    std::erase_if(slots_, [](const auto& slot) { return slot.expired(); });
}

GlobalScheduler* GlobalScheduler::instance() {
    // Never destroyed, because static objects stay connected to it until the process ends.
    static auto* const scheduler = new GlobalScheduler(1.0f);
    return scheduler;
}

GlobalScheduler::GlobalScheduler(float interval) {
    engine::Scheduler::instance().schedule(this, &GlobalScheduler::onSchedule, interval);
}

}  // namespace qorv::utility
