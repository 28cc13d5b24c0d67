#pragma once
#include <functional>

namespace qorv::utility {

/// A player's session. It ends when the player returns to the title screen or switches to another account. Data from an
/// earlier session is invalid: late server responses are ignored, and values that screens have stored are reset.
class Session {
public:
    static unsigned number();
    /// Starts a new session and calls all registered callbacks.
    static void begin();
    /// Registers a callback that is called at the start of each new session. It can't be removed.
    static void onNewSession(std::function<void()> callback);
};

/// Value that a screen keeps while it is closed, for example the selected tab. Each new session resets it to its
/// initial value. Instances must never be destroyed, because the callbacks that they register in `Session` can't be
/// removed.
template <class T>
class SessionScoped {
public:
    explicit SessionScoped(T initialValue = {}) : value_(initialValue) {
        Session::onNewSession([this, initialValue] { value_ = initialValue; });
    }
    SessionScoped(const SessionScoped&) = delete;
    SessionScoped& operator=(const SessionScoped&) = delete;
    SessionScoped& operator=(T value) { return value_ = std::move(value), *this; }
    T& get() { return value_; }
    operator const T&() const { return value_; }

private:
    T value_;
};

}  // namespace qorv::utility
