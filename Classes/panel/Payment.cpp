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

constexpr const char* kPayCall = "(SDK_CALL)pay";
constexpr std::uint32_t kMaxDaysLeft = 7;
constexpr float kTimeout = 30;  // time in seconds after which the player can close the waiting box

message_box::MessageBoxHandle tell(const PaymentScreen& screen, const std::string& text,
                                   std::function<void()> read = {}) {
    auto* const box = screen.boxes->showConfirmMessageBox(text);
    if (box)
        box->setAnswers("CONFIRM", nullptr, [read](auto) { safeCallFunction(read); });
    else
        safeCallFunction(read);
    return box;
}

/// Message box that is shown while a payment is being processed. It is closed when the payment is credited.
message_box::MessageBoxHandle requestedBox;

std::string waitingText() {
    std::string text;
    native::paymentNotification(text);
    return text.empty() ? localizedString("CHARGING") : text;
}

/// Converts a price to an integer, because the channel SDK doesn't accept fractions.
int wholePrice(float price) { return price > 0 ? int(std::min(price, 1e9f)) : 0; }

void answered(const PaymentScreen& screen, const PaymentOptions& options, bool ok) {
    if (ok) {
        requestedBox = tell(screen, localizedString("CHARGE_REQUESTED"), options.requested);
        return;
    }
    bool isTold = options.tellsFailure;
    if (isTold) native::getShowPaymentFailedNotification(isTold);
    if (isTold) screen.boxes->showNotification(localizedString("PURCHASE_FAILED"));
}

void report(bool ok) {
    LOG_INFO("Payment %d,", ok);
    auto& analytics = TalkingDataSdk::instance();
    if (ok)
        analytics.contractInvokeFinished(5, kPayCall);
    else
        analytics.contractInvokeFailed(1, kPayCall, "SDK CALLBACK", nullptr);
}

}  // namespace

void payForOption(PaymentScreen screen, const ChargeOption& option, PaymentOptions options) {
    if (global_data::PlayerStorage::instance().singleOrderExists(option.pay_id())) {
        screen.boxes->showNotification(localizedString("MONTHLY_ORDER_EXISTS"));
        return;
    }
    if (option.left_days() > kMaxDaysLeft) {
        tell(screen, utility::formatText("TOO_MANY_DAYS_%u", kMaxDaysLeft));
        return;
    }

    global_data::ChargeOptionStorage::instance().add(option);  // needed to recognize orders for monthly cards
    TalkingDataSdk::instance().contractInvokeBegan(3, kPayCall, nullptr);
    auto* const box = screen.boxes->showWaitingMessageBox(waitingText());
    if (box) box->letGoAfter(kTimeout);
    // The SDK may call back before `pay` returns, so the response is handled in the next frame. If the player has
    // closed the screen in the meantime, no message is shown.
    const auto answer = [screen, options, waiting = message_box::MessageBoxHandle(box),
                         screenGeneration = screen.node.lock()->attachGeneration()](bool ok) {
        report(ok);
        const auto node = screen.node.lock();
        if (!node) return;
        node->runAction(engine::callAfter(0, [=, shown = node.get()] {
            waiting.remove();
            if (shown->attachGeneration() == screenGeneration) answered(screen, options, ok);
        }));
    };
    third_party_platform::sharedPlatformSdk()->pay(option.pay_id(), option.ios_iap_product_id(),
                                                   wholePrice(option.price()), option.produect_name(),
                                                   option.produect_description(), answer);
}

void CreditedOrders::tell() {
    std::string orderId;
    if (box_.isOpen()) return;
    if (!third_party_platform::sharedPlatformSdk()->takeFinishedOrderId(orderId)) {
        if (std::exchange(hasTold_, false)) safeCallFunction(toldCallback);
        return;
    }
    hasTold_ = true;
    requestedBox.remove();
    auto* const box = screen_.boxes->showConfirmMessageBox(localizedString("CHARGE_FINISHED"));
    if (!box) return;
    constexpr float kSoon = 0.01f;
    const auto node = screen_.node.lock();
    box_ = box;
    box->setAnswers("CONFIRM", nullptr,
                    [this, node = node.get()](auto) { node->runAction(engine::callAfter(kSoon, [this] { tell(); })); });
}

}  // namespace qorv::panel
