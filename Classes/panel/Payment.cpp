#include "panel/Payment.h"

#include <algorithm>

#include "Entity/Game/ShopData/ChargeOptionsData.pb.h"
#include "JavaBridge.h"
#include "TalkingDataSdk.h"
#include "engine/Action.h"
#include "global_data/ChargeOptionStorage.h"
#include "global_data/PlayerStorage.h"
#include "third_party_platform/PlatformSdk.h"
#include "utility/Localization.h"

namespace qorv::panel {

using utility::localizedString;

namespace {

constexpr const char* kPayCallName = "(SDK_CALL)pay";
constexpr std::uint32_t kMaxRemainingDays = 7;
constexpr float kTimeout = 30;  // time in seconds after which the player can close the waiting box

/// Shows a message and calls `onConfirmed` when the player has closed it.
message_box::MessageBoxHandle showMessage(const PaymentScreen& screen, const std::string& text,
                                          std::function<void()> onConfirmed = {}) {
    auto* const box = screen.messageBoxes->showConfirmMessageBox(text);
    if (box)
        box->setButtons("CONFIRM", nullptr, [onConfirmed](auto) { safeCallFunction(onConfirmed); });
    else
        safeCallFunction(onConfirmed);
    return box;
}

/// Message box that says that the payment has been accepted. It is closed when the payment is credited.
message_box::MessageBoxHandle acceptedBox;

std::string waitingText() {
    std::string text;
    native::paymentNotification(text);  // the text depends on the distribution channel, and can be empty
    return text.empty() ? localizedString("CHARGING") : text;
}

/// Converts a price to an integer, because the channel SDK doesn't accept fractions.
int integerPrice(float price) { return price > 0 ? int(std::min(price, 1e9f)) : 0; }

void showResult(const PaymentScreen& screen, const PaymentOptions& options, bool isAccepted) {
    if (isAccepted) {
        acceptedBox = showMessage(screen, localizedString("CHARGE_REQUESTED"), options.onAccepted);
        return;
    }
    bool showsFailure = options.showsFailure;
    if (showsFailure) native::getShowPaymentFailedNotification(showsFailure);  // may set it to false
    if (showsFailure) screen.messageBoxes->showNotification(localizedString("PURCHASE_FAILED"));
}

/// Passes the result of a payment to the analytics SDK. By default, only failures are sent, because events above level
/// 3 are ignored.
void reportToAnalytics(bool isAccepted) {
    LOG_INFO("Payment %d,", isAccepted);
    constexpr int kFinishedEventLevel = 5, kFailedEventLevel = 1;
    auto& analytics = TalkingDataSdk::instance();
    if (isAccepted)
        analytics.contractInvokeFinished(kFinishedEventLevel, kPayCallName);
    else
        analytics.contractInvokeFailed(kFailedEventLevel, kPayCallName, "SDK CALLBACK", nullptr);
}

}  // namespace

void payForOption(PaymentScreen screen, const ChargeOption& option, PaymentOptions options) {
    // Monthly cards can't be bought again while the last payment is being processed, or long before they expire.
    if (global_data::PlayerStorage::instance().singleOrderExists(option.pay_id())) {
        screen.messageBoxes->showNotification(localizedString("MONTHLY_ORDER_EXISTS"));
        return;
    }
    if (option.left_days() > kMaxRemainingDays) {
        showMessage(screen, utility::formatText("TOO_MANY_DAYS_%u", kMaxRemainingDays));
        return;
    }

    constexpr int kBeganEventLevel = 3;
    global_data::ChargeOptionStorage::instance().add(option);  // needed to recognize orders for monthly cards
    TalkingDataSdk::instance().contractInvokeBegan(kBeganEventLevel, kPayCallName, nullptr);
    auto* const box = screen.messageBoxes->showWaitingMessageBox(waitingText());
    if (box) box->allowClosingAfter(kTimeout);
    // The SDK may call back before `pay` returns, so the response is handled in the next frame. If the player has
    // closed the screen in the meantime, no message is shown.
    const auto onResponse = [screen, options, waitingBox = message_box::MessageBoxHandle(box),
                             oldGeneration = screen.node.lock()->attachGeneration()](bool isAccepted) {
        reportToAnalytics(isAccepted);
        const auto node = screen.node.lock();
        if (!node) return;
        node->runAction(engine::callAfter(0, [=, screenNode = node.get()] {
            waitingBox.remove();
            const bool isStillOpen = screenNode->attachGeneration() == oldGeneration;
            if (isStillOpen) showResult(screen, options, isAccepted);
        }));
    };
    third_party_platform::sharedPlatformSdk()->pay(option.pay_id(), option.ios_iap_product_id(),
                                                   integerPrice(option.price()), option.produect_name(),
                                                   option.produect_description(), onResponse);
}

/// Called after each data sync, and again when the player has closed a message.
void CreditedPaymentMessages::showNextMessage() {
    if (box_.isOpen()) return;
    if (!third_party_platform::sharedPlatformSdk()->hasFinishedOrder()) {
        const bool hasShownMessage = std::exchange(hasShownMessage_, false);
        if (hasShownMessage) safeCallFunction(allShownCallback);
        return;
    }
    hasShownMessage_ = true;
    acceptedBox.remove();
    auto* const box = screen_.messageBoxes->showConfirmMessageBox(localizedString("CHARGE_FINISHED"));
    if (!box) return;
    box_ = box;
    constexpr float kSecondsBetweenMessages = 0.01f;
    const auto node = screen_.node.lock();
    // The order is only removed when the player has closed the message. If a scene change closes it, it appears again.
    box->setButtons("CONFIRM", nullptr, [this, node = node.get()](auto) {
        std::string orderId;
        third_party_platform::sharedPlatformSdk()->takeFinishedOrderId(orderId);
        node->runAction(engine::callAfter(kSecondsBetweenMessages, [this] { showNextMessage(); }));
    });
}

}  // namespace qorv::panel
