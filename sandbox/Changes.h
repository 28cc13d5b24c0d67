// Converts changes to a player's state into events that update the client.
#pragma once
#include "Entity/Game/EventData/EventList.pb.h"
#include "Entity/Game/UserData/Player.pb.h"

namespace sandbox {

/// Returns the events that update a client from `oldPlayer` to `newPlayer`.
qorv::pb::entity::game::event_data::EventList changesBetween(
    const qorv::pb::entity::game::user_data::Player& oldPlayer,
    const qorv::pb::entity::game::user_data::Player& newPlayer);

/// Returns an event with the formation and the complete data of all heroes. Other events only contain deltas of the
/// heroes' attributes. If a client has missed some of them or applied them twice, this event corrects its data.
qorv::pb::entity::game::event_data::EventList createHeroesSnapshot(
    const qorv::pb::entity::game::user_data::Player& player);

}  // namespace sandbox
