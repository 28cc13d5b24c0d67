#include "scene/battle/Gauges.h"

#include <algorithm>
#include <limits>

#include "control/SpriteReplacements.h"

namespace qorv::scene::battle {

LAYOUT_CLASS(LeftMainGaugeControl);
LAYOUT_CLASS(RightMainGaugeControl);
LAYOUT_CLASS(FuryGaugeControl);

float percentOf(std::int64_t value, std::int64_t maximum) {
    if (value <= 0) return 0;
    if (maximum <= 0) return 100;
    return std::clamp(float(value) / float(maximum) * 100, 1.0f, 100.0f);
}

// --- Gauge

void Gauge::replace(engine::Sprite* picture, engine::Point from) {
    bar_ = uniqued_from_object(control::replaceByProgressBar(picture));
    bar_->setMidpoint(from);
    bar_->setPercentage(shown_);
}

void Gauge::jumpTo(float percent) {
    target_ = shown_ = percent;
    bar_->setPercentage(percent);
}

void Gauge::update(float seconds) {
    constexpr float kPercentPerSecond = 100;
    if (shown_ == target_) return;
    shown_ = std::max(target_, shown_ - kPercentPerSecond * seconds);
    bar_->setPercentage(shown_);
}

// --- MainGaugeControl

void MainGaugeControl::onLayoutLoaded() {
    health.replace(healthProgressBar_.get(), corner());
    mana.replace(manaProgressBar_.get(), corner());
}

void MainGaugeControl::onEnter() {
    LayoutWidget::onEnter();
    schedule(&MainGaugeControl::update);
}

void MainGaugeControl::update(float seconds) {
    health.update(seconds);
    mana.update(seconds);
}

// --- FuryGaugeControl

void FuryGaugeControl::onLayoutLoaded() {
    bar_ = uniqued_from_object(control::replaceByProgressBar(progressBar_.get()));
    bar_->setChangeRate({0, 1});
    show(0);
}

void FuryGaugeControl::moveTo(float percent) {
    target_ = percent;
    if (percent < shown_) show(percent);
}

void FuryGaugeControl::jumpTo(float percent) {
    target_ = percent;
    show(percent);
}

void FuryGaugeControl::onEnter() {
    LayoutWidget::onEnter();
    schedule(&FuryGaugeControl::update);
}

void FuryGaugeControl::update(float seconds) {
    constexpr float kPercentPerSecond = 50;
    if (shown_ != target_) show(std::min(target_, shown_ + kPercentPerSecond * seconds));
}

void FuryGaugeControl::show(float percent) {
    constexpr float kFullLight = 90;
    shown_ = percent;
    bar_->setPercentage(percent);
    const auto light = std::uint8_t(std::min(percent / kFullLight, 1.0f) * 255);
    lightEffect1_->setOpacity(light);
    lightEffect2_->setOpacity(light);
    shakeWord(percent >= 100);
}

void FuryGaugeControl::shakeWord(bool shaking) {
    constexpr float kWidth = 2;
    if (shaking == bool(shake_)) return;
    if (!shaking) {
        wordNode_->stopAction(shake_.get());
        shake_ = nullptr;
        return;
    }
    shake_ = engine::shake(std::numeric_limits<float>::infinity(), kWidth);
    wordNode_->runAction(shake_.get());
}

}  // namespace qorv::scene::battle
