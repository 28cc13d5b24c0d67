#include "control/RadioMenu.h"

#include "engine/SystemLog.h"

namespace qorv::control {

LAYOUT_CLASS(RadioMenu);
LAYOUT_CLASS(RadioMenuWithTouchPriority<0>);
namespace {

/// Shows the item as selected or not selected. The item may be null.
void highlightItem(const engine::Ref<engine::MenuItem>& item, bool highlighted) {
    if (item) item->setSelected(highlighted);
}

}  // namespace

void RadioMenu::setSelectedItem(engine::MenuItem* item) {
    highlightItem(selectedItem_, false);
    selectedItem_ = item;
    highlightItem(selectedItem_, true);
}

bool RadioMenu::onTouchBegan(const engine::Touch& touch) {
    if (touchedItem_ || !canBeTouchedAt(touch.location)) return false;
    engine::MenuItem* const item = itemAt(touch);
    if (!item) return false;
    touchedItem_ = item;
    highlightItem(selectedItem_, false);
    highlightItem(touchedItem_, true);
    return true;
}

void RadioMenu::onTouchMoved(const engine::Touch& touch) {
    if (!touchedItem_) {
        LOG_FAILED_ASSERTION();
        return;
    }
    engine::MenuItem* const item = itemAt(touch);
    if (!item || touchedItem_ == item) return;
    highlightItem(touchedItem_, false);
    touchedItem_ = item;
    highlightItem(touchedItem_, true);
}

void RadioMenu::onTouchEnded(const engine::Touch& touch) {
    if (!touchedItem_) {
        LOG_FAILED_ASSERTION();
        return;
    }
    engine::MenuItem* const item = itemAt(touch);
    // `item` is null if the finger has left the menu. In this case, select the last item that was touched.
    if (item && touchedItem_ != item) return restoreSelection();
    selectedItem_ = std::exchange(touchedItem_, nullptr);
    // Keep the item alive: its callback may select another item or destroy the menu.
    const engine::Ref<engine::MenuItem> activatedItem = selectedItem_;
    activatedItem->activate();
}

void RadioMenu::onTouchCancelled(const engine::Touch&) {
    if (touchedItem_)
        restoreSelection();
    else
        LOG_FAILED_ASSERTION();
}

void RadioMenu::restoreSelection() {
    highlightItem(std::exchange(touchedItem_, nullptr), false);
    highlightItem(selectedItem_, true);
}

void RadioMenu::onExit() {
    LayoutWidget::onExit();
    if (touchedItem_) restoreSelection();
}

}  // namespace qorv::control
