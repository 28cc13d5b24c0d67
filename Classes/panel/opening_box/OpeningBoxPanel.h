// Popup that opens treasure chests. Plays an animation during the server request, then shows the contents.
#pragma once
#include <cstdint>

#include "control/popup_panel/DefaultPanel.h"
#include "panel/item_received/Rewards.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::panel::opening_box {

enum PanelCloseReason { kGivenUp = 10, kOpened = 11 };

/// Opening animation, with a different chest for each kind.
class OpeningBoxAnimationNode : public LayoutWidget<OpeningBoxAnimationNode> {
public:
    static constexpr auto kClass = "panel::opening_box::OpeningBoxAnimationNode";
    /// Calls `finished` when the animation has ended, or immediately if there is none for `classId`.
    void runAnimationForItemClassId(std::uint32_t classId, std::function<void()> finished);
};

class OpeningBoxUi : public control::popup_panel::PopupView<OpeningBoxUi> {
public:
    static constexpr auto kClass = "panel::opening_box::OpeningBoxUi";
    static constexpr auto kLayout = "interface/%s/opening_box_panel/opening_box_ui";
    static void bind(Binding<OpeningBoxUi>& b) {
        b.members({BOUND(boxAnimationNode_)}).embeds<OpeningBoxAnimationNode>();
    }
    void onEnter() override;
    void runAnimationForItemClassId(std::uint32_t classId, std::function<void()> finished) {
        boxAnimationNode_->runAnimationForItemClassId(classId, std::move(finished));
    }
    void hideBox() { boxAnimationNode_->setVisible(false); }

private:
    Owned<OpeningBoxAnimationNode> boxAnimationNode_;
};

class OpeningBoxPanel : public control::popup_panel::DefaultPanel<OpeningBoxUi, kPopups>,
                        public message_box::MessageBoxContainer {
public:
    OpeningBoxPanel() : MessageBoxContainer(this) {}
    /// Opens `count` chests of one kind. Must be called each time before the panel is added to its parent.
    void open(std::uint32_t boxClassId, std::uint32_t count);

private:
    void showLoots(const item_received::Loots& loots);
    bool isPlaying_ = false;
};

}  // namespace qorv::panel::opening_box
