#include "scene/activity/ActionButton.h"

#include "utility/Logger.h"

namespace qorv::scene::activity {

LAYOUT_CLASS(ActionButton, "take", "did_take");

void ActionButton::onLayoutLoaded(unsigned index, ClickedCallback clicked) {
    index_ = index;
    clicked_ = std::move(clicked);
    show();
}

void ActionButton::onEnter() {
    LayoutWidget::onEnter();
    show();
}

void ActionButton::setAvailable(bool available) {
    if (isAvailable_ == available) return;
    isAvailable_ = available;
    show();
    LOG_INFO("index: %d available:%d", int(index_), available);
}

void ActionButton::show() {
    button_->setEnabled(isAvailable_);
    playTimeline(isAvailable_ ? "take" : "did_take");
}

}  // namespace qorv::scene::activity
