#pragma once
#include "Entity/Game/EventData/EventList.pb.h"
#include "sandbox/World.h"

namespace sandbox {

/// Once a day, on the first entry: the week's calendar, with today's reward, which the player has from then on.
void giveLoginReward(Session& session, qorv::pb::entity::game::event_data::EventList& events);

}  // namespace sandbox
