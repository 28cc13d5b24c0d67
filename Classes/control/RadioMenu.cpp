#include "control/RadioMenu.h"

#include "engine/SystemLog.h"

namespace qorv::control {

LAYOUT_CLASS(RadioMenu);
LAYOUT_CLASS(RadioMenuWithTouchPriority<0>);
namespace {

void show(const engine::Ref<engine::MenuItem>& item, bool selected) {
    if (item) item->setSelected(selected);
}

}  // namespace

void RadioMenu::setSelectedItem(engine::MenuItem* item) {
    show(selectedItem_, false);
    selectedItem_ = item;
    show(selectedItem_, true);
}

bool RadioMenu::onTouchBegan(const engine::Touch& touch) {
    if (touchedItem_ || !canBeTouchedAt(touch.location)) return false;
    engine::MenuItem* const item = itemAt(touch);
    if (!item) return false;
    touchedItem_ = item;
    if (selectedItem_ != item) show(selectedItem_, false);
    show(touchedItem_, true);
    return true;
}

void RadioMenu::onTouchMoved(const engine::Touch& touch) {
    if (!touchedItem_) return ASSERTION_LINE();
    engine::MenuItem* const item = itemAt(touch);
    if (!item || touchedItem_ == item) return;
    show(touchedItem_, false);
    touchedItem_ = item;
    show(touchedItem_, true);
}

void RadioMenu::onTouchEnded(const engine::Touch& touch) {
    if (!touchedItem_) return ASSERTION_LINE();
    engine::MenuItem* const item = itemAt(touch);
    if (item && touchedItem_ != item) return restoreSelection();
    selectedItem_ = std::exchange(touchedItem_, nullptr);
    const engine::Ref<engine::MenuItem> chosen = selectedItem_;
    chosen->activate();
}

void RadioMenu::onTouchCancelled(const engine::Touch&) {
    if (!touchedItem_) return ASSERTION_LINE();
    restoreSelection();
}

void RadioMenu::restoreSelection() {
    show(std::exchange(touchedItem_, nullptr), false);
    show(selectedItem_, true);
}

void RadioMenu::onExit() {
    LayoutWidget::onExit();
    if (touchedItem_) restoreSelection();
}

}  // namespace qorv::control
