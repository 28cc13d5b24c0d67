// The arena, for what happens elsewhere: battles between players, and new days.
#pragma once
#include "Entity/Game/EventData/EventList.pb.h"
#include "sandbox/World.h"

namespace sandbox {

bool isOnLadder(const Session& session, unsigned playerId);
/// After a victory: the player takes his place, if that is better.
void climbOver(const Session& session, unsigned playerId);

/// For a new day: the package that his rank earns comes into the player's backpack, once he has been to the arena. Far
/// ranks earn none.
void payRank(const Session& session);

}  // namespace sandbox
