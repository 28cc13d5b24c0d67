// Gauges in the battle scene: health and mana of the active hero on each side, and the fury of each team.
#pragma once
#include "engine/Action.h"
#include "engine/Sprite.h"
#include "utility/Binding.h"

namespace qorv::scene::battle {

/// Returns `value` as a percentage of `maximum` for display in a gauge. The values can exceed their limits during a
/// battle, so the result is clamped to the range from 0 to 100. For positive values it is at least 1, so that the gauge
/// doesn't look empty.
float percentOf(std::int64_t value, std::int64_t maximum);

/// Bar that decreases gradually, but increases immediately.
class Gauge {
public:
    /// Replaces `fullBar`, the sprite of a full bar, with a progress bar. `fillOrigin` is the end from which the bar
    /// fills: (0, 0) means left, (1, 0) means right.
    void createProgressBar(engine::Sprite* fullBar, engine::Point fillOrigin);
    /// Sets the target value, which `update` approaches gradually.
    void animateTo(float percent) { targetPercent_ = percent; }
    /// Shows the value without an animation.
    void jumpTo(float percent);
    void update(float seconds);

private:
    Owned<engine::ProgressBar> bar_;
    float targetPercent_ = 0;
    float displayedPercent_ = 0;
};

class MainGaugeControl : public LayoutWidget<MainGaugeControl> {
public:
    static constexpr auto kClass = "scene::battle::MainGaugeControl";
    static void bind(Binding<MainGaugeControl>& binding) {
        binding.members({LAYOUT_MEMBER(healthProgressBar_), LAYOUT_MEMBER(manaProgressBar_)});
    }
    void onLayoutLoaded();
    void onEnter() override;

    Gauge health;
    Gauge mana;

protected:
    /// Returns the end from which the bars fill: (0, 0) means left, (1, 0) means right.
    virtual engine::Point fillOrigin() const { return {0, 0}; }

private:
    void update(float seconds);
    // Sprites of full bars. `onLayoutLoaded` replaces them with progress bars.
    Owned<engine::Sprite> healthProgressBar_;
    Owned<engine::Sprite> manaProgressBar_;
};

class LeftMainGaugeControl : public LayoutWidget<LeftMainGaugeControl, MainGaugeControl> {
public:
    static constexpr auto kClass = "scene::battle::LeftMainGaugeControl";
};

class RightMainGaugeControl : public LayoutWidget<RightMainGaugeControl, MainGaugeControl> {
public:
    static constexpr auto kClass = "scene::battle::RightMainGaugeControl";

protected:
    engine::Point fillOrigin() const override { return {1, 0}; }
};

/// Gauge that increases gradually, but decreases immediately. It glows brighter as it fills, and its text shakes while
/// it is full.
class FuryGaugeControl : public LayoutWidget<FuryGaugeControl> {
public:
    static constexpr auto kClass = "scene::battle::FuryGaugeControl";
    static void bind(Binding<FuryGaugeControl>& binding) {
        binding.members({LAYOUT_MEMBER(lightEffect1_), LAYOUT_MEMBER(lightEffect2_), LAYOUT_MEMBER(progressBar_),
                         LAYOUT_MEMBER(wordNode_)});
    }
    void onLayoutLoaded();
    /// Sets the value to display. Increases are animated; decreases take effect immediately.
    void animateTo(float percent);
    /// Shows the value without an animation.
    void jumpTo(float percent);
    void onEnter() override;

private:
    void update(float seconds);
    void showPercent(float percent);
    void setWordShaking(bool isShaking);

    Owned<engine::Sprite> lightEffect1_;
    Owned<engine::Sprite> lightEffect2_;
    Owned<engine::Sprite> progressBar_;  // sprite of a full bar; replaced with `bar_` at run time
    Owned<engine::Node> wordNode_;
    Owned<engine::ProgressBar> bar_;
    engine::Ref<engine::Action> shakeAction_;  // null while the text isn't shaking
    float targetPercent_ = 0;
    float displayedPercent_ = 0;
};

}  // namespace qorv::scene::battle
