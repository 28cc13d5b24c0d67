#include "scene/activity/ActionButton.h"

#include "utility/Logger.h"

namespace qorv::scene::activity {

LAYOUT_CLASS(ActionButton, "take", "did_take");

void ActionButton::onLayoutLoaded(unsigned index, ClickedCallback clickedCallback) {
    index_ = index;
    clickedCallback_ = std::move(clickedCallback);
    updateAppearance();
}

void ActionButton::onEnter() {
    LayoutWidget::onEnter();
    updateAppearance();  // restart the animation, which may have been interrupted when the button left the screen
}

void ActionButton::setAvailable(bool available) {
    if (isAvailable_ == available) return;
    isAvailable_ = available;
    updateAppearance();
    LOG_INFO("index: %d available:%d", int(index_), available);
}

void ActionButton::updateAppearance() {
    button_->setEnabled(isAvailable_);
    playTimeline(isAvailable_ ? "take" : "did_take");
}

}  // namespace qorv::scene::activity
