// Tells the client what an operation has changed in its player.
#pragma once
#include <vector>

#include "Entity/Game/EventData/EventList.pb.h"
#include "Entity/Game/UserData/Player.pb.h"

namespace sandbox {

/// The events that turn the one into the other, for a client that holds the first.
qorv::pb::entity::game::event_data::EventList changesBetween(const qorv::pb::entity::game::user_data::Player& before,
                                                             const qorv::pb::entity::game::user_data::Player& after);

/// How many of these items the player has, for a client that has missed the answer which told it.
qorv::pb::entity::game::event_data::EventList itemsAgain(const qorv::pb::entity::game::user_data::Player& player,
                                                         const std::vector<unsigned>& itemClassIds);

}  // namespace sandbox
