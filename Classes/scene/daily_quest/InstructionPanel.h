// Popup that shows the rewards in the daily quest chests. The player selects a chest by tapping the number of points
// needed to open it.
#pragma once
#include "Entity/Game/UserData/DailyTaskBonusGetData.pb.h"
#include "control/IconStrip.h"
#include "control/popup_panel/DefaultPanel.h"
#include "control/tableview/TableList.h"
#include "panel/item_received/Rewards.h"

namespace qorv::scene::daily_quest {

using panel::item_received::Loots;
using pb::entity::common::Looted;

/// Icon that shows the number of points needed to open a chest.
class PointValueIcon : public LayoutWidget<PointValueIcon, control::StripIcon> {
public:
    // There is no `kLayout`, because the layout differs between icons: `InstructionUi` passes the
    // one of each tier to `load`.
    static constexpr auto kClass = "scene::daily_quest::PointValueIcon";
};

// Strip of point values. `InstructionUi` adds one icon per entry of `kTiers` in the same order, so
// the index of the selected icon is also the index of the tier.
class PointValueListScrollView
    : public LayoutWidget<PointValueListScrollView,
                          control::WithTouchPriority<control::IconStrip, TouchPriority::kPopupControls>> {
public:
    static constexpr auto kClass = "scene::daily_quest::PointValueListScrollView";
};

class RewardListItemLayer : public LayoutWidget<RewardListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "scene::daily_quest::RewardListItemLayer";
    static constexpr auto kLayout = "interface/%s/daily_quest_scene/fragment/award_list_item";
    static void bind(Binding<RewardListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_),
                         LAYOUT_MEMBER(descriptionLabel_), LAYOUT_MEMBER(quantityLabel_)});
    }
    void onLayoutLoaded();
    // Falls back step by step: a reward without a description shows its name there, and a count of
    // 0 leaves the quantity blank. A reward without display data is treated as having a count of
    // 0.
    void setLooted(const Looted& reward);

private:
    Owned<engine::Node> background_;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> descriptionLabel_;
    Owned<engine::TextLabel> quantityLabel_;
};

// Shows the rewards of one chest. The rows are set as a shared pointer to constant data, and a
// null pointer stands for a chest without rewards.
class RewardListView : public control::tableview::SharedRowList<RewardListView, RewardListItemLayer, const Loots,
                                                                TouchPriority::kPopupControls> {
public:
    static constexpr auto kClass = "scene::daily_quest::RewardListView";
    static void bind(Binding<RewardListView>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    static void show(RewardListItemLayer& row, const Looted& reward) { row.setLooted(reward); }
};

// Content of the popup. Selecting a point value calls `showRewardsOfTier`, which looks up the
// matching chest in the table and passes its rewards to the list. No request to the server is
// needed for this.
class InstructionUi : public control::popup_panel::PopupView<InstructionUi> {
public:
    static constexpr auto kClass = "scene::daily_quest::InstructionUi";
    static constexpr auto kLayout = "interface/%s/daily_quest_scene/award_detail_ui";
    static void bind(Binding<InstructionUi>& binding) {
        binding.members({LAYOUT_MEMBER(rewardListView_), LAYOUT_MEMBER(pointValueListScrollView_)});
        binding.buttonHandlers(&InstructionUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding
            .widgetClasses<RewardListView, PointValueListScrollView, control::Buttons<TouchPriority::kPopupControls>>();
    }
    /// Returns false if the reward table can't be loaded.
    bool init() override;
    // Sets the selection callback before it selects the first icon, so that this selection can be
    // reported too.
    void onLayoutLoaded();
    void onEnter() override;

private:
    // `tierIndex` must be a valid index into `kTiers`. The chest is found by its required points
    // and not by its position, so the table may be in a different order. If no entry has these
    // points, the list is emptied.
    void showRewardsOfTier(unsigned tierIndex);

    // `init` creates the table empty before the base class is initialized and fills it afterwards.
    // A lookup in between finds an empty table instead of a null pointer. The list's rows share
    // ownership of it.
    std::shared_ptr<pb::entity::game::user_data::DailyTaskBonus::All> bonuses_;
    Owned<RewardListView> rewardListView_;
    Owned<PointValueListScrollView> pointValueListScrollView_;
};

using InstructionPanel = control::popup_panel::DefaultPanel<InstructionUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::daily_quest
