#include "scene/activity/golden_apple/FriendshipGauge.h"

#include "control/SpriteReplacements.h"

namespace qorv::scene::activity::golden_apple {

LAYOUT_CLASS(HeartIcon, "0", "0to90", "90to100");
LAYOUT_CLASS(FriendshipGaugeControl);

// --- HeartIcon

void HeartIcon::setPercent(float percent) {
    percent_ = percent;
    // The timelines "0" and "90to100" also animate the light effect. After "0to90", set its opacity in code, because it
    // depends on `percent`.
    if (percent == 0) return playTimeline("0");
    if (percent > 90) return playTimeline("90to100");
    playTimeline("0to90", [this] { updateLight(); });
}

void HeartIcon::onEnter() {
    LayoutWidget::onEnter();
    setPercent(percent_);  // restart the animation, which may have been interrupted when the heart left the screen
    updateLight();
}

void HeartIcon::updateLight() { lightEffect_->setOpacity(FriendshipGaugeControl::lightOpacityFromPercent(percent_)); }

// --- FriendshipGaugeControl

void FriendshipGaugeControl::onLayoutLoaded() {
    constexpr unsigned kDigitOverlap = 0;
    currentLabel_ = control::addNumberLabel(*currentLabelNode_, "font/num_08.plist", kDigitOverlap);
    totalLabel_ = control::addNumberLabel(*totalLabelNode_, "font/num_08.plist", kDigitOverlap);
    currentLabel_->setAnchor({1, 0.5f});  // right-aligned, in front of the slash between the numbers
    totalLabel_->setAnchor({0, 0.5f});
    bar_ = uniqued_from_object(control::replaceByProgressBar(progressBar_.get()));
    bar_->setGrowthDirection({0, 1});  // upwards
    setValue(0, 0);
}

void FriendshipGaugeControl::setValue(std::uint32_t points, std::uint32_t maxPoints) {
    const float rawPercent = maxPoints == 0 ? 0 : float(points) / float(maxPoints) * 100;
    const float percent = std::min(rawPercent, 100.0f);
    currentLabel_->setText(std::to_string(points));
    totalLabel_->setText(std::to_string(maxPoints));
    if (!percent_.setIfDifferent(percent)) return;
    bar_->setPercentage(percent);
    lightEffect_->setOpacity(lightOpacityFromPercent(percent));
    heartIcon_->setPercent(percent);
}

std::uint8_t FriendshipGaugeControl::lightOpacityFromPercent(float percent) {
    constexpr float kBrightening = 1.11111f;  // reaches full opacity at 90 percent
    const float opacity = percent * kBrightening * 0.01f * 255;
    return std::uint8_t(std::clamp(opacity, 0.0f, 255.0f));
}

// --- GoddessParticles

void GoddessParticles::restartParticles() {
    particleSystem1_->reset();
    particleSystem2_->reset();
}

void GoddessParticles::updateParticleRate(const Progress& progress) {
    const bool hasFriendship = progress.progress() != 0 && progress.total_intimacy() != 0;
    // Rises from 1 to 3 as the gauge fills. While the gauge is empty, no particles are emitted.
    const float particlesPerSecond =
        hasFriendship ? 2 * float(progress.progress()) / float(progress.total_intimacy()) + 1 : 0;
    particleSystem1_->setRate(particlesPerSecond);
    particleSystem2_->setRate(particlesPerSecond);
}

}  // namespace qorv::scene::activity::golden_apple
