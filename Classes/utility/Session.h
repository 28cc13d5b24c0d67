// One stay of one player: it ends with the return to the title, and with the change to another account.
#pragma once
#include <functional>

namespace qorv::utility {

/// What belongs to an older session counts no more: answers of servers, and what screens have kept.
class Session {
public:
    static unsigned number();
    /// Begins a new one: whoever has signed up forgets.
    static void begin();
    /// Signs up for as long as the process lives.
    static void whenNew(std::function<void()> forget);
};

/// A value that a screen keeps from one visit to the next. Each session starts with the first one again. For objects
/// that live as long as the process.
template <class T>
class KeptForSession {
public:
    explicit KeptForSession(T start = {}) : value_(start) {
        Session::whenNew([this, start] { value_ = start; });
    }
    KeptForSession(const KeptForSession&) = delete;
    KeptForSession& operator=(const KeptForSession&) = delete;
    KeptForSession& operator=(T value) { return value_ = std::move(value), *this; }
    T& get() { return value_; }
    operator const T&() const { return value_; }

private:
    T value_;
};

}  // namespace qorv::utility
