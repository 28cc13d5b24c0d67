#include "utility/Session.h"

#include <vector>

namespace qorv::utility {
namespace {

struct State {
    unsigned number = 1;
    std::vector<std::function<void()>> callbacks;
};
State& state() {
    static auto* const state = new State;
    return *state;
}

}  // namespace

unsigned Session::number() { return state().number; }

void Session::begin() {
    ++state().number;
    const auto callbacks = state().callbacks;  // copied, because a callback may register other callbacks
    for (const auto& callback : callbacks) callback();
}

void Session::onNewSession(std::function<void()> callback) { state().callbacks.push_back(std::move(callback)); }

}  // namespace qorv::utility
