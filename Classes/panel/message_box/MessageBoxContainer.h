// Mixin for scenes, popups and views that show message boxes.
#pragma once
#include "panel/message_box/MessageBoxes.h"

namespace qorv::panel::message_box {

/// The functions that return a box return null if it couldn't be created. For a box with buttons, the caller must set
/// both buttons and the callback. The box closes when the player taps a button. All boxes are removed when their parent
/// leaves the stage, except those of server calls.
class MessageBoxContainer : public MessageBoxWithButton {
public:
    using Callback = MessageBoxWithButtonLayer::Callback;

    virtual ~MessageBoxContainer() = default;

    MessageBox* getMessageBoxFromContainer() const;
    /// Closes all open boxes except those of server calls.
    void removeMessageBox();

    WaitingMessageBox* showWaitingMessageBox(const std::string& text);
    /// Shows a waiting box that stays open until the server has responded. Used by panel/ServerCall.h.
    StaticMessageBoxImpl* showCallMessageBox(const std::string& text);
    /// Shows a short message. It replaces open waiting boxes and earlier notifications.
    NotificationMessageBox* showNotification(const std::string& text);
    ButtonMessageBox* showSystemMessageBox(const std::string& text);
    ButtonMessageBox* showConfirmMessageBox(const std::string& text);
    ButtonMessageBox* showQuestionMessageBox(const std::string& text);
    ChargeRewardMessageBox* showChargeRewardMessageBox(const std::string& text);
    PurchaseConfirmMessageBox* showPurchaseConfirmMessageBox();

    /// Offers to retry a failed server call. `callback` receives `kOk` if the player wants to retry.
    void showRetryMessageBox(const std::string& text, Callback callback, bool showCancel);
    /// Offers a top-up because there aren't enough diamonds. If the player has never topped up, also shows the gifts
    /// for the first top-up.
    void showNoEnoughDiamondMessageBox(const std::string& text, Callback callback);
    void showNoEnoughCoinMessageBox();
    /// Reports that the player doesn't have enough coins or diamonds. For diamonds, it offers to open the top-up scene,
    /// and calls `cancelled` if the player declines.
    void showNoEnoughMoneyMessageBox(int currencyType, std::function<void()> cancelled = {});
    /// Reports that the login has expired, then returns to the title screen.
    void showLoginExpiredMessageBox();

protected:
    /// Boxes are added to `parent`, which is usually the object itself. It isn't owned.
    explicit MessageBoxContainer(engine::Node* parent) : boxParent_(parent) {}

private:
    template <class Box>
    Box* showBox(const std::string& text, int tag = MessageBox::kOpenTag);
    engine::Node* boxParent_;
};

}  // namespace qorv::panel::message_box
