// Shows message boxes for whoever takes it as a further base: scenes, popups and views.
#pragma once
#include "panel/message_box/MessageBoxes.h"

namespace qorv::panel::message_box {

/// Every `show` gives the box that it shows, for the caller to fill, or null when it cannot be made. A caller sets both
/// buttons and the callback. An answered box closes by itself, and none outlives its parent's stay on the stage.
class MessageBoxContainer : public MessageBoxWithButton {
public:
    using Callback = MessageBoxWithButtonLayer::Callback;

    virtual ~MessageBoxContainer() = default;

    MessageBox* getMessageBoxFromContainer() const;
    /// Closes all open ones, except for those of server calls.
    void removeMessageBox();

    WaitingMessageBox* showWaitingMessageBox(const std::string& text);
    /// It stays until its call is answered (panel/ServerCall.h).
    StaticMessageBoxImpl* showCallMessageBox(const std::string& text);
    /// In the place of waiting boxes and earlier notifications.
    NotificationMessageBox* showNotification(const std::string& text);
    ButtonMessageBox* showSystemMessageBox(const std::string& text);
    ButtonMessageBox* showConfirmMessageBox(const std::string& text);
    ButtonMessageBox* showQuestionMessageBox(const std::string& text);
    ChargeRewardMessageBox* showChargeRewardMessageBox(const std::string& text);
    PurchaseConfirmMessageBox* showPurchaseConfirmMessageBox();

    /// After a failed server call: OK sends it again.
    void showRetryMessageBox(const std::string& text, Callback callback, bool showCancel);
    /// With the gifts of the first top-up, while the player has never topped up.
    void showNoEnoughDiamondMessageBox(const std::string& text, Callback callback);
    void showNoEnoughCoinMessageBox();
    /// What the purse lacks; for diamonds with the way to the top-up scene, which the player may not want to take.
    void showNoEnoughMoneyMessageBox(int currencyType, std::function<void()> cancelled = {});
    /// The login has expired: the answer leads to the title.
    void showLoginExpiredMessageBox();

protected:
    /// The parent is not owned; mostly it is the owner itself.
    explicit MessageBoxContainer(engine::Node* parent) : boxParent_(parent) {}

private:
    template <class Box>
    Box* showBox(const std::string& text, int tag = MessageBox::kOpenTag);
    engine::Node* boxParent_;
};

}  // namespace qorv::panel::message_box
