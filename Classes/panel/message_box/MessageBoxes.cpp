#include "panel/message_box/MessageBoxes.h"

namespace qorv::panel::message_box {

bool StaticMessageBoxImpl::initWithLayout(const char* layout) {
    messageLayer_ = uniqued_from_object(StaticMessageBoxLayer::load(layout));
    return MessageBox::init() && addLayer(messageLayer_.get());
}

// --- WaitingMessageBox

void WaitingMessageBox::reset() {
    unschedule(&WaitingMessageBox::allowClosing);
    canBeClosed_ = false;
}

void WaitingMessageBox::onTouchEnded(const engine::Touch&) {
    if (canBeClosed_) remove();
}

// --- NotificationMessageBox

void NotificationMessageBox::onEnterAnimationFinished() {
    constexpr float kSecondsShown = 1.5f;
    scheduleOnce(&NotificationMessageBox::scheduledRemove, kSecondsShown);
}

void NotificationMessageBox::remove() {
    if (isClosing()) return;
    unschedule(&NotificationMessageBox::scheduledRemove);
    const auto callback = removedCallback;  // a copy, because `remove` may reset this box
    PooledMessageBox::remove();
    safeCallFunction(callback);
}

bool NotificationMessageBox::onTouchBegan(const engine::Touch&) {
    if (isClosing()) return false;
    remove();
    return true;
}

// --- SystemMessageBox and PurchaseConfirmMessageBox

bool SystemMessageBox::init() {
    if (!PooledMessageBox::init()) return false;
    setButton(kCancel, false, "");
    return true;
}

bool PurchaseConfirmMessageBox::init() {
    if (!PooledMessageBox::init()) return false;
    // The buttons have the priority `kSecondPopupControls`. With the default priority of message boxes, the box would
    // receive all touches before its buttons and block them.
    setTouchPriority(TouchPriority::kSecondPopups);
    return true;
}

}  // namespace qorv::panel::message_box
