// The arena's ranking, called the ladder: functions for battles between players and for the start of a day.
#pragma once
#include "Entity/Game/EventData/EventList.pb.h"
#include "sandbox/World.h"

namespace sandbox {

bool isOnLadder(const Session& session, unsigned playerId);
/// Called after a victory over `playerId`. The winner takes that player's rank if it is better than their own.
void climbOver(const Session& session, unsigned playerId);

/// Called at the start of a new day. Gives the player the reward package for their arena rank. Players who have never
/// visited the arena get none, and neither do low ranks.
void payRank(const Session& session);

}  // namespace sandbox
