// View of the equipment scene. It has tabs for weapons, armour, accessories and equipment fragments.
#pragma once
#include "control/FragmentList.h"
#include "control/Tabs.h"
#include "scene/TwoListsUi.h"
#include "scene/equipment/EquipList.h"

namespace qorv::scene::equipment {

enum CatalogFilter { kWeapons, kArmours, kAccessories, kFragments };

class CatalogFilterControl : public control::Tabs<CatalogFilterControl, CatalogFilter> {
public:
    static constexpr auto kClass = "scene::equipment::CatalogFilterControl";
    static void bind(Binding<CatalogFilterControl>& binding) {
        bindTabs(binding, {{"onListWeaponActivated", kWeapons},
                           {"onListArmorActivated", kArmours},
                           {"onListAccessoryActivated", kAccessories},
                           {"onListFragmentActivated", kFragments}});
    }
    CatalogFilterControl() : Tabs(kWeapons) {}
};

class FragmentListItemLayer : public control::FragmentRow<FragmentListItemLayer> {
public:
    static constexpr auto kClass = "scene::equipment::FragmentListItemLayer";
    static constexpr auto kLayout = "interface/%s/equipment_scene/fragment/fragment_list_item";
    static void bind(Binding<FragmentListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(vocationInfoNode_)});
        bindFragment(binding);
    }
    void setFragment(const user_data::EquipmentFragmentData& fragment);

private:
    Owned<engine::Node> vocationInfoNode_;  // only visible for weapons
};

class FragmentListView
    : public control::FragmentList<FragmentListView, FragmentListItemLayer, user_data::EquipmentFragmentData> {
public:
    static constexpr auto kClass = "scene::equipment::FragmentListView";
    static const user_data::RecordList<user_data::EquipmentFragmentData>& stacks();
};

class ManageUi : public TwoListsUi<ManageUi, CatalogFilterControl, EquipListView, FragmentListView> {
public:
    enum Button { kSell, kFormation, kExit };

    static constexpr auto kClass = "scene::equipment::ManageUi";
    static constexpr auto kLayout = "interface/%s/equipment_scene/manage_ui";
    static constexpr ListTimelines kListTimelines{"equip_in", "fragment_in", "equip_out", "fragment_out"};
    static void bind(Binding<ManageUi>& binding) {
        binding.buttonHandlers(&ManageUi::buttonCallback, {{"onSellButtonClicked", kSell},
                                                           {"onGotoFormationButtonClicked", kFormation},
                                                           {"onExitButtonClicked", kExit}});
        bindLists(binding, "equipListView_", "fragmentListView_", "catalogFilterControl_");
    }
    static bool showsSecondList(CatalogFilter tab) { return tab == kFragments; }

    EquipListView& equipments() const { return firstList(); }
    FragmentListView& fragments() const { return secondList(); }
    void fillList(CatalogFilter tab);
    /// Updates the fragments after a piece of equipment is assembled from them. The equipment lists don't need an
    /// update, because they are filled whenever their tab is shown.
    void refreshForAssembled(std::uint32_t equipmentClassId) { fragments().refreshForClassId(equipmentClassId); }
};

/// Returns the equipment category that a tab lists. Not valid for `kFragments`. The categories have the same order as
/// their tabs, but start at 1.
constexpr Category categoryOf(CatalogFilter tab) { return Category(tab + 1); }

}  // namespace qorv::scene::equipment
