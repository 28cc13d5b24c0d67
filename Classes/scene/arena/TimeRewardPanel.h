// Popup that explains the rewards for arena ranks. One tab lists the rewards for the first ten ranks, the other tab
// lists those for the player's own rank.
#pragma once
#include "control/ScrollViewWithBar.h"
#include "control/Tabs.h"
#include "panel/message_box/PopupWithMessageBoxes.h"
#include "scene/reward_list/RewardListViews.h"

namespace qorv::scene::arena {

enum TimeRewardCatalog { kRule = 1, kRewardList };

class TimeRewardCatalogFilterControl : public control::Tabs<TimeRewardCatalogFilterControl, TimeRewardCatalog,
                                                            control::RadioMenuWithTouchPriority<kPopupControls>> {
public:
    static constexpr auto kClass = "scene::arena::TimeRewardCatalogFilterControl";
    static void bind(Binding<TimeRewardCatalogFilterControl>& b) {
        bindTabs(b, {{"onRuleActivated", kRule}, {"onRewardListActivated", kRewardList}});
    }
    TimeRewardCatalogFilterControl() : Tabs(kRule) {}
};

class TimeRewardRuleItem : public LayoutWidget<TimeRewardRuleItem, engine::Layer> {
public:
    static constexpr auto kClass = "scene::arena::TimeRewardRuleItem";
    static void bind(Binding<TimeRewardRuleItem>& b) {
        b.members(
            {BOUND(rankLabel_), BOUND(moneyLabel_), BOUND(diamondLabel_), BOUND(moneyNode_), BOUND(diamondNode_)});
    }
    void onLayoutLoaded(unsigned rank);

private:
    Owned<engine::TextLabel> rankLabel_, moneyLabel_, diamondLabel_;
    Owned<engine::Node> moneyNode_, diamondNode_;
};

class TimeRewardRule : public LayoutWidget<TimeRewardRule, engine::Layer> {
public:
    static constexpr auto kClass = "scene::arena::TimeRewardRule";
    static void bind(Binding<TimeRewardRule>& b) {
        b.members({BOUND(ruleItem1_), BOUND(ruleItem2_), BOUND(ruleItem3_), BOUND(ruleItem4_), BOUND(ruleItem5_),
                   BOUND(ruleItem6_), BOUND(ruleItem7_), BOUND(ruleItem8_), BOUND(ruleItem9_), BOUND(ruleItem10_)});
        b.embeds<TimeRewardRuleItem>();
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
    static void bind(Binding<TimeRewardUi>& b) {
        b.members({BOUND(catalogFilterControl_), BOUND(rewardListView_), BOUND(descriptionLabel_), BOUND(bestLabel_),
                   BOUND(ruleScrollView_), BOUND(rule_)});
        b.codes(&TimeRewardUi::closeWithReason, {{"onExitButtonClicked", 0}});
        b.embeds<TimeRewardCatalogFilterControl, TimeRewardRule, reward_list::ListView,
                 control::ScrollViewWithBarAndTouchPriority<kPopupControls>, control::Buttons<kPopupControls>>();
    }
    void onLayoutLoaded();
    void onEnter() override;
    void refreshWithRank(std::uint32_t rank, std::uint32_t bestRank);

private:
    const char* exitTimeline() const override;
    void onFilterChanged(TimeRewardCatalog page);

    bool hasRewards_ = false;
    Owned<TimeRewardCatalogFilterControl> catalogFilterControl_;
    Owned<reward_list::ListView> rewardListView_;
    Owned<engine::TextLabel> descriptionLabel_, bestLabel_;
    Owned<control::ScrollViewWithBar> ruleScrollView_;
    Owned<TimeRewardRule> rule_;
};
using TimeRewardPanel = control::popup_panel::DefaultPanel<TimeRewardUi, kPopups>;

}  // namespace qorv::scene::arena
