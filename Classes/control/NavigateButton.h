// A door, as the town has them: a button that can be locked, call for attention, and be unlocked before the player's
// eyes.
#pragma once
#include "engine/Button.h"
#include "utility/Binding.h"

namespace qorv::control {

inline constexpr const char* kDoorTimelines[] = {"normal", "highlight", "locked", "notificate", "unlock_anime"};

class NavigateButton : public LayoutWidget<NavigateButton> {
public:
    enum Mode { kNormal, kHighlighted, kLocked, kNotificate };

    static constexpr auto kClass = "scene::town::NavigateButton";

    void onLayoutLoaded() { showMode(); }
    Mode mode() const { return mode_; }
    void setMode(Mode mode);
    /// Under a finger or not; a locked one stays as it is.
    void setPressed(bool pressed);
    /// From the locked look to the normal one, then `unlocked` is told.
    void unlock(std::function<void()> unlocked);

private:
    void showMode();
    Mode mode_ = kNormal;
    Mode released_ = kNormal;  // its look without a finger
};

}  // namespace qorv::control
