#include "control/TouchPriority.h"

#include "utility/Logger.h"

namespace qorv::control {

LAYOUT_CLASS(ControlButtonWithTouchPriority<0>);
LAYOUT_CLASS(ScrollViewWithTouchPriority<0>);

void TouchableContainer::setContentSize(engine::Size size) {
    if (size == contentSize()) return;
    Node::setContentSize(size);
    safeCallFunction(sizeChangedCallback, size);
}

TouchableContainer* ScrollViewOverTouchableContainer::touchableContainer() const {
    auto* const content = dynamic_cast<TouchableContainer*>(container());
    if (!content) {
        LOG_INFO("Cast failed!");
        LOG_FAILED_ASSERTION();
    }
    return content;
}

bool ScrollViewOverTouchableContainer::onTouchBegan(const engine::Touch& touch) {
    if (!isVisible() || !ScrollView::onTouchBegan(touch)) return false;
    if (auto* const content = touchableContainer()) content->beginTouch(touch);
    return true;
}

void ScrollViewOverTouchableContainer::onTouchMoved(const engine::Touch& touch) {
    ScrollView::onTouchMoved(touch);
    auto* const content = touchableContainer();
    if (!content) return;
    if (hasTouchMoved())
        content->cancelTouch();  // the player is scrolling, so this isn't a tap
    else
        content->moveTouch(touch);
}

void ScrollViewOverTouchableContainer::onTouchEnded(const engine::Touch& touch) {
    ScrollView::onTouchEnded(touch);
    if (auto* const content = touchableContainer()) content->endTouch(touch);
}

void ScrollViewOverTouchableContainer::onTouchCancelled(const engine::Touch& touch) {
    ScrollView::onTouchCancelled(touch);
    if (auto* const content = touchableContainer()) content->cancelTouch();
}

bool TouchedTableView::onTouchBegan(const engine::Touch& touch) {
    lastTouchLocation_ = touch.location;
    return TableView::onTouchBegan(touch);
}

void TouchedTableView::onTouchEnded(const engine::Touch& touch) {
    lastTouchLocation_ = touch.location;
    TableView::onTouchEnded(touch);
}

}  // namespace qorv::control
