#include "scene/equipment/ManageUi.h"

#include "user_data/PlayerData.h"

namespace qorv::scene::equipment {

LAYOUT_CLASS(CatalogFilterControl);
LAYOUT_CLASS(FragmentListItemLayer);
LAYOUT_CLASS(FragmentListView);
LAYOUT_CLASS(ManageUi, "enter", "equip_in", "equip_out", "fragment_in", "fragment_out");

void FragmentListItemLayer::setFragment(const user_data::EquipmentFragmentData& fragment) {
    showFragment(fragment);
    const bool isWeapon = fragment.information().category() == Category::Equipment_Category_WEAPON;
    vocationInfoNode_->setVisible(isWeapon);
}

const user_data::RecordList<user_data::EquipmentFragmentData>& FragmentListView::stacks() {
    return user_data::PlayerData::instance().equipmentFragments();
}

void ManageUi::fillList(CatalogFilter tab) {
    if (tab == kFragments) return fragments().refresh();
    equipments().listAllEquipmentsForCategory(categoryOf(tab));
}

}  // namespace qorv::scene::equipment
