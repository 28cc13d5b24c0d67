// One tick a second for whatever counts down, across all scenes.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/Object.h"

namespace qorv::utility {

/// Ends with its owner: dropped or overwritten, it is told no more.
class TickConnection {
public:
    TickConnection() = default;
    bool connected() const { return slot_ != nullptr; }

private:
    friend class TickSignal;
    explicit TickConnection(std::shared_ptr<std::function<void(float)>> slot) : slot_(std::move(slot)) {}
    std::shared_ptr<std::function<void(float)>> slot_;
};

/// Calls its slots in the order in which they came. Main thread only.
class TickSignal {
public:
    [[nodiscard]] TickConnection connect(std::function<void(float seconds)> slot);
    void operator()(float seconds);

private:
    std::vector<std::weak_ptr<std::function<void(float)>>> slots_;
};

class GlobalScheduler : public engine::Object {
public:
    static GlobalScheduler* instance();
    explicit GlobalScheduler(float interval);

    TickSignal tickSignal;

private:
    void onSchedule(float seconds) { tickSignal(seconds); }
};

}  // namespace qorv::utility
