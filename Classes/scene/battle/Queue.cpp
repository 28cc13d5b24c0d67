#include "scene/battle/Queue.h"

#include <algorithm>
#include <iterator>

#include "control/SpriteReplacements.h"

namespace qorv::scene::battle {

LAYOUT_CLASS(QueueIcon, "normal", "activated", "empty", "attackIn", "attackOut", "normalToDead", "activateToDead",
             "hurtForNormal", "hurtForActivated");
LAYOUT_CLASS(LeftQueueControl);
LAYOUT_CLASS(RightQueueControl);

// --- QueueIcon

void QueueIcon::onLayoutLoaded(int number) {
    // The timelines "2" to "8" show the digit that they are named after. There is no timeline "1": in the first icon,
    // "2" shows the digit 1.
    constexpr int kMinNumber = 2, kMaxNumber = 8;
    playTimelineOf(numberIcon_.get(), std::to_string(std::clamp(number, kMinNumber, kMaxNumber)));
    bar_ = uniqued_from_object(control::replaceByProgressBar(progressBar_.get()));
    showHealth(healthPercent_);
    animationRootNode_->scaleChangedCallback = [this](int axis) {
        const bool hasWidthChanged = axis == 0;
        if (hasWidthChanged) safeCallFunction(widthChangedCallback);
    };
    setState(kEmpty);
}

void QueueIcon::setHero(const asset_mgr::AvatarWithScaling& avatar) {
    const auto& [frame, scale] = avatar;
    setState(kNormal);
    heroIcon_->setFrame(frame.get());
    heroIcon_->setScale(scale);
}

void QueueIcon::setState(State state) {
    constexpr const char* kTimelines[] = {"normal", "activated", "empty", "attackIn", "attackOut"};
    if (state == state_) return;
    if (state == kDead)
        playTimeline(isEnlarged() ? "activateToDead" : "normalToDead");
    else
        playTimeline(kTimelines[state]);
    state_ = state;
}

void QueueIcon::showHealth(float percent) {
    healthPercent_ = percent;
    bar_->setPercentage(percent);
}

void QueueIcon::setHealth(float percent) {
    const bool isHurt = percent < healthPercent_ && state_ != kDead;
    if (isHurt) playTimeline(isEnlarged() ? "hurtForActivated" : "hurtForNormal");
    showHealth(percent);
}

// --- QueueControl

void QueueControl::onLayoutLoaded() {
    for (int number = 1; QueueIcon* const icon : icons()) {
        icon->onLayoutLoaded(number++);
        icon->widthChangedCallback = [this] { layout(); };
    }
    layout();
}

QueueIcon* QueueControl::icon(int index) const {
    const auto allIcons = icons();
    const bool isValidIndex = index >= 0 && index < int(allIcons.size());
    return isValidIndex ? allIcons[std::size_t(index)] : nullptr;
}

void QueueControl::setState(int index, QueueIcon::State state) {
    QueueIcon* const heroIcon = icon(index);
    if (heroIcon) heroIcon->setState(state);
}

void QueueControl::onActivated(int index) {
    if (index == activeIndex_ || !icon(index)) return;
    // Don't reset the previous hero's icon: heroes normally stay active until death, so it already shows a dead hero.
    setState(index, QueueIcon::kActive);
    activeIndex_ = index;
}

void QueueControl::addPopupLabel(int index, PopupLabel* label) {
    constexpr float kScale = 0.4f;
    const QueueIcon* const heroIcon = icon(index);
    if (!heroIcon) return;
    label->setPosition(effectNode_->toNodeSpace(heroIcon->popupLocation()));
    label->setScale(kScale);
    effectNode_->addChild(label);
}

std::array<QueueIcon*, 8> QueueControl::icons() const {
    return {icon1_.get(), icon2_.get(), icon3_.get(), icon4_.get(),
            icon5_.get(), icon6_.get(), icon7_.get(), icon8_.get()};
}

void QueueControl::arrangeIcons(float firstX, float direction) {
    constexpr float kOverlap = 2;
    const auto allIcons = icons();
    // Start with the last icon at the edge of the screen, so that the first hero is closest to the opponents.
    float x = firstX;
    for (auto it = allIcons.rbegin(); it != allIcons.rend(); ++it) {
        QueueIcon& heroIcon = **it;
        heroIcon.setPosition({x, heroIcon.position().y});
        x += direction * (heroIcon.width() - kOverlap);
    }
}

void LeftQueueControl::layout() {
    constexpr float kToTheRight = 1;
    arrangeIcons(0, kToTheRight);
}

void RightQueueControl::layout() {
    constexpr float kToTheLeft = -1;
    arrangeIcons(contentSize().width, kToTheLeft);
}

}  // namespace qorv::scene::battle
