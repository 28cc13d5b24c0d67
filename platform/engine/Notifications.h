// Named notifications between parts of the program that don't depend on each other.
#pragma once
#include <functional>
#include <string>

#include "engine/Object.h"

namespace engine {

/// Notification centre. Observers are removed automatically when their target is destroyed. An observer that is added
/// while a notification is being sent doesn't receive this notification; a removed observer is no longer called.
class Notifications {
public:
    static Notifications& instance();

    using Observer = std::function<void(Object* sender)>;
    /// Registers an observer. Replaces any existing observer with the same target and name.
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
