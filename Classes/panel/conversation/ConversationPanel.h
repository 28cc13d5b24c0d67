// Popup with the dialogue before or after a battle. Each tap shows the next line.
#pragma once
#include <google/protobuf/repeated_field.h>

#include <cstdint>

#include "control/popup_panel/DefaultPanel.h"
#include "engine/Sprite.h"
#include "engine/Text.h"

namespace qorv::pb::entity::game::campaign_data {
class Dialog_Information;
}

namespace qorv::panel::conversation {

using DialogueIds = google::protobuf::RepeatedField<std::uint32_t>;

/// Portrait of a character, on the left or right side of the dialogue. It is dimmed while the character on the other
/// side speaks.
class Avatar : public LayoutWidget<Avatar> {
public:
    static constexpr auto kClass = "panel::conversation::Avatar";
    static void bind(Binding<Avatar>& binding) { binding.members({LAYOUT_MEMBER(icon_)}); }
    void onLayoutLoaded() { reset(); }

    /// Hides the portrait immediately, without an animation.
    void reset();
    /// Shows the portrait of the character who is speaking.
    void showSpeaker(std::uint32_t avatarClassId);
    /// Dims the portrait, because the other character is speaking.
    void dim();
    /// Hides the portrait with an animation.
    void hide();

private:
    enum class State { kHidden, kDimmed, kSpeaking } state_ = State::kHidden;
    Owned<engine::Sprite> icon_;
};

/// View of the conversation popup. Call `setDialogues` before the popup is added to a scene. The close reason is always
/// `kFinished`.
class ConversationUi : public control::popup_panel::PopupView<ConversationUi> {
public:
    enum CloseReason { kFinished = 10 };

    static constexpr auto kClass = "panel::conversation::ConversationUi";
    static constexpr auto kLayout = "interface/%s/conversation_panel/conversation_ui";
    static void bind(Binding<ConversationUi>& binding) {
        binding.members({LAYOUT_MEMBER(dialogueLabel_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(leftAvatar_),
                         LAYOUT_MEMBER(rightAvatar_)});
        binding.widgetClasses<Avatar>();
    }
    void onLayoutLoaded();

    void setDialogues(const DialogueIds& dialogueIds);
    /// Called when the player taps the screen. Shows the next line, or closes the popup after the last one.
    void touched();

private:
    using Dialogue = pb::entity::game::campaign_data::Dialog_Information;

    void onEnterAnimationFinished() override;
    void showNextDialogue();
    void showDialogue(const Dialogue& dialogue);
    void showAvatars(const Dialogue& dialogue);
    void close();

    DialogueIds dialogueIds_;
    int nextDialogueIndex_ = 0;
    Owned<engine::TextLabel> dialogueLabel_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<Avatar> leftAvatar_;
    Owned<Avatar> rightAvatar_;
};

class ConversationPanel : public control::popup_panel::DefaultPanel<ConversationUi, TouchPriority::kPopups> {
public:
    void setDialogues(const DialogueIds& dialogueIds) { view()->setDialogues(dialogueIds); }
    bool onTouchBegan(const engine::Touch&) override {
        view()->touched();
        return true;
    }
};

}  // namespace qorv::panel::conversation
