// The servers of a test, and how to wait for them.
#pragma once
#include "sandbox/Server.h"

namespace support {

/// This test's own servers, from the first call on. The client knows their addresses, and a player is signed in on the
/// first game server.
sandbox::Server& server();

/// Runs frames of no length until no request is under way and every answer has been told. Game time stands still.
void settle();

}  // namespace support
