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
    auto* const touchable = dynamic_cast<TouchableContainer*>(container());
    if (!touchable) {
        LOG_INFO("Cast failed!");
        ASSERTION_LINE();
    }
    return touchable;
}

bool ScrollViewOverTouchableContainer::onTouchBegan(const engine::Touch& touch) {
    if (!isVisible() || !ScrollView::onTouchBegan(touch)) return false;
    if (auto* const touchable = touchableContainer()) touchable->beginTouch(touch);
    return true;
}

void ScrollViewOverTouchableContainer::onTouchMoved(const engine::Touch& touch) {
    ScrollView::onTouchMoved(touch);
    auto* const touchable = touchableContainer();
    if (!touchable) return;
    if (hasTouchMoved())
        touchable->cancelTouch();
    else
        touchable->moveTouch(touch);
}

void ScrollViewOverTouchableContainer::onTouchEnded(const engine::Touch& touch) {
    ScrollView::onTouchEnded(touch);
    if (auto* const touchable = touchableContainer()) touchable->endTouch(touch);
}

void ScrollViewOverTouchableContainer::onTouchCancelled(const engine::Touch& touch) {
    ScrollView::onTouchCancelled(touch);
    if (auto* const touchable = touchableContainer()) touchable->cancelTouch();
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
