// Popup that opens treasure chests. Plays an animation during the server request, then shows the contents.
#pragma once
#include <cstdint>

#include "control/popup_panel/DefaultPanel.h"
#include "panel/item_received/Rewards.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::panel::opening_box {

enum PanelCloseReason { kCancelled = 10, kOpened = 11 };

/// Animation of a treasure chest being opened. Each kind of chest has its own animation.
class OpeningBoxAnimationNode : public LayoutWidget<OpeningBoxAnimationNode> {
public:
    static constexpr auto kClass = "panel::opening_box::OpeningBoxAnimationNode";
    /// Plays the animation, then calls `onFinished`. If there is no animation for `classId`, calls `onFinished`
    /// immediately.
    void runAnimationForItemClassId(std::uint32_t classId, std::function<void()> onFinished);
};

class OpeningBoxUi : public control::popup_panel::PopupView<OpeningBoxUi> {
public:
    static constexpr auto kClass = "panel::opening_box::OpeningBoxUi";
    static constexpr auto kLayout = "interface/%s/opening_box_panel/opening_box_ui";
    static void bind(Binding<OpeningBoxUi>& binding) {
        binding.members({LAYOUT_MEMBER(boxAnimationNode_)}).widgetClasses<OpeningBoxAnimationNode>();
    }
    void onEnter() override;
    void runAnimationForItemClassId(std::uint32_t classId, std::function<void()> onFinished) {
        boxAnimationNode_->runAnimationForItemClassId(classId, std::move(onFinished));
    }
    void hideBox() { boxAnimationNode_->setVisible(false); }

private:
    Owned<OpeningBoxAnimationNode> boxAnimationNode_;
};

class OpeningBoxPanel : public control::popup_panel::DefaultPanel<OpeningBoxUi, TouchPriority::kPopups>,
                        public message_box::MessageBoxContainer {
public:
    OpeningBoxPanel() : MessageBoxContainer(this) {}
    /// Opens `count` chests of one kind. Call this function each time before adding the panel to its parent.
    void open(std::uint32_t boxClassId, std::uint32_t count);

private:
    void showLoots(const item_received::Loots& loots);
    bool isAnimationPlaying_ = false;
};

}  // namespace qorv::panel::opening_box
