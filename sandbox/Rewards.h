#pragma once
#include "Entity/Game/EventData/EventList.pb.h"
#include "sandbox/World.h"

namespace sandbox {

/// Gives players the login reward the first time they enter the game on a day. Also adds the weekly reward calendar to
/// the events, each time the player enters the game, until the client has received it.
void giveLoginReward(CallContext& context, qorv::pb::entity::game::event_data::EventList& events);

/// Called at the start of a new day. If the player has claimed all rewards for time spent in the game, makes new ones
/// available. Otherwise, the player continues with the remaining rewards.
void resetOnlineRewards(OnlineReward& reward, std::int64_t now);

}  // namespace sandbox
