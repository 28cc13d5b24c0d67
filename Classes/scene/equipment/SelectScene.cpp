#include "scene/equipment/SelectScene.h"

#include "Routes.h"

namespace qorv::scene::equipment {

LAYOUT_CLASS(SelectUi, "enter");

EquipmentDataPtr SelectScene::selectedEquipment() const {
    const std::set<unsigned>& selectedIndexes = list().selection();
    return selectedIndexes.empty() ? nullptr : list().equipmentForIndex(*selectedIndexes.begin());
}

void SelectScene::onButtonClicked(int button) {
    if (button == SelectUi::kBack) routes::toFormation();
}

}  // namespace qorv::scene::equipment
