#pragma once
#include "Entity/Game/EventData/EventList.pb.h"
#include "sandbox/World.h"

namespace sandbox {

/// Once a day, on the first entry: the week's calendar, with today's reward, which the player has from then on.
void giveLoginReward(Session& session, qorv::pb::entity::game::event_data::EventList& events);

/// For a new day: whoever has taken all rewards for time spent in the game finds new ones. Others go on with theirs.
void renewOnlineRewards(OnlineReward& reward, std::int64_t now);

}  // namespace sandbox
