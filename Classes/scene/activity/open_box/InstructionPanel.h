// Popup that lists the possible contents of each kind of treasure chest.
#pragma once
#include "Entity/Common/CommonTypes.pb.h"
#include "control/Icons.h"
#include "control/Tabs.h"
#include "control/popup_panel/DefaultPanel.h"
#include "control/tableview/TableList.h"
#include "panel/item_received/Rewards.h"

namespace qorv::scene::activity::open_box {

enum TreasureBoxCatalog { kWoodenRewards = 1, kBronzeRewards, kSilverRewards, kGoldenRewards };

class RewardListItemLayer : public LayoutWidget<RewardListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "scene::activity::open_box::RewardListItemLayer";
    static constexpr auto kLayout = "interface/%s/activity_scene/open_box/fragment/box_list_item";
    static void bind(Binding<RewardListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(fragmentIcon_),
                         LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(descriptionLabel_)});
        binding.widgetClasses<control::FragmentIcon>();
    }
    void onLayoutLoaded();
    void setLooted(const pb::entity::common::Looted& reward);

private:
    Owned<engine::Node> background_;
    Owned<engine::Sprite> icon_;
    Owned<control::FragmentIcon> fragmentIcon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> descriptionLabel_;
};

class RewardListView
    : public control::tableview::SharedRowList<RewardListView, RewardListItemLayer, const panel::item_received::Loots,
                                               TouchPriority::kPopupControls> {
public:
    static constexpr auto kClass = "scene::activity::open_box::RewardListView";
    static void bind(Binding<RewardListView>& binding) {
        binding.members({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    static void show(RewardListItemLayer& row, const pb::entity::common::Looted& reward) { row.setLooted(reward); }
    void refresh(TreasureBoxCatalog catalog);
};

class CatalogFilterControl : public control::Tabs<CatalogFilterControl, TreasureBoxCatalog,
                                                  control::RadioMenuWithTouchPriority<TouchPriority::kPopupControls>> {
public:
    static constexpr auto kClass = "scene::activity::open_box::CatalogFilterControl";
    static void bind(Binding<CatalogFilterControl>& binding) {
        bindTabs(binding, {{"onWoodenBoxActivated", kWoodenRewards},
                           {"onBronzeBoxActivated", kBronzeRewards},
                           {"onSilverBoxActivated", kSilverRewards},
                           {"onGoldenBoxActivated", kGoldenRewards}});
    }
    CatalogFilterControl() : Tabs(kWoodenRewards) {}
};

class InstructionUi : public control::popup_panel::PopupView<InstructionUi> {
public:
    static constexpr auto kClass = "scene::activity::open_box::InstructionUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/open_box/box_detail_ui";
    static void bind(Binding<InstructionUi>& binding) {
        binding.members({LAYOUT_MEMBER(rewardListView_), LAYOUT_MEMBER(catalogFilterControl_)});
        binding.buttonHandlers(&InstructionUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<RewardListView, CatalogFilterControl, control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();

private:
    Owned<RewardListView> rewardListView_;
    Owned<CatalogFilterControl> catalogFilterControl_;
};

using InstructionPanel = control::popup_panel::DefaultPanel<InstructionUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::activity::open_box
