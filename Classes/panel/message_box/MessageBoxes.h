// The seven kinds of message boxes.
#pragma once
#include "panel/message_box/MessageBox.h"
#include "panel/message_box/MessageBoxLayers.h"
#include "utility/Localization.h"
#include "utility/NodePool.h"
#include "utility/Nodes.h"
#include "utility/Singleton.h"

namespace qorv::panel::message_box {

/// Pool that keeps closed message boxes of one kind for reuse.
template <class Box>
class MessageBoxPool : public utility::Singleton<MessageBoxPool<Box>>, utility::NodePool<Box> {
    using Pool = utility::NodePool<Box>;

public:
    MessageBoxPool() : Pool(&createNode<Box>) { TRACE_CONSTRUCTION(); }
    ~MessageBoxPool() { TRACE_DESTRUCTION(); }

    engine::Ref<Box> alloc() {
        const bool isReused = Pool::unusedCount() > 0;
        engine::Ref<Box> box = Pool::alloc();
        LOG_INFO("%s", isReused ? "(A)从缓冲池中分配" : "(B)从内存中分配");
        if (!box) LOG_FAILED_ASSERTION();
        return box;
    }
    void free(Box* box) {
        if (Pool::isFull()) return;  // the box is destroyed when the scene releases it
        box->reset();
        Pool::free(box);
        LOG_INFO("回收到缓冲池中");
    }
};

/// Adds a layout and a pool to the message box class `Impl`. Loads the layout `Self::kLayout`, and returns closed boxes
/// to the pool for `Self`.
template <class Self, class Impl>
class PooledMessageBox : public Impl {
public:
    bool init() override { return Impl::initWithLayout(Self::kLayout); }

protected:
    void onReclaim() override { MessageBoxPool<Self>::instance().free(static_cast<Self*>(this)); }
};

/// Message box without buttons.
class StaticMessageBoxImpl : public MessageBox {
public:
    bool initWithLayout(const char* layout);
    void setMessage(const std::string& text) { messageLayer_->setMessage(text); }

private:
    Owned<StaticMessageBoxLayer> messageLayer_;
};

/// Message box with an OK and a Cancel button. Both buttons close the box.
template <class LayerClass>
class MessageBoxWithButtonImpl : public MessageBox, public MessageBoxWithButton {
public:
    bool initWithLayout(const char* layout) {
        messageLayer_ = uniqued_from_object(LayerClass::load(layout));
        if (messageLayer_) messageLayer_->closeBox = [this] { remove(); };
        return MessageBox::init() && addLayer(messageLayer_.get());
    }
    void setMessage(const std::string& text) { messageLayer_->setMessage(text); }
    void setButton(Buttons button, bool visible, const std::string& title) {
        messageLayer_->setButton(button, visible, title);
    }
    engine::Node* okButton() const { return messageLayer_->okButton(); }
    void setCallback(MessageBoxWithButtonLayer::Callback callback) { messageLayer_->callback = std::move(callback); }
    /// Sets the callback and the button titles. `okKey` and `cancelKey` are the text keys of the titles. If `cancelKey`
    /// is null, the box only has an OK button.
    void setButtons(const char* okKey, const char* cancelKey, MessageBoxWithButtonLayer::Callback callback) {
        setButton(kOk, true, utility::localizedString(okKey));
        setButton(kCancel, cancelKey, cancelKey ? utility::localizedString(cancelKey) : "");
        setCallback(std::move(callback));
    }

    void onEnter() override {
        messageLayer_->buttonsRespond = true;  // re-enables the buttons of a reused box, which `remove` disabled
        MessageBox::onEnter();
    }
    void remove() override {
        messageLayer_->buttonsRespond = false;
        MessageBox::remove();
    }
    void reset() override { messageLayer_->reset(); }

protected:
    Owned<LayerClass> messageLayer_;
};

/// Loading indicator: a message box that is shown while the game waits for a response.
class WaitingMessageBox : public PooledMessageBox<WaitingMessageBox, StaticMessageBoxImpl> {
public:
    static constexpr auto kLayout = "interface/%s/message_box_panel/waiting_message_box";

    /// Lets the player close the box with a tap after `seconds`, in case the response never arrives.
    void allowClosingAfter(float seconds) { scheduleOnce(&WaitingMessageBox::allowClosing, seconds); }
    void reset() override;
    void onTouchEnded(const engine::Touch&) override;

private:
    void allowClosing(float) { canBeClosed_ = true; }
    bool canBeClosed_ = false;
};

/// Short message that disappears automatically, or when the player taps anywhere.
class NotificationMessageBox : public PooledMessageBox<NotificationMessageBox, StaticMessageBoxImpl> {
public:
    static constexpr auto kLayout = "interface/%s/message_box_panel/notification_message_box";
    /// Called when the box starts to disappear.
    std::function<void()> removedCallback;

    void remove() override;
    void reset() override {
        removedCallback = nullptr;
        setPosition({});
    }
    bool onTouchBegan(const engine::Touch& touch) override;

private:
    void onEnterAnimationFinished() override;
    void scheduledRemove(float) { remove(); }
};

using ButtonMessageBox = MessageBoxWithButtonImpl<MessageBoxWithButtonLayer>;

class SystemMessageBox : public PooledMessageBox<SystemMessageBox, ButtonMessageBox> {
public:
    static constexpr auto kLayout = "interface/%s/message_box_panel/system_message_box";
    bool init() override;
};

/// Message box in which a tap anywhere has the same effect as the OK button.
class ConfirmMessageBox : public PooledMessageBox<ConfirmMessageBox, ButtonMessageBox> {
public:
    static constexpr auto kLayout = "interface/%s/message_box_panel/confirm_message_box";
    void onTouchEnded(const engine::Touch&) override { messageLayer_->onButtonClicked(kOk); }
};

class QuestionMessageBox : public PooledMessageBox<QuestionMessageBox, ButtonMessageBox> {
public:
    static constexpr auto kLayout = "interface/%s/message_box_panel/question_message_box";
};

class ChargeRewardMessageBox
    : public PooledMessageBox<ChargeRewardMessageBox, MessageBoxWithButtonImpl<ChargeRewardMessageBoxLayer>> {
public:
    static constexpr auto kLayout = "interface/%s/message_box_panel/charge_reward_message_box";
};

/// Message box that asks the player to confirm a purchase.
class PurchaseConfirmMessageBox
    : public PooledMessageBox<PurchaseConfirmMessageBox, MessageBoxWithButtonImpl<PurchaseConfirmMessageBoxLayer>> {
public:
    static constexpr auto kLayout = "interface/%s/message_box_panel/purchase_confirm_message_box";
    bool init() override;
    void setDisplayParam(const PurchaseConfirmMessageBoxLayer::DisplayParam& displayParam) {
        messageLayer_->setDisplayParam(displayParam);
    }
};

using WaitingMessageBoxPool = MessageBoxPool<WaitingMessageBox>;
using NotificationMessageBoxPool = MessageBoxPool<NotificationMessageBox>;
using SystemMessageBoxPool = MessageBoxPool<SystemMessageBox>;
using ConfirmMessageBoxPool = MessageBoxPool<ConfirmMessageBox>;
using QuestionMessageBoxPool = MessageBoxPool<QuestionMessageBox>;
using ChargeRewardMessageBoxPool = MessageBoxPool<ChargeRewardMessageBox>;
using PurchaseConfirmMessageBoxPool = MessageBoxPool<PurchaseConfirmMessageBox>;

}  // namespace qorv::panel::message_box
