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
    constexpr int kLowest = 2, kHighest = 8;  // `numberIcon_` only has timelines for this range
    playTimelineOf(numberIcon_.get(), std::to_string(std::clamp(number, kLowest, kHighest)));
    bar_ = uniqued_from_object(control::replaceByProgressBar(progressBar_.get()));
    showHealth(health_);
    animationRootNode_->scaleChangedCallback = [this](int axis) {
        if (axis == 0) safeCallFunction(widthChangedCallback);
    };
    setState(kEmpty);
}

void QueueIcon::setHero(const asset_mgr::AvatarWithScaling& picture) {
    setState(kNormal);
    heroIcon_->setFrame(picture.first.get());
    heroIcon_->setScale(picture.second);
}

void QueueIcon::setState(State state) {
    constexpr const char* kTimelines[] = {"normal", "activated", "empty", "attackIn", "attackOut"};
    if (state == state_) return;
    if (state == kDead)
        playTimeline(isRaised() ? "activateToDead" : "normalToDead");
    else
        playTimeline(kTimelines[state]);
    state_ = state;
}

void QueueIcon::showHealth(float percent) {
    health_ = percent;
    bar_->setPercentage(percent);
}

void QueueIcon::setHealth(float percent) {
    if (percent < health_ && state_ != kDead) playTimeline(isRaised() ? "hurtForActivated" : "hurtForNormal");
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
    const auto all = icons();
    return index >= 0 && index < int(all.size()) ? all[std::size_t(index)] : nullptr;
}

void QueueControl::setState(int index, QueueIcon::State state) {
    if (QueueIcon* const changed = icon(index)) changed->setState(state);
}

void QueueControl::onActivated(int index) {
    if (index == activated_ || !icon(index)) return;
    setState(index, QueueIcon::kActivated);
    activated_ = index;
}

void QueueControl::addPopupLabel(int index, PopupLabel* label) {
    constexpr float kScale = 0.4f;
    const QueueIcon* const below = icon(index);
    if (!below) return;
    label->setPosition(effectNode_->toNodeSpace(below->popupLocation()));
    label->setScale(kScale);
    effectNode_->addChild(label);
}

std::array<QueueIcon*, 8> QueueControl::icons() const {
    return {icon1_.get(), icon2_.get(), icon3_.get(), icon4_.get(),
            icon5_.get(), icon6_.get(), icon7_.get(), icon8_.get()};
}

void QueueControl::layOut(float x, float direction) {
    constexpr float kOverlap = 2;
    const auto all = icons();
    for (auto icon = all.rbegin(); icon != all.rend(); ++icon) {
        (*icon)->setPosition({x, (*icon)->position().y});
        x += direction * ((*icon)->width() - kOverlap);
    }
}

void LeftQueueControl::layout() { layOut(0, 1); }

void RightQueueControl::layout() { layOut(contentSize().width, -1); }

}  // namespace qorv::scene::battle
