#include "control/IconStrip.h"

#include "utility/Logger.h"
#include "utility/SoundManager.h"

namespace qorv::control {
namespace {
constexpr const char* kStates[] = {"normal", "highlight", "disable"};
constexpr float kSeconds = 0.25f;  // of the way to the middle, and until the choice is told
}  // namespace

void StripIcon::setState(State state) {
    if (state_.change(state)) runTimeline(this, kStates[state]);
}

bool IconStrip::init() {
    if (!ScrollView::init()) return false;
    setDirection(engine::ScrollDirection::kHorizontal);
    setContainer(engine::Node::create());
    return true;
}

void IconStrip::addIcon(StripIcon* icon) {
    const float right = container()->contentSize().width;
    icon->setAnchor({0, 0});
    icon->setPosition({right, 0});
    icon->setState(StripIcon::kNormal);
    container()->addChild(icon);
    container()->setContentSize({right + icon->contentSize().width, viewSize().height});
    icons_.emplace_back(icon);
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
    icon.setState(StripIcon::kHighlight);
    showInMiddle(icon);
    isTold_ = false;
    if (isRunning()) tellSoon();
}

void IconStrip::showInMiddle(const engine::Node& icon) {
    const float middle = icon.position().x + icon.contentSize().width / 2;
    setOffset({viewSize().width / 2 - middle, 0}, isRunning() ? kSeconds : 0);
}

void IconStrip::tellSoon() {
    unschedule(&IconStrip::tell);
    scheduleOnce(&IconStrip::tell, kSeconds);
}

void IconStrip::tell(float) {
    isTold_ = true;
    safeCallFunction(choiceCallback, chosen_);
}

void IconStrip::onEnter() {
    ScrollView::onEnter();
    if (!isTold_) tellSoon();  // chosen off the stage, or just before it left
}

unsigned IconStrip::indexAt(const engine::Touch& touch) const {
    for (unsigned index = 0; index < count(); ++index)
        if (icons_[index]->isUnder(touch)) return index;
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
    if (!isTap || icons_[touched_]->state() == StripIcon::kDisabled) return;
    utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
    choose(touched_);
}

}  // namespace qorv::control
