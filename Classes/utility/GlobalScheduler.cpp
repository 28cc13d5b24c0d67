#include "utility/GlobalScheduler.h"

#include "engine/Scheduler.h"

namespace qorv::utility {

TickConnection TickSignal::connect(std::function<void(float)> slot) {
    auto held = std::make_shared<std::function<void(float)>>(std::move(slot));
    slots_.push_back(held);
    return TickConnection(std::move(held));
}

void TickSignal::operator()(float seconds) {
    const auto told = slots_;  // slots come and go while they are told
    for (const auto& slot : told)
        if (const auto held = slot.lock()) (*held)(seconds);
    std::erase_if(slots_, [](const auto& slot) { return slot.expired(); });
}

GlobalScheduler* GlobalScheduler::instance() {
    static auto* const scheduler = new GlobalScheduler(1.0f);  // owners of connections live until the process ends
    return scheduler;
}

GlobalScheduler::GlobalScheduler(float interval) {
    engine::Scheduler::instance().schedule(this, &GlobalScheduler::onSchedule, interval);
}

}  // namespace qorv::utility
