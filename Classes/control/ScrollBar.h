#pragma once
#include "engine/Sprite.h"
#include "utility/Binding.h"

namespace qorv::control {

/// Scroll bar for a list. It is dimmed while the list isn't scrolling.
class ScrollBar : public LayoutWidget<ScrollBar> {
public:
    static constexpr auto kClass = "control::ScrollBar";
    static void bind(Binding<ScrollBar>& binding) {
        binding.members({LAYOUT_MEMBER(progressBar_), LAYOUT_MEMBER(background_)});
    }

    void onLayoutLoaded();
    /// Sets the size of the thumb. `ratio` is the visible fraction of the content. If it is 1 or more, the bar is
    /// hidden.
    void setContentPercent(float ratio);
    /// Moves the thumb. `position` is the scroll position, from 0 (top) to 1 (bottom).
    void setContentOffsetPercent(float position);
    void setOpacityForChildren(std::uint8_t opacity);

private:
    void fadeOut(float);
    void cancelFadeOut();

    Owned<engine::Sprite> progressBar_;  // placeholder for the thumb; `thumb_` replaces it at run time
    Owned<engine::ProgressBar> thumb_;
    Owned<engine::Sprite> background_;
    bool isNeeded_ = true;  // whether the content is taller than the list
    float thumbTopY_ = 0;   // y coordinate of the thumb at the top of the track
    float thumbRange_ = 0;  // distance that the thumb can move
    float trackHeight_ = 0;
};

}  // namespace qorv::control
