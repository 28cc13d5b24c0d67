#include "scene/enhance/CooldownFrame.h"

#include <cmath>

#include "Entity/Game/UserData/ForgeData.pb.h"
#include "control/SpriteReplacements.h"
#include "engine/Clock.h"
#include "utility/Duration.h"

namespace qorv::scene::enhance {

LAYOUT_CLASS(CooldownFrame, "enhance", "cold");

void CooldownFrame::onLayoutLoaded() {
    bars_[kNormal] = control::replaceByProgressBar(normalProgressBar_.get());
    bars_[kCooldown] = control::replaceByProgressBar(cooldownProgressBar_.get());
    setNextDuration(0);
    setMode(kNormal);
    refresh();
}

void CooldownFrame::onEnter() {
    LayoutWidget::onEnter();
    schedule(&CooldownFrame::update);
}

void CooldownFrame::setNextDuration(std::uint32_t seconds) {
    nextDurationLabel_->setText(utility::formatDuration(seconds));
}

void CooldownFrame::refreshWithData(const pb::entity::game::user_data::ForgeData& data) {
    isOverheating_ = data.is_overheating();
    capacity_ = float(data.forge_seconds());
    heat_ = float(data.cooldown_seconds());
    cooldownEndsAt_ = engine::monotonicMilliseconds() + std::int64_t(data.cooldown_seconds()) * 1000;
    constexpr float kSecondsToRise = 0.5f;
    displayedHeat_ = std::min(displayedHeat_, heat_);
    risePerSecond_ = (heat_ - displayedHeat_) / kSecondsToRise;
    refresh();
}

std::uint32_t CooldownFrame::remainingMinutes() const { return std::uint32_t(std::ceil(heat_ / 60)); }

void CooldownFrame::update(float seconds) {
    heat_ = std::max(float(cooldownEndsAt_ - engine::monotonicMilliseconds()) / 1000, 0.0f);
    if (!updatable_) return;
    displayedHeat_ = std::min(displayedHeat_ + seconds * risePerSecond_, heat_);
    refresh();
}

void CooldownFrame::refresh() {
    const int displayedSeconds = int(displayedHeat_);
    const bool hasTextChanged = displayedSeconds_.setIfDifferent(displayedSeconds);
    if (hasTextChanged) durationLabel_->setText(utility::formatDuration(displayedSeconds));
    const float displayedPercent = capacity_ > 0 ? percentOfCapacity(displayedHeat_) : 0;
    // If the forge is too hot, switch to the cooldown bar once the rising gauge has reached the actual heat. Switch
    // back when the gauge is empty.
    if (isOverheating_ && displayedPercent >= percentOfCapacity(heat_)) setMode(kCooldown);
    if (!isOverheating_ && displayedPercent == 0) setMode(kNormal);
    const auto& visibleBar = bars_[mode_.get()];
    if (visibleBar) visibleBar->setPercentage(displayedPercent);
}

float CooldownFrame::percentOfCapacity(float heat) const {
    return capacity_ > 0 ? std::min(heat / capacity_ * 100, 100.0f) : 100;
}

void CooldownFrame::setMode(Mode mode) {
    if (!mode_.setIfDifferent(mode)) return;
    playTimeline(mode == kNormal ? "enhance" : "cold");
    for (const Mode barMode : {kNormal, kCooldown})
        if (bars_[barMode]) bars_[barMode]->setVisible(barMode == mode);
}

}  // namespace qorv::scene::enhance
