#include "control/IconStrip.h"

#include <algorithm>

#include "utility/Logger.h"
#include "utility/SoundManager.h"

namespace qorv::control {

// --- StripIcon

const char* StripIcon::timelineFor(State, State now) const {
    constexpr const char* kStates[] = {"normal", "highlight", "disable"};
    return kStates[now];
}

void StripIcon::setState(State state) {
    const State before = state_.get();
    if (!state_.change(state)) return;
    runTimeline(this, timelineFor(before, state), engine::bindWeak(this, [this] {
                    if (IconStrip* const strip = this->strip()) strip->onIconSettled(*this);
                }));
}

void StripIcon::setContentSize(engine::Size size) {
    if (size == contentSize()) return;
    Layer::setContentSize(size);
    if (IconStrip* const strip = this->strip()) strip->pack();
}

/// Returns the strip that contains this icon, or null. Icons are children of the strip's container, so the strip is the
/// parent of their parent.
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
    pack();
}

void IconStrip::removeIcons() {
    for (const auto& icon : std::exchange(icons_, {})) icon->removeFromParent();
    chosen_ = touched_ = kNone;
    last_ = {};  // otherwise, the strip would scroll to this icon if it were added again
    isTold_ = true;
    unschedule(&IconStrip::tell);
    pack();
}

/// Places the icons next to each other without gaps, from left to right or from top to bottom. Keeps the scroll
/// position if the new content is long enough.
void IconStrip::pack() {
    engine::Size size = isColumn() ? engine::Size{viewSize().width, 0} : engine::Size{0, viewSize().height};
    float& length = isColumn() ? size.height : size.width;
    for (const auto& icon : icons_) length += isColumn() ? icon->contentSize().height : icon->contentSize().width;
    engine::Point place{0, isColumn() ? size.height : 0};
    for (const auto& icon : icons_) {
        if (isColumn()) place.y -= icon->contentSize().height;
        icon->setPosition(place);
        if (!isColumn()) place.x += icon->contentSize().width;
    }
    const float grown = size.height - container()->contentSize().height;
    container()->setContentSize(size);
    const bool isBeyond = offset().x < std::min(minOffset().x, 0.0f);
    if (grown != 0 || isBeyond) setOffset({offset().x, offset().y - grown});
}

void IconStrip::choose(unsigned index) {
    if (index >= count()) {
        LOG_INFO("Index (%u) out of bounding", index);
        return ASSERTION_LINE();
    }
    StripIcon& icon = *icons_[index];
    if (index == chosen_ || icon.state() == StripIcon::kDisabled) return;
    if (chosen_ != kNone) icons_[chosen_]->setState(StripIcon::kNormal);
    chosen_ = index;
    last_ = &icon;
    icon.setState(StripIcon::kHighlight);
    showInMiddle(icon);
    isTold_ = false;
    if (isRunning()) reportDebounced();
}

void IconStrip::onIconSettled(const StripIcon& icon) {
    if (last_.lock() == &icon && !isDragging()) showInMiddle(icon);
}

void IconStrip::showInMiddle(const StripIcon& icon, float seconds) {
    if (isLocked()) return;
    const engine::Size size = icon.contentSize(), view = viewSize();
    const engine::Point middle = icon.position() + engine::Point{size.width, size.height} * 0.5f;
    setOffset(isColumn() ? engine::Point{0, view.height / 2 - middle.y} : engine::Point{view.width / 2 - middle.x, 0},
              isRunning() ? seconds : 0);
}

void IconStrip::reportDebounced() {
    unschedule(&IconStrip::tell);
    if (debounceSeconds <= 0) return tell(0);
    scheduleOnce(&IconStrip::tell, debounceSeconds);
}

void IconStrip::tell(float) {
    isTold_ = true;
    safeCallFunction(choiceCallback, chosen_);
}

void IconStrip::onEnter() {
    ScrollView::onEnter();
    // Report a selection that was made while the strip was off screen, or just before it left the screen.
    if (!isTold_) reportDebounced();
}

unsigned IconStrip::indexAt(const engine::Touch& touch) const {
    for (unsigned index = 0; index < count(); ++index)
        if (icons_[index]->hitTest(touch)) return index;
    return kNone;
}

bool IconStrip::onTouchBegan(const engine::Touch& touch) {
    if (!ScrollView::onTouchBegan(touch)) return false;
    touched_ = indexAt(touch);
    return true;
}

void IconStrip::onTouchEnded(const engine::Touch& touch) {
    const bool isTap = !hasTouchMoved() && touched_ != kNone && indexAt(touch) == touched_;
    ScrollView::onTouchEnded(touch);
    if (!isTap || touched_ == chosen_ || icons_[touched_]->state() == StripIcon::kDisabled) return;
    utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
    last_ = icons_[touched_].get();
    onIconTapped(touched_);
}

}  // namespace qorv::control
