#include "control/ScrollBar.h"

#include <algorithm>

#include "utility/Logger.h"

namespace qorv::control {

LAYOUT_CLASS(ScrollBar);
namespace {
constexpr std::uint8_t kDimmedOpacity = 128;
constexpr float kFadeSeconds = 1;
constexpr float kMinThumbHeight = 16;
}  // namespace

void ScrollBar::onLayoutLoaded() {
    engine::Node* const parent = progressBar_ ? progressBar_->parent() : nullptr;
    if (!parent) {
        utility::writeLog(engine::LogLevel::kInfo, "[%s]progressBar_->getParent return Nil", __PRETTY_FUNCTION__);
        ASSERTION_LINE();
        return;
    }
    progressBar_->removeFromParent();
    topY_ = progressBar_->position().y;
    trackHeight_ = progressBar_->contentSize().height;
    thumb_ = uniqued_from_object(engine::ProgressBar::create(progressBar_.get()));
    thumb_->setMidpoint({0, 1});
    thumb_->setChangeRate({0, 1});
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
    position = !(position < 1) ? 1 : position > 0 ? position : 0;
    thumb_->setPosition({thumb_->position().x, topY_ - position * thumbRange_});
    cancelFadeOut();  // cancels the fade-out that was scheduled by the previous call
    setOpacityForChildren(255);
    scheduleOnce(&ScrollBar::scheduledFadeOut, 1.0f);
}

void ScrollBar::scheduledFadeOut(float) {
    setOpacityForChildren(255);
    if (thumb_) thumb_->runAction(engine::fadeTo(kFadeSeconds, kDimmedOpacity));
    if (background_) background_->runAction(engine::fadeTo(kFadeSeconds, kDimmedOpacity));
}

void ScrollBar::cancelFadeOut() {
    unschedule(&ScrollBar::scheduledFadeOut);
    if (thumb_) thumb_->stopAllActions();
    if (background_) background_->stopAllActions();
}

}  // namespace qorv::control
