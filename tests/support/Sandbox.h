// The servers of a test, and how to wait for them.
#pragma once
#include <chrono>

#include "sandbox/Server.h"

namespace support {

/// For what hangs. A quiet machine needs a tenth of it, and a case's own limit is longer.
constexpr std::chrono::seconds kPatience{200};

/// When each test takes place, by the clocks of the servers and of the device. They stand still: what a battle or a
/// draw brings depends on the second, and no midnight comes between two steps.
constexpr std::int64_t kNow = 1'700'000'000;
void setDeviceClock(std::int64_t seconds);

/// This test's own servers, from the first call on. The client knows their addresses, and a player is signed in on the
/// first game server.
sandbox::Server& server();

/// Runs frames of no length until no request is under way and every answer has been told. Game time stands still.
void settle();

}  // namespace support
