// Payment notifications, and the monthly card. Players buy the card as a top-up and claim its daily diamonds in the
// activity hub.
#pragma once
#include "Entity/Game/ShopData/ChargeOptionsData.pb.h"
#include "sandbox/World.h"

namespace sandbox {

/// Handles a payment notification from the channel: an `Order` in text format. Fields that it omits keep their previous
/// values. Returns false if the notification can't be parsed.
bool handlePaymentNotification(World& world, const std::string& text);

/// Returns the payment option for the monthly card, including the number of days left on the player's current card.
qorv::pb::entity::game::shop_data::ChargeOptionsOutputData::Information createMonthlyCardOption(
    const CallContext& context);

}  // namespace sandbox
