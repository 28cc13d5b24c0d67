/*
 * Animates the battle's gauges frame by frame. Each gauge keeps a target and a displayed
 * percentage: callers set the target, and the scheduled `update` moves the displayed value towards
 * it at a fixed speed. Health and mana fall gradually and fury rises gradually, while the opposite
 * direction takes effect at once. The progress bars replace sprites from the layout, so they exist
 * only after `onLayoutLoaded`.
 */
#include "scene/battle/Gauges.h"

#include <algorithm>
#include <limits>

#include "control/SpriteReplacements.h"

namespace qorv::scene::battle {

LAYOUT_CLASS(LeftMainGaugeControl);
LAYOUT_CLASS(RightMainGaugeControl);
LAYOUT_CLASS(FuryGaugeControl);

float percentOf(std::int64_t value, std::int64_t maximum) {
    // Checked before the maximum, so 0 of 0 is an empty gauge and not a full one.
    if (value <= 0) return 0;
    if (maximum <= 0) return 100;
    // For example, 1 of 1000 is 0.1 percent and is raised to 1, while 1500 of 1000 is lowered to
    // 100. Converting to `float` first avoids an integer division, which would give 0 for any
    // value below the maximum.
    return std::clamp(float(value) / float(maximum) * 100, 1.0f, 100.0f);
}

// --- Gauge

void Gauge::createProgressBar(engine::Sprite* fullBar, engine::Point fillOrigin) {
    bar_ = uniqued_from_object(control::replaceByProgressBar(fullBar));
    bar_->setMidpoint(fillOrigin);
    bar_->setPercentage(displayedPercent_);
}

void Gauge::jumpTo(float percent) {
    targetPercent_ = displayedPercent_ = percent;
    bar_->setPercentage(percent);
}

void Gauge::update(float seconds) {
    constexpr float kPercentPerSecond = 100;
    // The exact comparison works because `max` below returns the target itself at the end of the
    // movement.
    if (displayedPercent_ == targetPercent_) return;
    // The bar falls gradually, but rises immediately: `max` selects any target above the displayed value.
    displayedPercent_ = std::max(targetPercent_, displayedPercent_ - kPercentPerSecond * seconds);
    bar_->setPercentage(displayedPercent_);
}

// --- MainGaugeControl

void MainGaugeControl::onLayoutLoaded() {
    health.createProgressBar(healthProgressBar_.get(), fillOrigin());
    mana.createProgressBar(manaProgressBar_.get(), fillOrigin());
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
    constexpr engine::Point kVertical{0, 1};
    bar_->setGrowthDirection(kVertical);
    showPercent(0);
}

void FuryGaugeControl::animateTo(float percent) {
    targetPercent_ = percent;
    if (percent < displayedPercent_) showPercent(percent);  // falls immediately; `update` animates a rise
}

void FuryGaugeControl::jumpTo(float percent) {
    targetPercent_ = percent;
    showPercent(percent);
}

void FuryGaugeControl::onEnter() {
    LayoutWidget::onEnter();
    schedule(&FuryGaugeControl::update);
}

void FuryGaugeControl::update(float seconds) {
    constexpr float kPercentPerSecond = 50;
    if (displayedPercent_ == targetPercent_) return;
    // `min` stops the rise exactly at the target. From 20 to 60, a frame of 0.1 seconds shows 25.
    showPercent(std::min(targetPercent_, displayedPercent_ + kPercentPerSecond * seconds));
}

void FuryGaugeControl::showPercent(float percent) {
    constexpr float kFullBrightnessPercent = 90;
    displayedPercent_ = percent;
    bar_->setPercentage(percent);
    const float brightness = std::min(percent / kFullBrightnessPercent, 1.0f);
    // At 45 percent the brightness is 0.5 and the opacity 127. From 90 percent on it stays at 255,
    // which the limit of 1 keeps within 8 bits.
    const auto opacity = std::uint8_t(brightness * 255);
    lightEffect1_->setOpacity(opacity);
    lightEffect2_->setOpacity(opacity);
    const bool isFull = percent >= 100;
    setWordShaking(isFull);
}

void FuryGaugeControl::setWordShaking(bool isShaking) {
    const bool wasShaking = shakeAction_ != nullptr;
    // `showPercent` calls this for each displayed value, so an unchanged state must not start a
    // second action on top of the running one.
    if (isShaking == wasShaking) return;
    if (!isShaking) {
        wordNode_->stopAction(shakeAction_.get());
        shakeAction_ = nullptr;
        return;
    }
    constexpr float kUntilStopped = std::numeric_limits<float>::infinity(), kMaxOffset = 2;
    // The action never ends by itself, so the reference is kept to stop it later. It also serves
    // as the record that the text is shaking.
    shakeAction_ = engine::shake(kUntilStopped, kMaxOffset);
    wordNode_->runAction(shakeAction_.get());
}

}  // namespace qorv::scene::battle
