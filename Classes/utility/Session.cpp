#include "utility/Session.h"

#include <vector>

namespace qorv::utility {
namespace {

struct State {
    unsigned number = 1;
    std::vector<std::function<void()>> forgetting;
};
State& state() {
    static auto* const only = new State;
    return *only;
}

}  // namespace

unsigned Session::number() { return state().number; }

void Session::begin() {
    ++state().number;
    const auto all = state().forgetting;  // copied, because a callback may register other callbacks
    for (const auto& forget : all) forget();
}

void Session::onNewSession(std::function<void()> forget) { state().forgetting.push_back(std::move(forget)); }

}  // namespace qorv::utility
