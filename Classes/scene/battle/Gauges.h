// Health and mana of a side's active hero, and the fury of his team.
#pragma once
#include "engine/Action.h"
#include "engine/Sprite.h"
#include "utility/Binding.h"

namespace qorv::scene::battle {

/// Sums of a battle can leave their bounds; only what is shown is limited. What is not quite empty stays visible.
float percentOf(std::int64_t value, std::int64_t maximum);

/// A bar that falls slowly and rises at once.
class Gauge {
public:
    /// Takes the place of the picture of a full bar, and fills from that side of it.
    void replace(engine::Sprite* picture, engine::Point from);
    void moveTo(float percent) { target_ = percent; }
    void jumpTo(float percent);
    void update(float seconds);

private:
    Owned<engine::ProgressBar> bar_;
    float target_ = 0;
    float shown_ = 0;
};

class MainGaugeControl : public LayoutWidget<MainGaugeControl> {
public:
    static constexpr auto kClass = "scene::battle::MainGaugeControl";
    static void bind(Binding<MainGaugeControl>& b) { b.members({BOUND(healthProgressBar_), BOUND(manaProgressBar_)}); }
    void onLayoutLoaded();
    void onEnter() override;

    Gauge health;
    Gauge mana;

protected:
    /// From where both bars fill.
    virtual engine::Point corner() const { return {0, 0}; }

private:
    void update(float seconds);
    Owned<engine::Sprite> healthProgressBar_;  // the pictures of full ones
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
    engine::Point corner() const override { return {1, 0}; }
};

/// Rises slowly and falls at once. It lights up as it fills, and its word shakes while it is full.
class FuryGaugeControl : public LayoutWidget<FuryGaugeControl> {
public:
    static constexpr auto kClass = "scene::battle::FuryGaugeControl";
    static void bind(Binding<FuryGaugeControl>& b) {
        b.members({BOUND(lightEffect1_), BOUND(lightEffect2_), BOUND(progressBar_), BOUND(wordNode_)});
    }
    void onLayoutLoaded();
    void moveTo(float percent);
    void jumpTo(float percent);
    void onEnter() override;

private:
    void update(float seconds);
    void show(float percent);
    void shakeWord(bool shaking);

    Owned<engine::Sprite> lightEffect1_;
    Owned<engine::Sprite> lightEffect2_;
    Owned<engine::Sprite> progressBar_;  // the picture of a full one
    Owned<engine::Node> wordNode_;
    Owned<engine::ProgressBar> bar_;
    engine::Ref<engine::Action> shake_;  // while it shakes
    float target_ = 0;
    float shown_ = 0;
};

}  // namespace qorv::scene::battle
