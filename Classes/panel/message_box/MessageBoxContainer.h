#pragma once
#include "panel/message_box/MessageBoxes.h"

namespace qorv::panel::message_box {

/// Mixin for scenes, popups and views that show message boxes. Functions that return a box return null if it couldn't
/// be created. If the box has buttons, the caller must set their titles and the callback, for example with
/// `setButtons`. The box closes when the player taps a button. When the parent node leaves the screen, all boxes are
/// removed. If another scene only covers the current one, the loading indicators of server calls stay, because the
/// calls continue.
class MessageBoxContainer : public MessageBoxWithButton {
public:
    using Callback = MessageBoxWithButtonLayer::Callback;

    virtual ~MessageBoxContainer() = default;

    /// Returns an open message box, or null if there is none. Ignores the loading indicators of server calls.
    MessageBox* getMessageBoxFromContainer() const;
    /// Closes all open boxes except the loading indicators of server calls.
    void removeMessageBox();

    WaitingMessageBox* showWaitingMessageBox(const std::string& text);
    /// Shows a loading indicator that stays open until the server has responded. Only `callServer` should use this
    /// function.
    StaticMessageBoxImpl* showCallMessageBox(const std::string& text);
    /// Shows a short message that disappears automatically. Closes earlier notifications and loading indicators, except
    /// those of server calls.
    NotificationMessageBox* showNotification(const std::string& text);
    ButtonMessageBox* showSystemMessageBox(const std::string& text);
    ButtonMessageBox* showConfirmMessageBox(const std::string& text);
    ButtonMessageBox* showQuestionMessageBox(const std::string& text);
    ChargeRewardMessageBox* showChargeRewardMessageBox(const std::string& text);
    PurchaseConfirmMessageBox* showPurchaseConfirmMessageBox();

    /// Reports that a server call has failed and lets the player retry it. `callback` receives `kOk` if the player
    /// chooses to retry.
    ButtonMessageBox* showRetryMessageBox(const std::string& text, Callback callback, bool showCancel);
    /// Reports that the player doesn't have enough diamonds and offers a top-up. If the player has never paid before,
    /// the box also shows the gifts for the first top-up.
    void showNoEnoughDiamondMessageBox(const std::string& text, Callback callback);
    void showNoEnoughCoinMessageBox();
    /// Reports that the player doesn't have enough of a currency, which must be coins or diamonds. For diamonds, the
    /// box offers to open the top-up scene, and `onCancelled` is called if the player declines.
    void showNoEnoughMoneyMessageBox(int currencyType, std::function<void()> onCancelled = {});
    /// Reports that the login has expired. Returns to the title screen when the player confirms the message.
    void showLoginExpiredMessageBox();

protected:
    /// Message boxes are added to the node `parent`, which is usually this object itself. The node isn't owned.
    explicit MessageBoxContainer(engine::Node* parent) : boxParent_(parent) {}

private:
    template <class Box>
    Box* showBox(const std::string& text, int tag = MessageBox::kOpenTag);
    engine::Node* boxParent_;
};

}  // namespace qorv::panel::message_box
