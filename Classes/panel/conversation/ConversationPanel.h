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
    static void bind(Binding<Avatar>& b) { b.members({BOUND(icon_)}); }
    void onLayoutLoaded() { reset(); }

    /// Hides the portrait immediately, without an animation.
    void reset();
    /// Shows the portrait of a character who is speaking.
    void speak(std::uint32_t avatarClassId);
    /// Dims the portrait, because the other character is speaking.
    void listen();
    /// Hides the portrait with an animation.
    void leave();

private:
    enum class State { kAway, kListening, kSpeaking } state_ = State::kAway;
    Owned<engine::Sprite> icon_;
};

/// View of the popup. Call `setDialogues` before the panel is added to a scene. The close reason is always `kToldAll`.
class ConversationUi : public control::popup_panel::PopupView<ConversationUi> {
public:
    enum CloseReason { kToldAll = 10 };

    static constexpr auto kClass = "panel::conversation::ConversationUi";
    static constexpr auto kLayout = "interface/%s/conversation_panel/conversation_ui";
    static void bind(Binding<ConversationUi>& b) {
        b.members({BOUND(dialogueLabel_), BOUND(nameLabel_), BOUND(leftAvatar_), BOUND(rightAvatar_)});
        b.embeds<Avatar>();
    }
    void onLayoutLoaded();

    void setDialogues(const DialogueIds& dialogueIds);
    /// Shows the next line, or closes the popup after the last one.
    void touched();

private:
    using Dialogue = pb::entity::game::campaign_data::Dialog_Information;

    void onEnterAnimationFinished() override;
    void showNextDialogue();
    void show(const Dialogue& dialogue);
    void showSpeaker(const Dialogue& dialogue);
    void close();

    DialogueIds dialogueIds_;
    int next_ = 0;
    Owned<engine::TextLabel> dialogueLabel_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<Avatar> leftAvatar_;
    Owned<Avatar> rightAvatar_;
};

class ConversationPanel : public control::popup_panel::DefaultPanel<ConversationUi, kPopups> {
public:
    void setDialogues(const DialogueIds& dialogueIds) { view()->setDialogues(dialogueIds); }
    bool onTouchBegan(const engine::Touch&) override {
        view()->touched();
        return true;
    }
};

}  // namespace qorv::panel::conversation
