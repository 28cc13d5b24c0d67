#include "scene/activity/golden_apple/FriendshipGauge.h"

#include "control/SpriteReplacements.h"

namespace qorv::scene::activity::golden_apple {

LAYOUT_CLASS(HeartIcon, "0", "0to90", "90to100");
LAYOUT_CLASS(FriendshipGaugeControl);

int optionOf(Godness godness) { return pb::entity::game::activity::Hera + int(godness); }

// --- HeartIcon

void HeartIcon::setPercent(float percent) {
    percent_ = percent;
    if (percent == 0) return playTimeline("0");
    if (percent > 90) return playTimeline("90to100");
    playTimeline("0to90", [this] { lightUp(); });
}

void HeartIcon::onEnter() {
    LayoutWidget::onEnter();
    setPercent(percent_);
    lightUp();
}

void HeartIcon::lightUp() { lightEffect_->setOpacity(FriendshipGaugeControl::lightOpacityFromPercent(percent_)); }

// --- FriendshipGaugeControl

void FriendshipGaugeControl::onLayoutLoaded() {
    currentLabel_ = control::addNumberLabel(*currentLabelNode_, "font/num_08.plist", 0);
    totalLabel_ = control::addNumberLabel(*totalLabelNode_, "font/num_08.plist", 0);
    currentLabel_->setAnchor({1, 0.5f});  // right-aligned, next to the slash between the numbers
    totalLabel_->setAnchor({0, 0.5f});
    bar_ = uniqued_from_object(control::replaceByProgressBar(progressBar_.get()));
    bar_->setChangeRate({0, 1});
    setValue(0, 0);
}

void FriendshipGaugeControl::setValue(std::uint32_t current, std::uint32_t total) {
    const float percent = total == 0 ? 0 : std::min(float(current) / float(total) * 100, 100.0f);
    currentLabel_->setText(std::to_string(current));
    totalLabel_->setText(std::to_string(total));
    if (!percent_.changeTo(percent)) return;
    bar_->setPercentage(percent);
    lightEffect_->setOpacity(lightOpacityFromPercent(percent));
    heartIcon_->setPercent(percent);
}

std::uint8_t FriendshipGaugeControl::lightOpacityFromPercent(float percent) {
    return std::uint8_t(std::clamp(percent * 1.11111f * 0.01f * 255, 0.0f, 255.0f));
}

// --- Sparks

void Sparks::restartSparks() {
    particleSystem1_->reset();
    particleSystem2_->reset();
}

void Sparks::showSparks(const Progress& progress) {
    const bool isCold = progress.progress() == 0 || progress.total_intimacy() == 0;
    const float rate = isCold ? 0 : 2 * float(progress.progress()) / float(progress.total_intimacy()) + 1;
    particleSystem1_->setRate(rate);
    particleSystem2_->setRate(rate);
}

}  // namespace qorv::scene::activity::golden_apple
