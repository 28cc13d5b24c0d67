// The monthly card, which the top-ups sell and the activities hand out.
#pragma once
#include "Entity/Game/ShopData/ChargeOptionsData.pb.h"
#include "sandbox/World.h"

namespace sandbox {

/// With the days that the player still has.
qorv::pb::entity::game::shop_data::ChargeOptionsOutputData::Information monthlyCardFor(const Session& session);

}  // namespace sandbox
