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
    show(chosen_, false);
    chosen_ = item;
    show(chosen_, true);
}

bool RadioMenu::onTouchBegan(const engine::Touch& touch) {
    if (tracked_ || !canBeTouchedAt(touch.location)) return false;
    engine::MenuItem* const item = itemAt(touch);
    if (!item) return false;
    tracked_ = item;
    if (chosen_ != item) show(chosen_, false);
    show(tracked_, true);
    return true;
}

void RadioMenu::onTouchMoved(const engine::Touch& touch) {
    if (!tracked_) return ASSERTION_LINE();
    engine::MenuItem* const item = itemAt(touch);
    if (!item || tracked_ == item) return;
    show(tracked_, false);
    tracked_ = item;
    show(tracked_, true);
}

void RadioMenu::onTouchEnded(const engine::Touch& touch) {
    if (!tracked_) return ASSERTION_LINE();
    engine::MenuItem* const item = itemAt(touch);
    if (item && tracked_ != item) return backToChosen();
    chosen_ = std::exchange(tracked_, nullptr);
    const engine::Ref<engine::MenuItem> chosen = chosen_;
    chosen->activate();
}

void RadioMenu::onTouchCancelled(const engine::Touch&) {
    if (!tracked_) return ASSERTION_LINE();
    backToChosen();
}

void RadioMenu::backToChosen() {
    show(std::exchange(tracked_, nullptr), false);
    show(chosen_, true);
}

void RadioMenu::onExit() {
    LayoutWidget::onExit();
    if (tracked_) backToChosen();
}

}  // namespace qorv::control
