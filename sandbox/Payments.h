// What the channel tells of payments, and the monthly card, which the top-ups sell and the activities hand out.
#pragma once
#include "Entity/Game/ShopData/ChargeOptionsData.pb.h"
#include "sandbox/World.h"

namespace sandbox {

/// An `Order` in text format. What it leaves out stays as it was told before. False when it cannot be read.
bool hearOfPayment(World& world, const std::string& order);

/// With the days that the player still has.
qorv::pb::entity::game::shop_data::ChargeOptionsOutputData::Information monthlyCardFor(const Session& session);

}  // namespace sandbox
