// Popup that explains the rewards for arena ranks. One tab lists the rewards for the first ten ranks, the other tab
// lists those for the player's own rank.
#pragma once
#include "control/ScrollViewWithBar.h"
#include "control/Tabs.h"
#include "panel/message_box/PopupWithMessageBoxes.h"
#include "scene/reward_list/RewardListViews.h"

namespace qorv::scene::arena {

enum TimeRewardCatalog { kRule = 1, kRewardList };

class TimeRewardCatalogFilterControl
    : public control::Tabs<TimeRewardCatalogFilterControl, TimeRewardCatalog,
                           control::RadioMenuWithTouchPriority<TouchPriority::kPopupControls>> {
public:
    static constexpr auto kClass = "scene::arena::TimeRewardCatalogFilterControl";
    static void bind(Binding<TimeRewardCatalogFilterControl>& binding) {
        bindTabs(binding, {{"onRuleActivated", kRule}, {"onRewardListActivated", kRewardList}});
    }
    TimeRewardCatalogFilterControl() : Tabs(kRule) {}
};

class TimeRewardRuleItem : public LayoutWidget<TimeRewardRuleItem, engine::Layer> {
public:
    static constexpr auto kClass = "scene::arena::TimeRewardRuleItem";
    static void bind(Binding<TimeRewardRuleItem>& binding) {
        binding.members({LAYOUT_MEMBER(rankLabel_), LAYOUT_MEMBER(moneyLabel_), LAYOUT_MEMBER(diamondLabel_),
                         LAYOUT_MEMBER(moneyNode_), LAYOUT_MEMBER(diamondNode_)});
    }
    void onLayoutLoaded(unsigned rank);

private:
    Owned<engine::TextLabel> rankLabel_, moneyLabel_, diamondLabel_;
    Owned<engine::Node> moneyNode_, diamondNode_;
};

class TimeRewardRule : public LayoutWidget<TimeRewardRule, engine::Layer> {
public:
    static constexpr auto kClass = "scene::arena::TimeRewardRule";
    static void bind(Binding<TimeRewardRule>& binding) {
        binding.members({LAYOUT_MEMBER(ruleItem1_), LAYOUT_MEMBER(ruleItem2_), LAYOUT_MEMBER(ruleItem3_),
                         LAYOUT_MEMBER(ruleItem4_), LAYOUT_MEMBER(ruleItem5_), LAYOUT_MEMBER(ruleItem6_),
                         LAYOUT_MEMBER(ruleItem7_), LAYOUT_MEMBER(ruleItem8_), LAYOUT_MEMBER(ruleItem9_),
                         LAYOUT_MEMBER(ruleItem10_)});
        binding.widgetClasses<TimeRewardRuleItem>();
    }
    void onLayoutLoaded();

private:
    Owned<TimeRewardRuleItem> ruleItem1_, ruleItem2_, ruleItem3_, ruleItem4_, ruleItem5_, ruleItem6_, ruleItem7_,
        ruleItem8_, ruleItem9_, ruleItem10_;
};

class TimeRewardUi : public panel::message_box::PopupWithMessageBoxes<TimeRewardUi> {
public:
    static constexpr auto kClass = "scene::arena::TimeRewardUi";
    static constexpr auto kLayout = "interface/%s/arena_scene/time_reward_panel";
    static void bind(Binding<TimeRewardUi>& binding) {
        binding.members({LAYOUT_MEMBER(catalogFilterControl_), LAYOUT_MEMBER(rewardListView_),
                         LAYOUT_MEMBER(descriptionLabel_), LAYOUT_MEMBER(bestLabel_), LAYOUT_MEMBER(ruleScrollView_),
                         LAYOUT_MEMBER(rule_)});
        binding.buttonHandlers(&TimeRewardUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<TimeRewardCatalogFilterControl, TimeRewardRule, reward_list::ListView,
                              control::ScrollViewWithBarAndTouchPriority<TouchPriority::kPopupControls>,
                              control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();
    void onEnter() override;
    void refreshWithRank(std::uint32_t rank, std::uint32_t bestRank);

private:
    const char* exitTimeline() const override;
    void onFilterChanged(TimeRewardCatalog tab);

    bool hasRewards_ = false;
    Owned<TimeRewardCatalogFilterControl> catalogFilterControl_;
    Owned<reward_list::ListView> rewardListView_;
    Owned<engine::TextLabel> descriptionLabel_, bestLabel_;
    Owned<control::ScrollViewWithBar> ruleScrollView_;
    Owned<TimeRewardRule> rule_;
};
using TimeRewardPanel = control::popup_panel::DefaultPanel<TimeRewardUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::arena
