// Helpers that run the sandbox servers for a test and wait for their responses.
#pragma once
#include <chrono>

#include "sandbox/Server.h"

namespace support {

/// Timeout for each wait in a test, so that the test fails instead of hanging. It is at least ten times longer than any
/// wait on an idle machine, but must be shorter than the timeout of the whole test.
constexpr std::chrono::seconds kTimeout{200};

/// Unix time at the start of every test. The clocks of the servers and the device are frozen at this time until a test
/// sets them, because the time affects battles and draws, and the date must not change during a test.
constexpr std::int64_t kNow = 1'700'000'000;
void setDeviceClock(std::int64_t seconds);

/// Returns the sandbox servers. The first call starts them, passes their addresses to the client, and logs in a player
/// on the first game server.
sandbox::Server& server();

/// Calls `step` until the condition is true. Returns false after `kTimeout`. Use this function where `waitUntilIdle`
/// would never return, for example while the server holds back a response.
template <class Step, class Condition>
bool repeatUntil(const Step& step, const Condition& condition) {
    const auto deadline = std::chrono::steady_clock::now() + kTimeout;
    while (!condition()) {
        if (std::chrono::steady_clock::now() > deadline) return false;
        step();
    }
    return true;
}

/// Waits until all responses have arrived and their callbacks have been called. While waiting, it runs frames of zero
/// length, so no game time passes.
void waitUntilIdle();

}  // namespace support
