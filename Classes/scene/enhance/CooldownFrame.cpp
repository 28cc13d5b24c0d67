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
    nextDurationLabel_->setText(utility::durationText(seconds));
}

void CooldownFrame::refreshWithData(const pb::entity::game::user_data::ForgeData& data) {
    isOverheating_ = data.is_overheating();
    capacity_ = float(data.forge_seconds());
    heat_ = float(data.cooldown_seconds());
    coldAt_ = engine::monotonicMilliseconds() + std::int64_t(data.cooldown_seconds()) * 1000;
    shown_ = std::min(shown_, heat_);
    speed_ = 2 * (heat_ - shown_);
    refresh();
}

std::uint32_t CooldownFrame::minutesLeft() const { return std::uint32_t(std::ceil(heat_ / 60)); }

void CooldownFrame::update(float seconds) {
    heat_ = std::max(float(coldAt_ - engine::monotonicMilliseconds()) / 1000, 0.0f);
    if (!updatable_) return;
    shown_ = std::min(shown_ + seconds * speed_, heat_);
    refresh();
}

void CooldownFrame::refresh() {
    if (shownSeconds_.changeTo(int(shown_))) durationLabel_->setText(utility::durationText(int(shown_)));
    const float percent = capacity_ > 0 ? percentOf(shown_) : 0;
    // If the forge is too hot, switch to the cooldown bar once the rising gauge has reached the actual heat. Switch
    // back when the gauge is empty.
    if (isOverheating_ && percent >= percentOf(heat_)) setMode(kCooldown);
    if (!isOverheating_ && percent == 0) setMode(kNormal);
    if (bars_[mode_.get()]) bars_[mode_.get()]->setPercentage(percent);
}

float CooldownFrame::percentOf(float seconds) const {
    return capacity_ > 0 ? std::min(seconds / capacity_ * 100, 100.0f) : 100;
}

void CooldownFrame::setMode(Mode mode) {
    if (!mode_.changeTo(mode)) return;
    playTimeline(mode == kNormal ? "enhance" : "cold");
    for (const Mode each : {kNormal, kCooldown})
        if (bars_[each]) bars_[each]->setVisible(each == mode);
}

}  // namespace qorv::scene::enhance
