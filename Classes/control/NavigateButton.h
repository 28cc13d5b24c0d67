#pragma once
#include "engine/Button.h"
#include "utility/Binding.h"

namespace qorv::control {

/// The button's timelines: one for each `NavigateButton::Mode`, then the animation that plays when the feature is
/// unlocked.
inline constexpr const char* kNavigateButtonTimelines[] = {"normal", "highlight", "locked", "notificate",
                                                           "unlock_anime"};

/// Button that opens a feature of the game, for example in the town. It can be locked, show a notification, and play an
/// animation when the feature is unlocked.
class NavigateButton : public LayoutWidget<NavigateButton> {
public:
    enum Mode { kNormal, kHighlighted, kLocked, kNotification };

    static constexpr auto kClass = "scene::town::NavigateButton";

    void onLayoutLoaded() { playModeTimeline(); }
    Mode mode() const { return mode_; }
    void setMode(Mode mode);
    /// Shows the button as pressed, or restores its previous mode. Has no effect on a locked button.
    void setPressed(bool pressed);
    /// Plays the unlock animation, then changes the mode to `kNormal` and calls `onUnlocked`.
    void unlock(std::function<void()> onUnlocked);

private:
    void playModeTimeline();
    Mode mode_ = kNormal;
    Mode modeBeforePress_ = kNormal;  // mode to restore when the finger is lifted
};

}  // namespace qorv::control
