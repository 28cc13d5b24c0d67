#include "control/IconStrip.h"

#include <algorithm>

#include "utility/Logger.h"
#include "utility/SoundManager.h"

namespace qorv::control {

// --- StripIcon

const char* StripIcon::timelineFor(State, State newState) const {
    constexpr const char* kTimelines[] = {"normal", "highlight", "disable"};
    return kTimelines[newState];
}

void StripIcon::setState(State state) {
    const State oldState = state_.get();
    if (!state_.setIfDifferent(state)) return;
    playTimelineOf(this, timelineFor(oldState, state), engine::bindWeak(this, [this] {
                       if (IconStrip* const strip = this->strip()) strip->onIconTimelineEnded(*this);
                   }));
}

void StripIcon::setContentSize(engine::Size size) {
    if (size == contentSize()) return;
    Layer::setContentSize(size);
    if (IconStrip* const strip = this->strip()) strip->arrangeIcons();
}

/// Returns the strip that contains this icon, or null. The strip is the icon's grandparent, because a scroll view keeps
/// its content in a container node.
IconStrip* StripIcon::strip() const { return parent() ? dynamic_cast<IconStrip*>(parent()->parent()) : nullptr; }

// --- IconStrip

bool IconStrip::init() {
    if (!ScrollView::init()) return false;
    setDirection(engine::ScrollDirection::kHorizontal);
    setContainer(engine::Node::create());
    return true;
}

void IconStrip::addIcon(StripIcon* icon) {
    icon->setAnchor({0, 0});
    if (icon->state() == StripIcon::kNoState) icon->setState(StripIcon::kNormal);
    container()->addChild(icon);
    icons_.emplace_back(icon);
    arrangeIcons();
}

void IconStrip::removeIcons() {
    for (const auto& icon : std::exchange(icons_, {})) icon->removeFromParent();
    selectedIndex_ = touchedIndex_ = kNone;
    iconToCenter_ = {};  // prevents the strip from scrolling to this icon if it is added again later
    isSelectionReported_ = true;
    unschedule(&IconStrip::reportSelection);
    arrangeIcons();
}

/// Places the icons next to each other without gaps, from left to right or from top to bottom. Keeps the scroll
/// position if the new content is long enough.
void IconStrip::arrangeIcons() {
    engine::Size totalSize = isColumn() ? engine::Size{viewSize().width, 0} : engine::Size{0, viewSize().height};
    for (const auto& icon : icons_) {
        if (isColumn())
            totalSize.height += icon->contentSize().height;
        else
            totalSize.width += icon->contentSize().width;
    }
    // An icon's position is its lower left corner, and y points up. So start a column at its top, and place each icon
    // below the previous one.
    engine::Point position{0, isColumn() ? totalSize.height : 0};
    for (const auto& icon : icons_) {
        if (isColumn()) position.y -= icon->contentSize().height;
        icon->setPosition(position);
        if (!isColumn()) position.x += icon->contentSize().width;
    }
    const float heightChange = totalSize.height - container()->contentSize().height;
    container()->setContentSize(totalSize);
    // The scroll offset is measured from the bottom of the content. Adjust it if the height has changed, so that the
    // same icons stay visible. If a row of icons is now too short for its old offset, `setOffset` clamps the offset.
    const bool isBeyondEnd = offset().x < std::min(minOffset().x, 0.0f);
    if (heightChange != 0 || isBeyondEnd) setOffset({offset().x, offset().y - heightChange});
}

void IconStrip::select(unsigned index) {
    if (index >= count()) {
        LOG_INFO("Index (%u) out of bounding", index);
        LOG_FAILED_ASSERTION();
        return;
    }
    StripIcon& icon = *icons_[index];
    if (index == selectedIndex_ || icon.state() == StripIcon::kDisabled) return;
    if (selectedIndex_ != kNone) icons_[selectedIndex_]->setState(StripIcon::kNormal);
    selectedIndex_ = index;
    iconToCenter_ = &icon;
    icon.setState(StripIcon::kHighlight);
    scrollToIcon(icon);
    // Report the selection after a short delay, because the player may tap another icon right away. If the strip is off
    // screen, `onEnter` reports it.
    isSelectionReported_ = false;
    if (isOnScreen()) scheduleSelectionReport();
}

void IconStrip::onIconTimelineEnded(const StripIcon& icon) {
    // Centre the icon again, because the timeline may have changed its size.
    if (iconToCenter_.lock() == &icon && !isTouched()) scrollToIcon(icon);
}

void IconStrip::scrollToIcon(const StripIcon& icon, float seconds) {
    if (isLocked()) return;
    const engine::Size iconSize = icon.contentSize();
    const engine::Point iconCenter = icon.position() + engine::Point{iconSize.width, iconSize.height} * 0.5f;
    const engine::Point newOffset = isColumn() ? engine::Point{0, viewSize().height / 2 - iconCenter.y}
                                               : engine::Point{viewSize().width / 2 - iconCenter.x, 0};
    setOffset(newOffset, isOnScreen() ? seconds : 0);
}

void IconStrip::scheduleSelectionReport() {
    unschedule(&IconStrip::reportSelection);
    if (debounceSeconds <= 0) return reportSelection(0);
    scheduleOnce(&IconStrip::reportSelection, debounceSeconds);
}

void IconStrip::reportSelection(float) {
    isSelectionReported_ = true;
    safeCallFunction(iconSelectedCallback, selectedIndex_);
}

void IconStrip::onEnter() {
    ScrollView::onEnter();
    // Report a selection that was made while the strip was off screen, or just before it left the screen.
    if (!isSelectionReported_) scheduleSelectionReport();
}

unsigned IconStrip::findIconAt(const engine::Touch& touch) const {
    for (unsigned index = 0; index < count(); ++index)
        if (icons_[index]->hitTest(touch)) return index;
    return kNone;
}

bool IconStrip::onTouchBegan(const engine::Touch& touch) {
    if (!ScrollView::onTouchBegan(touch)) return false;
    touchedIndex_ = findIconAt(touch);
    return true;
}

void IconStrip::onTouchEnded(const engine::Touch& touch) {
    // Check this first: `ScrollView::onTouchEnded` resets `hasTouchMoved()`.
    const bool isTap = !hasTouchMoved() && touchedIndex_ != kNone && findIconAt(touch) == touchedIndex_;
    ScrollView::onTouchEnded(touch);
    if (!isTap || touchedIndex_ == selectedIndex_ || icons_[touchedIndex_]->state() == StripIcon::kDisabled) return;
    utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
    iconToCenter_ = icons_[touchedIndex_].get();
    onIconTapped(touchedIndex_);
}

}  // namespace qorv::control
