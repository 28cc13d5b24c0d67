#pragma once
#include "Entity/Game/EventData/EventList.pb.h"
#include "sandbox/World.h"

namespace sandbox {

/// Gives the player a login reward on the first login of the day, and adds the weekly reward calendar to `events`. On
/// later logins, adds the calendar again if the client hasn't received it yet.
void giveLoginReward(CallContext& context, qorv::pb::entity::game::event_data::EventList& events);

/// Called at the start of a new day. If the player has claimed all rewards for time spent in the game, makes new ones
/// available. Otherwise, the player continues with the remaining rewards.
void resetOnlineRewards(OnlineReward& reward, std::int64_t now);

}  // namespace sandbox
