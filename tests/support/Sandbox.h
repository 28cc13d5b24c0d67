// Helpers that run the sandbox servers for a test and wait for their responses.
#pragma once
#include <chrono>

#include "sandbox/Server.h"

namespace support {

/// Longest time that a test waits for a condition, so that it fails instead of hanging. On an idle machine, no wait
/// takes longer than a tenth of this time. Must be shorter than the timeout for a whole test.
constexpr std::chrono::seconds kTimeout{200};

/// The time at the start of every test, in seconds since 1970. The clocks of the servers and the device stand still at
/// this time until a test sets them: the time affects the results of battles and draws, and the date must not change
/// unexpectedly.
constexpr std::int64_t kNow = 1'700'000'000;
void setDeviceClock(std::int64_t seconds);

/// Returns the servers of this test. The first call starts them, passes their addresses to the client, and signs in a
/// player on the first game server.
sandbox::Server& server();

/// Calls `step` until the condition is true. Returns false if that takes longer than `kTimeout`. Use this function
/// where `waitUntilIdle` can't be used, for example while the server holds a response.
template <class Step, class Condition>
bool repeatUntil(const Step& step, const Condition& condition) {
    const auto deadline = std::chrono::steady_clock::now() + kTimeout;
    while (!condition()) {
        if (std::chrono::steady_clock::now() > deadline) return false;
        step();
    }
    return true;
}

/// Waits until all requests have been answered and their callbacks have been called. While waiting, it runs frames of
/// zero length, so no game time passes.
void waitUntilIdle();

}  // namespace support
