// Top-ups: how the player pays for them, and how he learns that they have been credited.
#pragma once
#include "engine/Node.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::pb::entity::game::shop_data {
class ChargeOptionsOutputData_Information;
}

namespace qorv::panel {

using ChargeOption = pb::entity::game::shop_data::ChargeOptionsOutputData_Information;

/// What a screen may want otherwise.
struct PaymentOptions {
    /// The channel has taken the payment, and the player has read that it is on its way.
    std::function<void()> requested = {};
    bool tellsFailure = true;  // where the host agrees
};

/// Whoever shows the boxes, and whose time counts: what comes late waits until it is shown.
struct PaymentScreen {
    template <class Screen>
    PaymentScreen(Screen* screen) : node(screen), boxes(screen) {}
    engine::Weak<engine::Node> node;
    message_box::MessageBoxContainer* boxes;  // a part of it
};

/// Pays through the distribution channel. Not so while a payment for the same monthly card is on its way, or with many
/// days of it left: that the player is told. The channel may answer late, also when the screen has gone, or never.
void payForOption(PaymentScreen screen, const ChargeOption& option, PaymentOptions options = {});

/// Tells of each payment that the server has credited, one after the other.
class CreditedOrders {
public:
    /// The screen holds it.
    explicit CreditedOrders(PaymentScreen screen) : screen_(std::move(screen)) {}

    /// Once, after the last of them.
    std::function<void()> toldCallback;
    /// After each data sync.
    void tell();

private:
    const PaymentScreen screen_;
    message_box::ShownBox box_;
    bool hasTold_ = false;
};

}  // namespace qorv::panel
