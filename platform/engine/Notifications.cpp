#include "engine/Notifications.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

namespace engine {
namespace {

struct Registration {
    Weak<Object> target;
    const Object* address;  // identifies the target even after it has been destroyed
    // The pointer also identifies the registration: `post` compares it to find out whether the observer has been
    // removed.
    std::shared_ptr<Notifications::Observer> observer;
};

}  // namespace

struct Notifications::State {
    std::map<std::string, std::vector<Registration>> observers;
};

Notifications::Notifications() : state_(new State) {}

Notifications& Notifications::instance() {
    static auto* const notifications = new Notifications;
    return *notifications;
}

void Notifications::add(Object* target, const std::string& name, Observer observer) {
    remove(target, name);
    state_->observers[name].push_back({target, target, std::make_shared<Observer>(std::move(observer))});
}

void Notifications::remove(Object* target, const std::string& name) {
    const auto it = state_->observers.find(name);
    if (it == state_->observers.end()) return;
    // Update the list before destroying the removed observers: an observer may own objects whose destructors remove
    // other observers.
    std::vector<Registration> remaining, removed;
    for (Registration& registration : std::exchange(it->second, {})) {
        const bool isRemoved = registration.address == target || !registration.target;
        (isRemoved ? removed : remaining).push_back(std::move(registration));
    }
    it->second = std::move(remaining);
}

void Notifications::post(const std::string& name, Object* sender) {
    const auto it = state_->observers.find(name);
    if (it == state_->observers.end()) return;
    const std::vector<Registration> receivers = it->second;  // a copy: observers may add or remove others
    const Ref<Object> keepAlive(sender);
    for (const Registration& receiver : receivers) {
        const Ref<Object> target = receiver.target.lock();
        const auto& registrations = state_->observers[name];
        const bool isStillRegistered =
            std::any_of(registrations.begin(), registrations.end(),
                        [&](const Registration& registration) { return registration.observer == receiver.observer; });
        if (target && isStillRegistered) (*receiver.observer)(sender);
    }
}

}  // namespace engine
