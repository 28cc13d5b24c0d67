#include "panel/message_box/MessageBoxContainer.h"

#include "Routes.h"
#include "panel/tutorial/Guide.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::panel::message_box {

using utility::localizedString;

template <class Box>
Box* MessageBoxContainer::showBox(const std::string& text, int tag) {
    if (!boxParent_) {
        LOG_FAILED_ASSERTION();
        return nullptr;
    }
    const engine::Ref<Box> box = MessageBoxPool<Box>::instance().alloc();
    if (!box) return nullptr;
    box->setMessage(text);
    box->show(boxParent_, tag);
    return box.get();
}

MessageBox* MessageBoxContainer::getMessageBoxFromContainer() const {
    if (boxParent_) return dynamic_cast<MessageBox*>(boxParent_->childWithTag(MessageBox::kOpenTag));
    LOG_FAILED_ASSERTION();
    return nullptr;
}

namespace {

/// Closes all open boxes of class `Box`. Collects them first, because the callback of a closing box may open a new one,
/// which must stay open.
template <class Box>
void removeOpenBoxes(const engine::Node& parent) {
    std::vector<MessageBoxHandle> openBoxes;
    for (engine::Node* const child : parent.children())
        if (child->tag() == MessageBox::kOpenTag) openBoxes.emplace_back(dynamic_cast<Box*>(child));
    for (const MessageBoxHandle& box : openBoxes) box.remove();
}

}  // namespace

void MessageBoxContainer::removeMessageBox() {
    if (boxParent_) return removeOpenBoxes<MessageBox>(*boxParent_);
    LOG_FAILED_ASSERTION();
}

// --- Kinds of message boxes

WaitingMessageBox* MessageBoxContainer::showWaitingMessageBox(const std::string& text) {
    return showBox<WaitingMessageBox>(text);
}

StaticMessageBoxImpl* MessageBoxContainer::showCallMessageBox(const std::string& text) {
    return showBox<WaitingMessageBox>(text, MessageBox::kCallTag);
}

NotificationMessageBox* MessageBoxContainer::showNotification(const std::string& text) {
    // Most notifications say that an action isn't possible. End the tutorial step if it requires this action, because
    // the player can't complete it.
    tutorial::Guide::onActionFailed();
    if (boxParent_) removeOpenBoxes<StaticMessageBoxImpl>(*boxParent_);
    return showBox<NotificationMessageBox>(text);
}

ButtonMessageBox* MessageBoxContainer::showSystemMessageBox(const std::string& text) {
    return showBox<SystemMessageBox>(text);
}

ButtonMessageBox* MessageBoxContainer::showConfirmMessageBox(const std::string& text) {
    return showBox<ConfirmMessageBox>(text);
}

ButtonMessageBox* MessageBoxContainer::showQuestionMessageBox(const std::string& text) {
    return showBox<QuestionMessageBox>(text);
}

ChargeRewardMessageBox* MessageBoxContainer::showChargeRewardMessageBox(const std::string& text) {
    return showBox<ChargeRewardMessageBox>(text);
}

PurchaseConfirmMessageBox* MessageBoxContainer::showPurchaseConfirmMessageBox() {
    return showBox<PurchaseConfirmMessageBox>("");
}

// --- Messages for specific situations

ButtonMessageBox* MessageBoxContainer::showRetryMessageBox(const std::string& text, Callback callback,
                                                           bool showCancel) {
    auto* const box = showSystemMessageBox(text);
    if (box) box->setButtons("RETRY", showCancel ? "CANCEL" : nullptr, std::move(callback));
    return box;
}

void MessageBoxContainer::showNoEnoughDiamondMessageBox(const std::string& text, Callback callback) {
    const auto offerTopUp = [&callback](auto* box) {
        if (box) box->setButtons("GOTO_CHARGE_SCENE", "ABORT", std::move(callback));
    };
    if (user_data::PlayerData::instance().status().is_first_time_charge())
        offerTopUp(showChargeRewardMessageBox(text));
    else
        offerTopUp(showQuestionMessageBox(text));
}

void MessageBoxContainer::showNoEnoughCoinMessageBox() {
    if (auto* const box = showConfirmMessageBox(localizedString("NO_ENOUGH_COIN")))
        box->setButtons("CONFIRM", nullptr, nullptr);
}

void MessageBoxContainer::showNoEnoughMoneyMessageBox(int currencyType, std::function<void()> onCancelled) {
    // Never calls `onCancelled` for coins, because that message box has no Cancel button.
    if (currencyType == pb::entity::common::COIN) return showNoEnoughCoinMessageBox();
    if (currencyType != pb::entity::common::DIAMOND) return;
    showNoEnoughDiamondMessageBox(localizedString("NO_ENOUGH_DIAMOND"), [onCancelled](Buttons button) {
        if (button == kOk) return routes::pushChargeScene();
        safeCallFunction(onCancelled);
    });
}

void MessageBoxContainer::showLoginExpiredMessageBox() {
    static MessageBoxHandle openBox;
    if (openBox.isOpen()) return;  // a background sync can start further calls
    auto* const box = showConfirmMessageBox(localizedString("TOKEN_OUT_OF_DATE"));
    if (box) box->setButtons("CONFIRM", nullptr, [](Buttons) { routes::toTitle(); });
    openBox = box;
}

}  // namespace qorv::panel::message_box
