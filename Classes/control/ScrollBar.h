#pragma once
#include "engine/Sprite.h"
#include "utility/Binding.h"

namespace qorv::control {

/// Scroll bar for a list. It is dimmed while the list isn't scrolling.
class ScrollBar : public LayoutWidget<ScrollBar> {
public:
    static constexpr auto kClass = "control::ScrollBar";
    static void bind(Binding<ScrollBar>& b) { b.members({BOUND(progressBar_), BOUND(background_)}); }

    void onLayoutLoaded();
    /// Sets the size of the thumb. `ratio` is the visible fraction of the content. If it is 1 or more, the bar is
    /// hidden.
    void setContentPercent(float ratio);
    /// Moves the thumb. `position` is the scroll position, from 0 (top) to 1 (bottom).
    void setContentOffsetPercent(float position);
    void setOpacityForChildren(std::uint8_t opacity);

private:
    void scheduledFadeOut(float);
    void cancelFadeOut();

    Owned<engine::Sprite> progressBar_;  // picture of the thumb
    Owned<engine::ProgressBar> thumb_;
    Owned<engine::Sprite> background_;
    bool isNeeded_ = true;
    float topY_ = 0;
    float thumbRange_ = 0;
    float trackHeight_ = 0;
};

}  // namespace qorv::control
