#pragma once
#include "Entity/Game/EventData/EventList.pb.h"
#include "sandbox/World.h"

namespace sandbox {

/// Gives the login reward on the first entry of a day, and adds the week's calendar of rewards to the events. Later
/// entries repeat the calendar until the client has received it.
void giveLoginReward(Session& session, qorv::pb::entity::game::event_data::EventList& events);

/// Called at the start of a new day. If the player has collected all rewards for time spent in the game, makes new ones
/// available. Otherwise the player continues with the remaining ones.
void renewOnlineRewards(OnlineReward& reward, std::int64_t now);

}  // namespace sandbox
