// The story before and after a battle, told line by line: each tap brings the next one.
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

/// The portrait on one side. Whoever does not speak steps back.
class Avatar : public LayoutWidget<Avatar> {
public:
    static constexpr auto kClass = "panel::conversation::Avatar";
    static void bind(Binding<Avatar>& b) { b.members({BOUND(icon_)}); }
    void onLayoutLoaded() { reset(); }

    /// Away at once.
    void reset();
    void speak(std::uint32_t avatarClassId);
    void listen();
    void leave();

private:
    enum class State { kAway, kListening, kSpeaking } state_ = State::kAway;
    Owned<engine::Sprite> icon_;
};

/// The owner sets what is told, then shows the panel; the reason for which it closes is always the same.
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
    /// Goes on, or closes after the last line.
    void touched();

private:
    using Dialogue = pb::entity::game::campaign_data::Dialog_Information;

    void onEntered() override;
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
