// Popup in which the player enters text, for example a message to another player or feedback about the game.
#pragma once
#include "control/popup_panel/DefaultPanel.h"
#include "engine/EditBox.h"
#include "engine/Sprite.h"
#include "engine/Text.h"

namespace qorv::panel::send_message {

/// View of `SendMessagePanel`. The text is cleared each time the popup opens. The send button is disabled while the
/// text is empty.
class SendMessageUi : public control::popup_panel::PopupView<SendMessageUi>, private engine::EditBoxDelegate {
public:
    enum PanelCloseReason { kExit, kSend };

    static constexpr auto kClass = "panel::send_message::SendMessageUi";
    static constexpr auto kLayout = "interface/%s/send_message_panel/send_message_ui";
    static void bind(Binding<SendMessageUi>& binding) {
        binding.members({LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(background_), LAYOUT_MEMBER(sendButton_)});
        binding.buttonHandlers(&SendMessageUi::closeWithReason,
                               {{"onExitButtonClicked", kExit}, {"onSendButtonClicked", kSend}});
        binding.widgetClasses<control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();
    void onEnter() override;
    void onExit() override;

    void setRecipientName(const std::string& name);
    void setSendButtonText(const std::string& text);
    void setMaxLength(unsigned length) { editBox->setMaxLength(length); }

    Owned<engine::EditBox> editBox;

private:
    void onTextChanged(engine::EditBox*, const std::string& text) override { sendButton_->setEnabled(!text.empty()); }
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::Sprite> background_;
    Owned<engine::Button> sendButton_;
};

/// Popup in which the player writes a message. After it has closed with `kSend`, the caller can read `recipientId` and
/// `text()`.
class SendMessagePanel : public control::popup_panel::DefaultPanel<SendMessageUi, TouchPriority::kPopups> {
public:
    void setRecipients(std::uint32_t playerId, const std::string& name);
    void setTitle(const std::string& text) { view()->setRecipientName(text); }
    void setSendButtonText(const std::string& text) { view()->setSendButtonText(text); }
    void setMaxLength(unsigned length) { view()->setMaxLength(length); }
    const std::string& text() const { return view()->editBox->text(); }

    std::uint32_t recipientId = 0;
};

}  // namespace qorv::panel::send_message
