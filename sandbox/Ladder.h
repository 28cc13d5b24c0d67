// What a battle between players changes in the arena.
#pragma once
#include "sandbox/World.h"

namespace sandbox {

bool isOnLadder(const Session& session, unsigned playerId);
/// After a victory: the player takes his place, if that is better.
void climbOver(const Session& session, unsigned playerId);

}  // namespace sandbox
