// Timer that ticks once per second, independently of scenes. Used for countdowns.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/Object.h"

namespace qorv::utility {

/// Connection of a callback to a `TickSignal`. When this object is destroyed or overwritten, the callback is
/// disconnected.
class TickConnection {
public:
    TickConnection() = default;
    bool isConnected() const { return callback_ != nullptr; }

private:
    friend class TickSignal;
    explicit TickConnection(std::shared_ptr<std::function<void(float)>> callback) : callback_(std::move(callback)) {}
    std::shared_ptr<std::function<void(float)>> callback_;  // null if nothing is connected
};

/// Signal that calls its callbacks in the order in which they were connected. May only be used on the main thread.
class TickSignal {
public:
    [[nodiscard]] TickConnection connect(std::function<void(float seconds)> callback);
    void operator()(float seconds);

private:
    std::vector<std::weak_ptr<std::function<void(float)>>> callbacks_;  // owned by their connections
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
