// Payment notifications, and the monthly card: an in-app purchase that lets the player claim diamonds every day.
#pragma once
#include "Entity/Game/ShopData/ChargeOptionsData.pb.h"
#include "sandbox/World.h"

namespace sandbox {

/// Handles a payment notification from the channel (the app store). `text` is an `Order` in protobuf text format. If
/// the order already exists, fields that the notification omits keep their values. Returns false if the notification
/// can't be parsed.
bool handlePaymentNotification(World& world, const std::string& text);

/// Returns the payment option for the monthly card, including the number of days left on the player's current card.
qorv::pb::entity::game::shop_data::ChargeOptionsOutputData::Information createMonthlyCardOption(
    const CallContext& context);

}  // namespace sandbox
