// The thumb beside a list: dim at rest, bright while the list scrolls.
#pragma once
#include "engine/Sprite.h"
#include "utility/Binding.h"

namespace qorv::control {

class ScrollBar : public LayoutWidget<ScrollBar> {
public:
    static constexpr auto kClass = "control::ScrollBar";
    static void bind(Binding<ScrollBar>& b) { b.members({BOUND(progressBar_), BOUND(background_)}); }

    void onLayoutLoaded();
    /// How much of the content the view shows; from 1 on, the bar hides.
    void setContentPercent(float ratio);
    /// 0: the top of the content.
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
