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
        ASSERTION_LINE();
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
    ASSERTION_LINE();
    return nullptr;
}

namespace {

/// Closes all open boxes of class `Box`. Collects them first, because the callback of a closing box may open a new one,
/// which must stay open.
template <class Box>
void removeStanding(const engine::Node& parent) {
    std::vector<MessageBoxHandle> standing;
    for (engine::Node* const child : parent.children())
        if (child->tag() == MessageBox::kOpenTag) standing.emplace_back(dynamic_cast<Box*>(child));
    for (const MessageBoxHandle& box : standing) box.remove();
}

}  // namespace

void MessageBoxContainer::removeMessageBox() {
    if (boxParent_) return removeStanding<MessageBox>(*boxParent_);
    ASSERTION_LINE();
}

// --- Kinds of message boxes

WaitingMessageBox* MessageBoxContainer::showWaitingMessageBox(const std::string& text) {
    return showBox<WaitingMessageBox>(text);
}

StaticMessageBoxImpl* MessageBoxContainer::showCallMessageBox(const std::string& text) {
    return showBox<WaitingMessageBox>(text, MessageBox::kCallTag);
}

NotificationMessageBox* MessageBoxContainer::showNotification(const std::string& text) {
    tutorial::Guide::refuse();
    if (boxParent_) removeStanding<StaticMessageBoxImpl>(*boxParent_);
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
        box->setAnswers("CONFIRM", nullptr, nullptr);
}

void MessageBoxContainer::showNoEnoughMoneyMessageBox(int currencyType, std::function<void()> cancelled) {
    if (currencyType == pb::entity::common::COIN) return showNoEnoughCoinMessageBox();
    if (currencyType != pb::entity::common::DIAMOND) return;
    showNoEnoughDiamondMessageBox(localizedString("NO_ENOUGH_DIAMOND"), [cancelled](Buttons button) {
        if (button == kOk) return routes::pushCharge();
        safeCallFunction(cancelled);
    });
}

void MessageBoxContainer::showLoginExpiredMessageBox() {
    if (auto* const box = showConfirmMessageBox(localizedString("TOKEN_OUT_OF_DATE")))
        box->setAnswers("CONFIRM", nullptr, [](Buttons) { routes::toTitle(); });
}

}  // namespace qorv::panel::message_box
