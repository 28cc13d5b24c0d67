// In-app purchases through the channel SDK (the app store's login and payment library), and message boxes that report
// credited payments.
#pragma once
#include "engine/Node.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::pb::entity::game::shop_data {
class ChargeOptionsOutputData_Information;
}

namespace qorv::panel {

using ChargeOption = pb::entity::game::shop_data::ChargeOptionsOutputData_Information;

/// Optional settings for a payment.
struct PaymentOptions {
    /// Called when the app store's SDK has accepted the payment and the player has closed the confirmation.
    std::function<void()> onAccepted = {};
    bool showsFailure = true;  // whether to show a message after a failure; the Java application can also suppress it
};

/// Screen that starts a payment and shows its message boxes. If another scene covers the screen, the SDK's response is
/// handled when the screen is visible again.
struct PaymentScreen {
    template <class Screen>
    PaymentScreen(Screen* screen) : node(screen), messageBoxes(screen) {}
    engine::Weak<engine::Node> node;
    /// Points to the same object as `node`. Only valid while `node` exists.
    message_box::MessageBoxContainer* messageBoxes;
};

/// Starts a payment through the app store's SDK. Shows a message instead if the player wants to renew a monthly card (a
/// month of daily diamonds) that is still valid for more than a week, or whose last payment is still being processed.
/// The SDK may respond late, even after the screen has been closed, or never.
void payForOption(PaymentScreen screen, const ChargeOption& option, PaymentOptions options = {});

/// Reports credited payments to the player, one message box at a time.
class CreditedPaymentMessages {
public:
    /// Make this object a member of the screen: the screen's message boxes call back into it, so they must not outlive
    /// it.
    explicit CreditedPaymentMessages(PaymentScreen screen) : screen_(std::move(screen)) {}

    /// Called when the player closes the last message.
    std::function<void()> allShownCallback;
    /// Shows the next message, if there is one. Call this function after each data sync with the server, because the
    /// sync can report credited payments.
    void showNextMessage();

private:
    const PaymentScreen screen_;
    message_box::MessageBoxHandle box_;
    bool hasShownMessage_ = false;  // since the last call to `allShownCallback`
};

}  // namespace qorv::panel
