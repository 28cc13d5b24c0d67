#include "panel/message_box/MessageBoxContainer.h"

#include "Routes.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::panel::message_box {

using utility::localizedString;

template <class Box>
Box* MessageBoxContainer::showBox(const std::string& text) {
    if (!boxParent_) {
        ASSERTION_LINE();
        return nullptr;
    }
    const engine::Ref<Box> box = utility::NodePool<Box>::instance().alloc();
    if (!box) return nullptr;
    box->setMessage(text);
    box->show(boxParent_);
    return box.get();
}

MessageBox* MessageBoxContainer::getMessageBoxFromContainer() const {
    if (boxParent_) return dynamic_cast<MessageBox*>(boxParent_->childWithTag(MessageBox::kOpenTag));
    ASSERTION_LINE();
    return nullptr;
}

void MessageBoxContainer::removeMessageBox() {
    while (MessageBox* const box = getMessageBoxFromContainer()) box->remove();
}

void MessageBoxContainer::onExit() {
    if (!boxParent_) return ASSERTION_LINE();
    for (const int tag : {MessageBox::kOpenTag, MessageBox::kClosingTag})
        while (engine::Node* const box = boxParent_->childWithTag(tag)) box->removeFromParent();
}

// --- The kinds

StaticMessageBoxImpl* MessageBoxContainer::showWaitingMessageBox(const std::string& text) {
    return showBox<WaitingMessageBox>(text);
}

NotificationMessageBox* MessageBoxContainer::showNotification(const std::string& text) {
    removeMessageBox();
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

// --- Boxes with a purpose

void MessageBoxContainer::showRetryMessageBox(const std::string& text, Callback callback, bool showCancel) {
    if (auto* const box = showSystemMessageBox(text))
        box->setAnswers("RETRY", showCancel ? "CANCEL" : nullptr, std::move(callback));
}

void MessageBoxContainer::showNoEnoughDiamondMessageBox(const std::string& text, Callback callback) {
    const auto ask = [&callback](auto* box) {
        if (box) box->setAnswers("GOTO_CHARGE_SCENE", "ABORT", std::move(callback));
    };
    if (user_data::PlayerData::instance().status().is_first_time_charge())
        ask(showChargeRewardMessageBox(text));
    else
        ask(showQuestionMessageBox(text));
}

void MessageBoxContainer::showNoEnoughCoinMessageBox() {
    if (auto* const box = showConfirmMessageBox(localizedString("NO_ENOUGH_COIN")))
        box->setAnswers("CONFIRM", nullptr, [this](Buttons) { removeMessageBox(); });
}

void MessageBoxContainer::showNoEnoughMoneyMessageBox(int currencyType) {
    if (currencyType == pb::entity::common::COIN) return showNoEnoughCoinMessageBox();
    if (currencyType != pb::entity::common::DIAMOND) return;
    showNoEnoughDiamondMessageBox(localizedString("NO_ENOUGH_DIAMOND"), [this](Buttons button) {
        removeMessageBox();
        if (button == kOk) routes::pushCharge();
    });
}

}  // namespace qorv::panel::message_box
