// The seven kinds of message box.
#pragma once
#include "panel/message_box/MessageBox.h"
#include "panel/message_box/MessageBoxLayers.h"
#include "utility/Localization.h"
#include "utility/NodePool.h"
#include "utility/Nodes.h"
#include "utility/Singleton.h"

namespace qorv::panel::message_box {

/// Pool of unused boxes of one kind.
template <class Box>
class MessageBoxPool : public utility::Singleton<MessageBoxPool<Box>>, utility::NodePool<Box> {
    using Pool = utility::NodePool<Box>;

public:
    MessageBoxPool() : Pool(&createNode<Box>) { TRACE_CONSTRUCTION(); }
    ~MessageBoxPool() { TRACE_DESTRUCTION(); }

    engine::Ref<Box> alloc() {
        const bool isKnown = Pool::idle() > 0;
        engine::Ref<Box> box = Pool::alloc();
        LOG_INFO("%s", isKnown ? "(A)从缓冲池中分配" : "(B)从内存中分配");
        if (!box) ASSERTION_LINE();
        return box;
    }
    void free(Box* box) {
        if (Pool::isFull()) return;
        box->reset();
        Pool::free(box);
        LOG_INFO("回收到缓冲池中");
    }
};

/// Base class of the concrete boxes. Loads the layout of `Self`, and returns closed boxes to the pool of their kind.
template <class Self, class Impl>
class PooledMessageBox : public Impl {
public:
    bool init() override { return Impl::initWithLayout(Self::kLayout); }

protected:
    void onReclaim() override { MessageBoxPool<Self>::instance().free(static_cast<Self*>(this)); }
};

/// Box without buttons.
class StaticMessageBoxImpl : public MessageBox {
public:
    bool initWithLayout(const char* layout);
    void setMessage(const std::string& text) { messageLayer_->setMessage(text); }

private:
    Owned<StaticMessageBoxLayer> messageLayer_;
};

/// Box with an OK and a Cancel button. Both close it.
template <class LayerClass>
class MessageBoxWithButtonImpl : public MessageBox, public MessageBoxWithButton {
public:
    bool initWithLayout(const char* layout) {
        messageLayer_ = uniqued_from_object(LayerClass::load(layout));
        if (messageLayer_) messageLayer_->closeBox = [this] { remove(); };
        return MessageBox::init() && takeLayer(messageLayer_.get());
    }
    void setMessage(const std::string& text) { messageLayer_->setMessage(text); }
    void setButton(Buttons button, bool visible, const std::string& title) {
        messageLayer_->setButton(button, visible, title);
    }
    engine::Node* okButton() const { return messageLayer_->okButton(); }
    void setCallback(MessageBoxWithButtonLayer::Callback callback) { messageLayer_->callback = std::move(callback); }
    /// Sets the callback and the titles of both buttons, given by their text keys. If `cancelKey` is null, there is
    /// only an OK button.
    void setAnswers(const char* okKey, const char* cancelKey, MessageBoxWithButtonLayer::Callback callback) {
        setButton(kOk, true, utility::localizedString(okKey));
        setButton(kCancel, cancelKey, cancelKey ? utility::localizedString(cancelKey) : "");
        setCallback(std::move(callback));
    }

    void onEnter() override {
        messageLayer_->answers = !isClosing();
        MessageBox::onEnter();
    }
    void remove() override {
        messageLayer_->answers = false;
        MessageBox::remove();
    }
    void reset() override { messageLayer_->reset(); }

protected:
    Owned<LayerClass> messageLayer_;
};

/// Shown while the game waits for a response.
class WaitingMessageBox : public PooledMessageBox<WaitingMessageBox, StaticMessageBoxImpl> {
public:
    static constexpr auto kLayout = "interface/%s/message_box_panel/waiting_message_box";

    /// Allows the player to close the box with a tap after `seconds`, in case the response never arrives.
    void letGoAfter(float seconds) { scheduleOnce(&WaitingMessageBox::letGo, seconds); }
    void reset() override;
    void onTouchEnded(const engine::Touch&) override;

private:
    void letGo(float) { isLetGo_ = true; }
    bool isLetGo_ = false;
};

/// Disappears after a short time or when it is tapped.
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

/// A tap anywhere counts as OK.
class ConfirmMessageBox : public PooledMessageBox<ConfirmMessageBox, ButtonMessageBox> {
public:
    static constexpr auto kLayout = "interface/%s/message_box_panel/confirm_message_box";
    void onTouchEnded(const engine::Touch&) override { messageLayer_->answer(kOk); }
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

/// Has the touch priority of second-level popups, so all other boxes receive touches first.
class PurchaseConfirmMessageBox
    : public PooledMessageBox<PurchaseConfirmMessageBox, MessageBoxWithButtonImpl<PurchaseConfirmMessageBoxLayer>> {
public:
    static constexpr auto kLayout = "interface/%s/message_box_panel/purchase_confirm_message_box";
    bool init() override;
    void setDisplayParam(const PurchaseConfirmMessageBoxLayer::DisplayParam& shown) {
        messageLayer_->setDisplayParam(shown);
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
