#include "control/NavigateButton.h"

namespace qorv::control {

LAYOUT_CLASS(NavigateButton, kNavigateButtonTimelines);

void NavigateButton::playModeTimeline() { playTimeline(kNavigateButtonTimelines[mode_]); }

void NavigateButton::setMode(Mode mode) {
    if (mode == mode_) return;
    mode_ = mode;
    playModeTimeline();
}

void NavigateButton::setPressed(bool pressed) {
    const bool isPressed = mode_ == kHighlighted;
    if (mode_ == kLocked || pressed == isPressed) return;
    if (pressed) modeBeforePress_ = mode_;
    setMode(pressed ? kHighlighted : modeBeforePress_);
}

void NavigateButton::unlock(std::function<void()> onUnlocked) {
    mode_ = kLocked;  // so that `setPressed` has no effect during the animation
    playTimeline("unlock_anime", [this, onUnlocked] {
        setMode(kNormal);
        safeCallFunction(onUnlocked);
    });
}

}  // namespace qorv::control
