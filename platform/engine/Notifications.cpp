#include "engine/Notifications.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

namespace engine {
namespace {

struct Entry {
    Weak<Object> target;
    const Object* address;
    // The pointer also identifies the registration: `post` compares it to find out whether the observer has been
    // removed.
    std::shared_ptr<Notifications::Observer> observer;
};

}  // namespace

struct Notifications::State {
    std::map<std::string, std::vector<Entry>> observers;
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
    const auto entries = state_->observers.find(name);
    if (entries == state_->observers.end()) return;
    // Destroy the removed entries only after the list has been updated. Destroying an observer may also destroy objects
    // that it has captured, which may then remove further observers.
    std::vector<Entry> kept, gone;
    for (Entry& entry : std::exchange(entries->second, {}))
        (entry.address == target || !entry.target ? gone : kept).push_back(std::move(entry));
    entries->second = std::move(kept);
}

void Notifications::post(const std::string& name, Object* sender) {
    const auto entries = state_->observers.find(name);
    if (entries == state_->observers.end()) return;
    const std::vector<Entry> told = entries->second;  // a copy: observers may add or remove others
    const Ref<Object> alive(sender);
    for (const Entry& entry : told) {
        const Ref<Object> target = entry.target.lock();
        const auto& now = state_->observers[name];
        const bool counts =
            std::any_of(now.begin(), now.end(), [&](const Entry& e) { return e.observer == entry.observer; });
        if (target && counts) (*entry.observer)(sender);
    }
}

}  // namespace engine
