// Popup that lists the treasure chests that other players are sending across the Styx. The player can fight for a chest
// to win part of its contents.
#pragma once
#include "control/NumberLabels.h"
#include "control/popup_panel/DefaultPanel.h"
#include "control/tableview/TableList.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::pb::entity::game::activity {
class StyxTreasureBox;
}

namespace qorv::scene::activity::styx_ferry {

class LootTargetListItemLayer : public LayoutWidget<LootTargetListItemLayer, engine::Layer> {
public:
    enum Code { kRowTapped, kLootTapped };
    static constexpr auto kClass = "scene::activity::styx_ferry::LootTargetListItemLayer";
    static constexpr auto kLayout = "interface/%s/activity_scene/styx_ferry/fragment/player_list_item";
    static void bind(Binding<LootTargetListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(boxIcon_),
                         LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(levelLabel_), LAYOUT_MEMBER(remainTimeLabel_)});
        binding.buttonHandlers(&LootTargetListItemLayer::clickCallback, {{"onLootButtonClicked", kLootTapped}});
        binding.widgetClasses<control::LevelLabel, control::Buttons<TouchPriority::kActivityPopupControls>>();
    }
    std::function<void(int code)> clickCallback;

    void onLayoutLoaded();
    void setTreasureBox(const pb::entity::game::activity::StyxTreasureBox& box);
    void setRemainSeconds(std::uint32_t seconds);

private:
    Owned<engine::Node> background_;
    Owned<engine::Sprite> icon_, boxIcon_;
    Owned<engine::TextLabel> nameLabel_, remainTimeLabel_;
    Owned<control::LevelLabel> levelLabel_;
};

/// List of the chests in `StyxLootTargetList`.
class LootTargetListView : public control::tableview::RowList<LootTargetListView, LootTargetListItemLayer,
                                                              TouchPriority::kActivityPopupControls> {
public:
    static constexpr auto kClass = "scene::activity::styx_ferry::LootTargetListView";
    static void bind(Binding<LootTargetListView>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    void onEnter() override;
    unsigned rowCount() const;
    void showRow(LootTargetListItemLayer& row, unsigned index);

private:
    void scheduledUpdate(float);
};

class LootTargetListUi : public control::popup_panel::PopupView<LootTargetListUi> {
public:
    static constexpr auto kClass = "scene::activity::styx_ferry::LootTargetListUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/styx_ferry/rob_list_ui";
    static void bind(Binding<LootTargetListUi>& binding) {
        binding.members({LAYOUT_MEMBER(scene_), LAYOUT_MEMBER(lootTargetListView_),
                         LAYOUT_MEMBER(freeRefreshButtonNode_), LAYOUT_MEMBER(freeRefreshTimesLabel_),
                         LAYOUT_MEMBER(refreshButtonNode_)});
        binding.buttonHandlers(&LootTargetListUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.handlers({{"onRefreshButtonClicked", &LootTargetListUi::reportRefreshClick}});
        binding.widgetClasses<LootTargetListView, control::Buttons<TouchPriority::kActivityPopupControls>>();
    }
    std::function<void()> refreshCallback;

    void onLayoutLoaded();
    void refresh() { lootTargetListView_->reloadData(); }
    LootTargetListView& list() const { return *lootTargetListView_; }

private:
    void reportRefreshClick() { safeCallFunction(refreshCallback); }

    Owned<engine::Sprite> scene_;
    Owned<LootTargetListView> lootTargetListView_;
    // Not used by the code. The layout shows `refreshButtonNode_` and hides the other two nodes.
    Owned<engine::Node> freeRefreshButtonNode_, refreshButtonNode_;
    Owned<engine::TextLabel> freeRefreshTimesLabel_;
};

/// Panel with the list of chests. It requests the list from the server each time it opens.
class LootTargetListPanel : public control::popup_panel::DefaultPanel<LootTargetListUi, TouchPriority::kActivityPopups>,
                            public panel::message_box::MessageBoxContainer {
public:
    LootTargetListPanel() : MessageBoxContainer(this) {}
    bool init() override;
    void onEnter() override;

private:
    /// Returns whether the activity is still open. If not, shows a message.
    bool checkActivityOpen();
    void onLootTargetListItemClicked(unsigned index, int tappedPart);
    void invokeStyxTreasureBoxList();
    void invokeStyxRob(std::uint32_t playerId);
};

}  // namespace qorv::scene::activity::styx_ferry
