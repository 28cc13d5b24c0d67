// The arena's ranking (`Ladder` in the saved state). Players climb it by defeating better-ranked players. Their rank
// earns them daily rewards.
#pragma once
#include "sandbox/World.h"

namespace sandbox {

bool isRanked(const CallContext& context, unsigned playerId);
/// Called after the player has defeated `opponentId`. If the opponent has a better rank, the two swap ranks.
void swapRanksIfBetter(const CallContext& context, unsigned opponentId);

/// Called at the start of a new day. Gives the player the reward package for their arena rank. Players ranked below
/// 1000, and players who have never visited the arena, don't receive one.
void giveRankReward(const CallContext& context);

}  // namespace sandbox
