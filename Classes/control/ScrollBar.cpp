#include "control/ScrollBar.h"

#include <algorithm>
#include <cmath>

#include "utility/Logger.h"

namespace qorv::control {

LAYOUT_CLASS(ScrollBar);
namespace {
constexpr std::uint8_t kDimmedOpacity = 128;
constexpr std::uint8_t kFullOpacity = 255;
constexpr float kSecondsUntilFadeOut = 1;
constexpr float kFadeOutSeconds = 1;
constexpr float kMinThumbHeight = 16;
}  // namespace

void ScrollBar::onLayoutLoaded() {
    engine::Node* const parent = progressBar_ ? progressBar_->parent() : nullptr;
    if (!parent) {
        utility::writeLog(engine::LogLevel::kInfo, "[%s]progressBar_->getParent return Nil", __PRETTY_FUNCTION__);
        LOG_FAILED_ASSERTION();
        return;
    }
    progressBar_->removeFromParent();
    thumbTopY_ = progressBar_->position().y;
    trackHeight_ = progressBar_->contentSize().height;
    // Use a vertical progress bar as the thumb, so that its percentage sets the height of the thumb.
    thumb_ = uniqued_from_object(engine::ProgressBar::create(progressBar_.get()));
    constexpr engine::Point kUpperEdge{0, 1}, kVertical{0, 1};
    thumb_->setMidpoint(kUpperEdge);
    thumb_->setGrowthDirection(kVertical);
    thumb_->setPercentage(100);
    thumb_->setPosition(progressBar_->position());
    parent->addChild(thumb_.get());
}

void ScrollBar::setOpacityForChildren(std::uint8_t opacity) {
    if (thumb_) thumb_->setOpacity(opacity);
    if (background_) background_->setOpacity(opacity);
}

void ScrollBar::setContentPercent(float ratio) {
    isNeeded_ = ratio < 1;
    cancelFadeOut();
    if (isNeeded_ && thumb_) {
        const float thumbHeight = std::min(std::max(trackHeight_ * ratio, kMinThumbHeight), trackHeight_);
        thumb_->setPercentage(thumbHeight / trackHeight_ * 100);
        thumbRange_ = trackHeight_ - thumbHeight;
        setOpacityForChildren(kDimmedOpacity);
    }
    setVisible(isNeeded_);
}

void ScrollBar::setContentOffsetPercent(float position) {
    if (!isNeeded_ || !thumb_) return;
    // The position is NaN if the list is exactly as tall as its content (0 / 0). Treat NaN as the bottom.
    if (std::isnan(position)) position = 1;
    position = std::clamp(position, 0.0f, 1.0f);
    thumb_->setPosition({thumb_->position().x, thumbTopY_ - position * thumbRange_});
    cancelFadeOut();  // cancels the fade-out that was scheduled by the previous call
    setOpacityForChildren(kFullOpacity);
    scheduleOnce(&ScrollBar::fadeOut, kSecondsUntilFadeOut);
}

void ScrollBar::fadeOut(float) {
    setOpacityForChildren(kFullOpacity);
    if (thumb_) thumb_->runAction(engine::fadeTo(kFadeOutSeconds, kDimmedOpacity));
    if (background_) background_->runAction(engine::fadeTo(kFadeOutSeconds, kDimmedOpacity));
}

void ScrollBar::cancelFadeOut() {
    unschedule(&ScrollBar::fadeOut);
    if (thumb_) thumb_->stopAllActions();
    if (background_) background_->stopAllActions();
}

}  // namespace qorv::control
