// Scroll bar of a list. It is dimmed while the list doesn't scroll.
#pragma once
#include "engine/Sprite.h"
#include "utility/Binding.h"

namespace qorv::control {

class ScrollBar : public LayoutWidget<ScrollBar> {
public:
    static constexpr auto kClass = "control::ScrollBar";
    static void bind(Binding<ScrollBar>& b) { b.members({BOUND(progressBar_), BOUND(background_)}); }

    void onLayoutLoaded();
    /// `ratio` is the visible part of the content. The bar is hidden if `ratio` is 1 or more.
    void setContentPercent(float ratio);
    /// `position` is the scroll position, from 0 (top) to 1 (bottom).
    void setContentOffsetPercent(float position);
    void setOpacityForChildren(std::uint8_t opacity);

private:
    void scheduledFadeOut(float);
    void endFade();

    Owned<engine::Sprite> progressBar_;  // the thumb's picture
    Owned<engine::ProgressBar> thumb_;
    Owned<engine::Sprite> background_;
    bool shown_ = true;
    float topY_ = 0;
    float travel_ = 0;
    float thumbHeight_ = 0;
};

}  // namespace qorv::control
