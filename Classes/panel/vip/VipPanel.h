// Popup that describes the benefits of each VIP level and shows the player's progress to the next one.
#pragma once
#include "control/popup_panel/DefaultPanel.h"
#include "control/tableview/TableList.h"
#include "engine/Sprite.h"
#include "engine/Text.h"

namespace qorv::panel::vip {

class VipIconListItemLayer : public LayoutWidget<VipIconListItemLayer, engine::Layer> {
public:
    static constexpr auto kClass = "scene::charge::VipIconListItemLayer";
    static constexpr auto kLayout = "interface/%s/charge_scene/fragment/vip_icon_list_item";
    static void bind(Binding<VipIconListItemLayer>& binding) { binding.members({LAYOUT_MEMBER(vipLabel_)}); }
    void setIndex(unsigned index);
    void setItemState(control::tableview::Item::State state);

private:
    Owned<engine::TextLabel> vipLabel_;
};

/// List with an icon for each VIP level, starting at level 1.
class VipIconListView
    : public control::tableview::RowList<VipIconListView, VipIconListItemLayer, TouchPriority::kPopupControls> {
public:
    static constexpr auto kClass = "scene::charge::VipIconListView";
    static void bind(Binding<VipIconListView>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    unsigned rowCount() const;
    void showRow(VipIconListItemLayer& layer, unsigned index) { layer.setIndex(index); }
};

class VipUi : public control::popup_panel::PopupView<VipUi> {
public:
    static constexpr auto kClass = "scene::charge::VipUi";
    static constexpr auto kLayout = "interface/%s/charge_scene/vip_ui";
    static void bind(Binding<VipUi>& binding) {
        binding.members({LAYOUT_MEMBER(vipIconListView_), LAYOUT_MEMBER(titleLabel_), LAYOUT_MEMBER(descriptionLabel_),
                         LAYOUT_MEMBER(currentVipLevelLabel_), LAYOUT_MEMBER(vipUpgradeInfoLabel_),
                         LAYOUT_MEMBER(vipChargeMoreLabel_), LAYOUT_MEMBER(nextVipLevelLabel_),
                         LAYOUT_MEMBER(vipProgressBar_)});
        binding.buttonHandlers(&VipUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<VipIconListView, control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();
    void onEnter() override;

private:
    void onVipIconSelectionChanged(unsigned index);
    void refresh();
    void showLevel();
    void showProgress();
    void updateProgress(float) { showProgress(); }

    Owned<VipIconListView> vipIconListView_;
    Owned<engine::TextLabel> titleLabel_;
    Owned<engine::TextLabel> descriptionLabel_;
    Owned<engine::TextLabel> currentVipLevelLabel_;
    Owned<engine::Node> vipUpgradeInfoLabel_;  // parent of the next two labels; hidden at the highest level
    Owned<engine::TextLabel> vipChargeMoreLabel_;
    Owned<engine::TextLabel> nextVipLevelLabel_;
    Owned<engine::Sprite> vipProgressBar_;
    engine::Ref<engine::ProgressBar> progressBar_;  // replaces `vipProgressBar_` at run time
};

using VipPanel = control::popup_panel::DefaultPanel<VipUi, TouchPriority::kPopups>;

}  // namespace qorv::panel::vip
