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
/// His status, and how many of every item he has.
qorv::pb::entity::game::event_data::EventList meansAgain(const qorv::pb::entity::game::user_data::Player& player);
/// How often he has done what he can do so many times a day.
qorv::pb::entity::game::event_data::EventList countsAgain(const qorv::pb::entity::game::user_data::Player& player);
/// His team, and all his heroes as they are: elsewhere only their differences are told, and one that was lost is
/// missing in all that follow.
qorv::pb::entity::game::event_data::EventList heroesAgain(const qorv::pb::entity::game::user_data::Player& player);

}  // namespace sandbox
