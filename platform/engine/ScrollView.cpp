#include "engine/ScrollView.h"

#include <algorithm>
#include <cmath>

#include "engine/Action.h"
#include "engine/Clock.h"
#include "engine/Director.h"
#include "engine/Layout.h"
#include "engine/Renderer.h"

namespace engine {
namespace {

constexpr float kDragDistance = 7.0f / 160 * Director::kPointsPerInch;
constexpr float kStretch = 0.5f;    // beyond the limits, the content moves by this fraction of the finger's movement
constexpr float kStandsStill = 10;  // in points per second; slower content stops
constexpr float kFarEnough = 0.5f;  // in points; a bounce ends at this distance from the limit
// If the finger rests for more than this number of milliseconds before it is lifted, the content doesn't continue to
// scroll.
constexpr int kRest = 100;
// Exponential decay after the finger is lifted. Each constant is the fraction that remains after one second.
constexpr float kSlowing = 0.05f;        // speed while the content is within its limits
constexpr float kSlowingBeyond = 1e-9f;  // speed while the content is beyond its limits
constexpr float kDrawnBack = 1e-5f;      // distance to the limit during a bounce

}  // namespace

/// Action that scrolls to an offset. It runs on the container, so stopping the container's actions ends the scrolling.
class ScrollAction : public Action {
public:
    ScrollAction(ScrollView* view, Point to, float seconds) : Action(seconds), view_(view), to_(to) {}

private:
    void start(Node&) override {
        if (const auto view = view_.lock()) from_ = view->offset();
    }
    void apply(Node&, float progress) override {
        const float eased = progress * (2 - progress);
        if (const auto view = view_.lock()) view->moveContainer(from_ + (to_ - from_) * eased);
    }
    Weak<ScrollView> view_;
    Point from_;
    Point to_;
};

ScrollView::ScrollView() = default;
ScrollView::~ScrollView() = default;

ScrollView* ScrollView::create() { return initialized(new ScrollView); }

ScrollView* ScrollView::create(Size viewSize, Node* container) {
    ScrollView* const view = create();
    view->setContentSize(viewSize);
    if (container) view->setContainer(container);
    return view;
}

bool ScrollView::init() {
    setTouchPriority(0);
    setTouchEnabled(true);
    return Node::init();
}

void ScrollView::setContainer(Node* container) {
    if (container_) container_->removeFromParent();
    container_ = container;
    if (!container) return;
    container->setAnchor({0, 0});
    addChild(container);
    container->setPosition(clamped({0, minOffset().y}));  // show the upper left corner first
}

Point ScrollView::offset() const { return container_ ? container_->position() : Point(); }

Point ScrollView::minOffset() const {
    const Size content = container_ ? container_->contentSize() : Size();
    return {viewSize().width - content.width * (container_ ? container_->scaleX() : 1),
            viewSize().height - content.height * (container_ ? container_->scaleY() : 1)};
}

Point ScrollView::maxOffset() const { return {0, 0}; }

Point ScrollView::clamped(Point offset) const {
    // If the content is smaller than the view, the lower limit is greater than the upper one. The content is then
    // aligned to the left and to the top.
    const Point low = minOffset(), high = maxOffset();
    return {low.x > high.x ? high.x : std::clamp(offset.x, low.x, high.x), std::max(low.y, std::min(offset.y, high.y))};
}

void ScrollView::moveContainer(Point offset) {
    if (!container_) return;
    const Ref<ScrollView> alive(this);
    container_->setPosition(offset);
    tell(this, delegate_, &ScrollDelegate::onScrolled, this);
}

void ScrollView::setOffset(Point offset, float seconds) {
    if (!container_) return;
    unschedule(&ScrollView::decelerate);
    container_->stopAllActions();
    if (seconds <= 0) return moveContainer(clamped(offset));
    const auto action = Ref<ScrollAction>::adopt(new ScrollAction(this, clamped(offset), seconds));
    container_->runAction(action.get());
}

void ScrollView::show(Rect place, float seconds) {
    const auto moved = [](float offset, float from, float length, float window) {
        return std::clamp(offset, std::min(-from, window - from - length), std::max(-from, window - from - length));
    };
    setOffset({moved(offset().x, place.origin.x, place.size.width, viewSize().width),
               moved(offset().y, place.origin.y, place.size.height, viewSize().height)},
              seconds);
}

bool ScrollView::showsChildrenAt(Point local) const { return Rect{{0, 0}, viewSize()}.contains(local); }

void ScrollView::addLayoutChild(Node* child) { setContainer(child); }

bool ScrollView::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    if (name == "direction") {
        const std::string& text = value.text();
        if (text != "horizontal" && text != "vertical" && text != "both") return false;
        setDirection(text == "horizontal" ? ScrollDirection::kHorizontal
                     : text == "vertical" ? ScrollDirection::kVertical
                                          : ScrollDirection::kBoth);
        return true;
    }
    if (name == "bounces" && value.flag()) return setBounces(*value.flag()), true;
    return Node::setLayoutProperty(name, value);
}

void ScrollView::visit(Renderer& renderer) {
    if (!isVisible()) return;
    renderer.push(*this);
    renderer.beginClip({{0, 0}, viewSize()});
    for (Node* child : children()) child->visit(renderer);
    renderer.endClip();
    renderer.pop();
}

// --- Touch input

bool ScrollView::onTouchBegan(const Touch& touch) {
    if (!hitTest(touch)) return false;
    dragging_ = true;
    touchMoved_ = false;
    speed_ = {};
    unschedule(&ScrollView::decelerate);
    if (container_) container_->stopAllActions();
    lastMove_ = monotonicMilliseconds();
    return true;
}

Point ScrollView::allowed(Point way) const {
    return {direction_ == ScrollDirection::kVertical ? 0 : way.x,
            direction_ == ScrollDirection::kHorizontal ? 0 : way.y};
}

bool ScrollView::isFar(Point way) { return std::hypot(way.x, way.y) >= kDragDistance; }

bool ScrollView::wantsDrag(const Touch& touch) const {
    return !locked_ && isFar(allowed(touch.location - touch.start));
}

void ScrollView::onTouchMoved(const Touch& touch) {
    if (!dragging_ || !container_ || locked_) return;
    const Point whole = allowed(touch.location - touch.start);
    if (!touchMoved_ && !isFar(whole)) return;
    const Point here = toNodeSpace(touch.location);
    // Subtract the drag distance from the first movement. Otherwise the content would jump by this distance.
    const Point way =
        touchMoved_ ? allowed(here - toNodeSpace(touch.previous))
                    : allowed(here - toNodeSpace(touch.start)) * (1 - kDragDistance / std::hypot(whole.x, whole.y));
    touchMoved_ = true;

    const std::int64_t now = monotonicMilliseconds();
    const float seconds = std::max(float(now - lastMove_) / 1000, 1.0f / 120);
    speed_ = speed_ * 0.3f + way * (0.7f / seconds);
    lastMove_ = now;

    const Point inside = clamped(offset());
    const Point finger = inside + (offset() - inside) * (1 / kStretch) + way;  // the offset if there were no limits
    const Point limited = clamped(finger);
    const Point next = bounces_ ? limited + (finger - limited) * kStretch : limited;
    if (next != offset()) moveContainer(next);
}

void ScrollView::onTouchEnded(const Touch&) {
    dragging_ = false;
    if (!std::exchange(touchMoved_, false)) speed_ = {};
    if (monotonicMilliseconds() - lastMove_ > kRest) speed_ = {};
    if (speed_ != Point() || (container_ && clamped(offset()) != offset())) schedule(&ScrollView::decelerate);
}

void ScrollView::onTouchCancelled(const Touch& touch) {
    speed_ = {};
    ScrollView::onTouchEnded(touch);
}

void ScrollView::onEnter() {
    Node::onEnter();
    // Move the content back within its limits: the view may have left the screen during a bounce.
    if (container_ && clamped(offset()) != offset()) moveContainer(clamped(offset()));
}

void ScrollView::onExit() {
    Node::onExit();
    dragging_ = touchMoved_ = false;
    speed_ = {};
}

void ScrollView::decelerate(float seconds) {
    const auto glide = [&](float place, float limit, float& speed) {
        const bool beyond = place != limit;
        if (beyond && !bounces_) speed = 0;
        speed *= std::pow(beyond ? kSlowingBeyond : kSlowing, seconds);
        if (std::abs(speed) < kStandsStill) speed = 0;
        const float left = bounces_ ? (place - limit) * std::pow(kDrawnBack, seconds) : 0;
        return speed == 0 && std::abs(left) < kFarEnough ? limit : limit + left;
    };
    const Point next = offset() + speed_ * seconds;
    const Point limit = clamped(next);
    const Point place{glide(next.x, limit.x, speed_.x), glide(next.y, limit.y, speed_.y)};
    if (speed_ == Point() && place == limit) unschedule(&ScrollView::decelerate);
    if (place != offset()) moveContainer(place);
}

}  // namespace engine
