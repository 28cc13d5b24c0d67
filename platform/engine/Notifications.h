// Named notices between parts that do not know each other.
#pragma once
#include <functional>
#include <string>

#include "engine/Object.h"

namespace engine {

/// An observer that dies is forgotten. Observers added or removed during a notice count from the next one.
class Notifications {
public:
    static Notifications& instance();

    using Observer = std::function<void(Object* sender)>;
    /// One observer a name and target; the later one counts.
    void add(Object* target, const std::string& name, Observer observer);
    void remove(Object* target, const std::string& name);
    void post(const std::string& name, Object* sender = nullptr);

private:
    Notifications();
    ~Notifications() = delete;
    struct State;
    State* state_;
};

}  // namespace engine
