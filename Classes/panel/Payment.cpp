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
constexpr float kTimeout = 30;  // seconds until the player can close the loading indicator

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

/// Message box that confirms an accepted payment. It is closed when the payment is credited.
message_box::MessageBoxHandle acceptedBox;

std::string waitingText() {
    std::string text;
    native::paymentNotification(text);  // the Java application may provide a text for its app store
    return text.empty() ? localizedString("CHARGING") : text;
}

/// Converts a price to an integer, because the app store's SDK doesn't accept fractions.
int integerPrice(float price) { return price > 0 ? int(std::min(price, 1e9f)) : 0; }

void showResult(const PaymentScreen& screen, const PaymentOptions& options, bool isAccepted) {
    if (isAccepted) {
        acceptedBox = showMessage(screen, localizedString("CHARGE_REQUESTED"), options.onAccepted);
        return;
    }
    bool showsFailure = options.showsFailure;
    if (showsFailure) native::getShowPaymentFailedNotification(showsFailure);  // Java may set it to false
    if (showsFailure) screen.messageBoxes->showNotification(localizedString("PURCHASE_FAILED"));
}

/// Reports the result of a payment to the analytics SDK. By default, this only sends failures (level 1), not successes
/// (level 5), because `TalkingDataSdk` drops events above level 3.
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
    // A monthly card can't be renewed while its last payment is still being processed, or long before it expires.
    if (global_data::PlayerStorage::instance().singleOrderExists(option.pay_id())) {
        screen.messageBoxes->showNotification(localizedString("MONTHLY_ORDER_EXISTS"));
        return;
    }
    if (option.left_days() > kMaxRemainingDays) {
        showMessage(screen, utility::formatText("TOO_MANY_DAYS_%u", kMaxRemainingDays));
        return;
    }

    constexpr int kBeganEventLevel = 3;
    // After the payment, `PlayerStorage` looks up the option to find out whether the order is for a monthly card.
    global_data::ChargeOptionStorage::instance().add(option);
    TalkingDataSdk::instance().contractInvokeBegan(kBeganEventLevel, kPayCallName, nullptr);
    auto* const box = screen.messageBoxes->showWaitingMessageBox(waitingText());
    if (box) box->allowClosingAfter(kTimeout);
    // Handle the response in the next frame, because the SDK may call back before `pay` returns. Show no message if the
    // player has closed the screen by then.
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

/// Shows one message. When the player closes it, this function is called again to show the next one.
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
