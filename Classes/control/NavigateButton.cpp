#include "control/NavigateButton.h"

namespace qorv::control {

LAYOUT_CLASS(NavigateButton, kDoorTimelines);

void NavigateButton::showMode() { run(kDoorTimelines[mode_]); }

void NavigateButton::setMode(Mode mode) {
    if (mode == mode_) return;
    mode_ = mode;
    showMode();
}

void NavigateButton::setPressed(bool pressed) {
    if (mode_ == kLocked || pressed == (mode_ == kHighlighted)) return;
    if (pressed) released_ = mode_;
    setMode(pressed ? kHighlighted : released_);
}

void NavigateButton::unlock(std::function<void()> unlocked) {
    mode_ = kLocked;
    run("unlock_anime", [this, unlocked] {
        setMode(kNormal);
        safeCallFunction(unlocked);
    });
}

}  // namespace qorv::control
