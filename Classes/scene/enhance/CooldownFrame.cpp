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
    capacitySeconds_ = float(data.forge_seconds());
    remainingSeconds_ = float(data.cooldown_seconds());
    cooldownEndMilliseconds_ = engine::monotonicMilliseconds() + std::int64_t(data.cooldown_seconds()) * 1000;
    // After an enhancement, the gauge gradually rises to the new, longer cooldown. A shorter cooldown is shown
    // immediately.
    constexpr float kSecondsToRise = 0.5f;
    displayedSeconds_ = std::min(displayedSeconds_, remainingSeconds_);
    risePerSecond_ = (remainingSeconds_ - displayedSeconds_) / kSecondsToRise;
    refresh();
}

std::uint32_t CooldownFrame::remainingMinutes() const { return std::uint32_t(std::ceil(remainingSeconds_ / 60)); }

void CooldownFrame::update(float seconds) {
    remainingSeconds_ = std::max(float(cooldownEndMilliseconds_ - engine::monotonicMilliseconds()) / 1000, 0.0f);
    if (isPaused_) return;
    // Let the gauge rise at the speed set by `refreshWithData`, then count down with the cooldown.
    displayedSeconds_ = std::min(displayedSeconds_ + seconds * risePerSecond_, remainingSeconds_);
    refresh();
}

void CooldownFrame::refresh() {
    const int wholeSeconds = int(displayedSeconds_);
    const bool hasTextChanged = labelSeconds_.setIfDifferent(wholeSeconds);
    if (hasTextChanged) durationLabel_->setText(utility::formatDuration(wholeSeconds));
    const float displayedPercent = percentOfCapacity(displayedSeconds_);
    // Once the forge has overheated, show the cooldown bar until it has cooled down completely.
    const bool hasFinishedRising = displayedPercent >= percentOfCapacity(remainingSeconds_);
    if (isOverheating_ && hasFinishedRising && capacitySeconds_ > 0) setMode(kCooldown);
    if (!isOverheating_ && displayedPercent == 0) setMode(kNormal);
    const auto& visibleBar = bars_[mode_.get()];
    if (visibleBar) visibleBar->setPercentage(displayedPercent);
}

float CooldownFrame::percentOfCapacity(float cooldownSeconds) const {
    return capacitySeconds_ > 0 ? std::min(cooldownSeconds / capacitySeconds_ * 100, 100.0f) : 0;
}

void CooldownFrame::setMode(Mode mode) {
    if (!mode_.setIfDifferent(mode)) return;
    playTimeline(mode == kNormal ? "enhance" : "cold");
    for (const Mode barMode : {kNormal, kCooldown})
        if (bars_[barMode]) bars_[barMode]->setVisible(barMode == mode);
}

}  // namespace qorv::scene::enhance
