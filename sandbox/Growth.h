// How players grow.
#pragma once
#include "Entity/Game/EventData/EventList.pb.h"
#include "Entity/Game/UserData/Player.pb.h"

namespace sandbox {

class Tables;

/// Levels that this brings are told among the answer's events, with what each opens.
void giveExperience(qorv::pb::entity::game::user_data::Player& player, const Tables& tables, unsigned experience,
                    qorv::pb::entity::game::event_data::EventList& events);

}  // namespace sandbox
