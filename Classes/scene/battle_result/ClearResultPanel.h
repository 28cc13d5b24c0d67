// Popup with the total rewards of a sweep, which completes a stage several times without showing the battles.
#pragma once
#include <cstdint>
#include <vector>

#include "control/ScrollViewWithBar.h"
#include "control/popup_panel/DefaultPanel.h"
#include "scene/battle_result/RewardList.h"
#include "utility/NodePool.h"

namespace qorv::scene::battle_result {

/// Content of the popup. It shows two rewards per row, so its height depends on the number of rewards.
class ClearResultContent : public LayoutWidget<ClearResultContent, engine::Layer> {
public:
    static constexpr auto kClass = "scene::battle_result::ClearResultContent";
    static void bind(Binding<ClearResultContent>& binding) {
        binding.members({LAYOUT_MEMBER(titleBlockNode_), LAYOUT_MEMBER(titleLabel_), LAYOUT_MEMBER(rewardTitleNode_),
                         LAYOUT_MEMBER(rewardItemNode_), LAYOUT_MEMBER(experienceLabel_), LAYOUT_MEMBER(coinLabel_)});
    }
    void onLayoutLoaded() { rowHeight_ = rewardItemNode_->contentSize().height; }
    void onEnter() override;

    /// Shows the result of a sweep (auto-completed stage). `Output` is the type of the server's response, which differs
    /// between the main campaign and the campaigns in the activity hub.
    template <class Output>
    void setResult(std::uint32_t campaignClassId, std::uint32_t levelClassId, const Output& output);

private:
    /// Removes the rewards that are still shown from the previous result.
    void clear();
    void adjustHeightOfRewardBlock(float height);
    void addReward(const pb::entity::common::Looted& reward, unsigned index);

    float rowHeight_ = 0;
    std::vector<engine::Ref<RewardItem>> items_;
    utility::NodePool<RewardItem> itemPool_{[] { return RewardItem::load(); }};
    Owned<engine::Node> titleBlockNode_;
    Owned<engine::TextLabel> titleLabel_;
    Owned<engine::Node> rewardTitleNode_;
    Owned<engine::Node> rewardItemNode_;
    Owned<engine::TextLabel> experienceLabel_;
    Owned<engine::TextLabel> coinLabel_;
};

class ClearResultUi : public control::popup_panel::PopupView<ClearResultUi> {
public:
    static constexpr auto kClass = "panel::battle_result::ClearResultUi";
    static constexpr auto kLayout = "interface/%s/battle_result_scene/clear_result_panel";
    static void bind(Binding<ClearResultUi>& binding) {
        binding.members({LAYOUT_MEMBER(scrollView_), LAYOUT_MEMBER(scrollBar_), LAYOUT_MEMBER(content_)});
        binding.buttonHandlers(&ClearResultUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<ClearResultContent,
                              control::ScrollViewWithBarAndTouchPriority<TouchPriority::kPopupControls>,
                              control::ScrollBar, control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();
    /// Shows the result and scrolls to the top.
    template <class Output>
    void setResult(std::uint32_t campaignClassId, std::uint32_t levelClassId, const Output& output) {
        content_->setResult(campaignClassId, levelClassId, output);
        scrollView_->scrollToTop();
    }

private:
    Owned<control::ScrollViewWithBar> scrollView_;
    Owned<control::ScrollBar> scrollBar_;
    Owned<ClearResultContent> content_;
};

using ClearResultPanel = control::popup_panel::DefaultPanel<ClearResultUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::battle_result
