// Tells the client what an operation has changed in its player.
#pragma once
#include <vector>

#include "Entity/Game/EventData/EventList.pb.h"
#include "Entity/Game/UserData/Player.pb.h"

namespace sandbox {

/// The events that turn the one into the other, for a client that holds the first.
qorv::pb::entity::game::event_data::EventList changesBetween(const qorv::pb::entity::game::user_data::Player& before,
                                                             const qorv::pb::entity::game::user_data::Player& after);

/// His team, and all his heroes as they are: elsewhere only their differences are told, and one that was lost is
/// missing in all that follow.
qorv::pb::entity::game::event_data::EventList heroesAgain(const qorv::pb::entity::game::user_data::Player& player);

}  // namespace sandbox
