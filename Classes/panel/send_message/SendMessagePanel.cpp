#include "panel/send_message/SendMessagePanel.h"

#include "control/SpriteReplacements.h"
#include "utility/Labels.h"

namespace qorv::panel::send_message {

LAYOUT_CLASS(SendMessageUi);

void SendMessageUi::onLayoutLoaded() {
    sendButton_->setEnabled(false);
    editBox = uniqued_from_object(control::replaceByEditBox(background_.get(), TouchPriority::kPopupControls));
}

void SendMessageUi::onEnter() {
    PopupView::onEnter();
    editBox->setText("");
    sendButton_->setEnabled(false);
    editBox->setDelegate(this);
}

void SendMessageUi::onExit() {
    editBox->setDelegate(nullptr);
    PopupView::onExit();
}

void SendMessageUi::setRecipientName(const std::string& name) {
    constexpr float kMaxNameWidth = 290;
    nameLabel_->setText(elidedText(kMaxNameWidth, name, nameLabel_->font()));
}

void SendMessageUi::setSendButtonText(const std::string& text) {
    for (const auto state :
         {engine::ButtonState::kNormal, engine::ButtonState::kHighlighted, engine::ButtonState::kDisabled})
        sendButton_->setTitle(text, state);
}

void SendMessagePanel::setRecipients(std::uint32_t playerId, const std::string& name) {
    recipientId = playerId;
    view()->setRecipientName(name);
}

}  // namespace qorv::panel::send_message
