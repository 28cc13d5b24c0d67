#include "scene/equipment/SelectScene.h"

#include "Routes.h"

namespace qorv::scene::equipment {

LAYOUT_CLASS(SelectUi, "enter");

void SelectUi::onLayoutLoaded() {
    finishLayout(listView_);
    listView_->setOperationMode(control::tableview::kSingleSelect);
    confirmButton_->setEnabled(false);
}

void SelectUi::onEnter() {
    LayoutWidget::onEnter();
    run("enter");
}

bool SelectScene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->list().selectionChangedCallback = [this] { onSelectionChanged(); };
    return true;
}

EquipmentDataPtr SelectScene::selectedEquipment() const {
    const EquipListView& list = mainUi_->list();
    return list.selection().empty() ? nullptr : list.equipmentForIndex(*list.selection().begin());
}

void SelectScene::onButtonClicked(int button) {
    if (button == SelectUi::kBack) routes::toFormation();
}

void SelectScene::onSelectionChanged() { mainUi_->confirmButton()->setEnabled(selectedEquipment() != nullptr); }

}  // namespace qorv::scene::equipment
