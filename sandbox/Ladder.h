// The arena's ranking, called the ladder. Players climb it by defeating better-ranked players, and receive daily
// rewards for their rank.
#pragma once
#include "Entity/Game/EventData/EventList.pb.h"
#include "sandbox/World.h"

namespace sandbox {

bool isOnLadder(const CallContext& context, unsigned playerId);
/// Called after a victory over `playerId`. The winner takes that player's rank if it is better than their own.
void climbOver(const CallContext& context, unsigned playerId);

/// Called at the start of a new day. Gives the player the reward package for their arena rank. Low ranks and players
/// who have never visited the arena don't get one.
void payRank(const CallContext& context);

}  // namespace sandbox
