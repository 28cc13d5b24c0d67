#include "scene/equipment/SelectScene.h"

#include "Routes.h"

namespace qorv::scene::equipment {

LAYOUT_CLASS(SelectUi, "enter");

EquipmentDataPtr SelectScene::selectedEquipment() const {
    return list().selection().empty() ? nullptr : list().equipmentForIndex(*list().selection().begin());
}

void SelectScene::onButtonClicked(int button) {
    if (button == SelectUi::kBack) routes::toFormation();
}

}  // namespace qorv::scene::equipment
