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
/// When dragged beyond its limits, the content moves by this fraction of the finger's movement.
constexpr float kStretchFactor = 0.5f;
constexpr float kMinSpeed = 10;     // in points per second; slower content stops
constexpr float kBounceEnd = 0.5f;  // in points; a bounce ends at this distance from the limit
// If the finger rests longer than this before it is lifted, the content doesn't continue to scroll.
constexpr int kMaxRestMilliseconds = 100;
// Exponential decay after the finger is lifted. Each constant is the fraction that remains after one second.
constexpr float kSpeedDecay = 0.05f;              // speed while the content is within its limits
constexpr float kSpeedDecayBeyondLimits = 1e-9f;  // speed while the content is beyond its limits
constexpr float kBounceDecay = 1e-5f;             // distance to the limit during a bounce

}  // namespace

/// Action that scrolls to an offset. It runs on the container, so stopping the container's actions ends the scrolling.
class ScrollAction : public Action {
public:
    ScrollAction(ScrollView* view, Point offset, float seconds) : Action(seconds), view_(view), endOffset_(offset) {}

private:
    void onStarted(Node&) override {
        if (const auto view = view_.lock()) startOffset_ = view->offset();
    }
    void apply(Node&, float progress) override {
        const float easedProgress = progress * (2 - progress);
        const Point offset = startOffset_ + (endOffset_ - startOffset_) * easedProgress;
        if (const auto view = view_.lock()) view->moveContainer(offset);
    }
    Weak<ScrollView> view_;
    Point startOffset_;
    Point endOffset_;
};

ScrollView::ScrollView() = default;
ScrollView::~ScrollView() = default;

ScrollView* ScrollView::create() { return initAndAutorelease(new ScrollView); }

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
    container->setPosition(clampOffset({0, minOffset().y}));  // initially shows the upper left corner
}

Point ScrollView::offset() const { return container_ ? container_->position() : Point(); }

Point ScrollView::minOffset() const {
    if (!container_) return {viewSize().width, viewSize().height};  // the same as for an empty container
    const Size content = container_->contentSize();
    return {viewSize().width - content.width * container_->scaleX(),
            viewSize().height - content.height * container_->scaleY()};
}

Point ScrollView::maxOffset() const { return {0, 0}; }

Point ScrollView::clampOffset(Point offset) const {
    // If the content is smaller than the view, the lower limit is greater than the upper one. Align the content to the
    // upper left in this case.
    const Point min = minOffset(), max = maxOffset();
    const float x = min.x > max.x ? max.x : std::clamp(offset.x, min.x, max.x);
    const float y = std::max(min.y, std::min(offset.y, max.y));
    return {x, y};
}

void ScrollView::moveContainer(Point offset) {
    if (!container_) return;
    const Ref<ScrollView> keepAlive(this);
    container_->setPosition(offset);
    callDelegate(this, delegate_, &ScrollDelegate::onScrolled, this);
}

void ScrollView::setOffset(Point offset, float seconds) {
    if (!container_) return;
    unschedule(&ScrollView::decelerate);
    container_->stopAllActions();
    if (seconds <= 0) return moveContainer(clampOffset(offset));
    const auto action = Ref<ScrollAction>::adopt(new ScrollAction(this, clampOffset(offset), seconds));
    container_->runAction(action.get());
}

void ScrollView::scrollToRect(Rect rect, float seconds) {
    /// Returns the offset closest to `offset` at which the range from `start` to `end` is visible.
    const auto offsetToShow = [](float start, float end, float viewLength, float offset) {
        const float offsetAtStart = -start, offsetAtEnd = viewLength - end;
        return std::clamp(offset, std::min(offsetAtStart, offsetAtEnd), std::max(offsetAtStart, offsetAtEnd));
    };
    const float x = offsetToShow(rect.origin.x, rect.right(), viewSize().width, offset().x);
    const float y = offsetToShow(rect.origin.y, rect.top(), viewSize().height, offset().y);
    setOffset({x, y}, seconds);
}

bool ScrollView::showsChildrenAt(Point localPoint) const { return Rect{{0, 0}, viewSize()}.contains(localPoint); }

void ScrollView::addLayoutChild(Node* child) { setContainer(child); }

bool ScrollView::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    if (name == "direction") {
        if (value.text() == "horizontal")
            setDirection(ScrollDirection::kHorizontal);
        else if (value.text() == "vertical")
            setDirection(ScrollDirection::kVertical);
        else if (value.text() == "both")
            setDirection(ScrollDirection::kBoth);
        else
            return false;
        return true;
    }
    if (name == "bounces" && value.flag()) {
        setBounces(*value.flag());
        return true;
    }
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
    touched_ = true;
    touchMoved_ = false;
    speed_ = {};
    unschedule(&ScrollView::decelerate);
    if (container_) container_->stopAllActions();  // stops an animated `setOffset`
    lastMoveTime_ = monotonicMilliseconds();
    return true;
}

Point ScrollView::alongScrollDirection(Point movement) const {
    if (direction_ == ScrollDirection::kVertical) return {0, movement.y};
    if (direction_ == ScrollDirection::kHorizontal) return {movement.x, 0};
    return movement;
}

bool ScrollView::isDragDistance(Point movement) { return std::hypot(movement.x, movement.y) >= kDragDistance; }

bool ScrollView::shouldTakeOverTouch(const Touch& touch) const {
    return !locked_ && isDragDistance(alongScrollDirection(touch.location - touch.startLocation));
}

void ScrollView::onTouchMoved(const Touch& touch) {
    if (!touched_ || !container_ || locked_) return;
    const Point totalMovement = alongScrollDirection(touch.location - touch.startLocation);
    // Don't scroll until the finger has moved far enough for a drag.
    if (!touchMoved_ && !isDragDistance(totalMovement)) return;
    const Point location = toNodeSpace(touch.location);
    Point movement;
    if (touchMoved_) {
        movement = alongScrollDirection(location - toNodeSpace(touch.previousLocation));
    } else {
        // Subtract the drag threshold from the first movement, so that the content doesn't jump when the drag starts.
        const float remainingPart = 1 - kDragDistance / std::hypot(totalMovement.x, totalMovement.y);
        movement = alongScrollDirection(location - toNodeSpace(touch.startLocation)) * remainingPart;
    }
    touchMoved_ = true;

    const std::int64_t now = monotonicMilliseconds();
    const float seconds = std::max(float(now - lastMoveTime_) / 1000, 1.0f / 120);
    speed_ = speed_ * 0.3f + movement * (0.7f / seconds);  // smoothed, because individual movements vary a lot
    lastMoveTime_ = now;

    // Beyond the limits, the content only moves by a fraction of the finger's movement. Calculate the offset that the
    // content would have without this resistance, add the movement, and apply the resistance again.
    const Point oldLimit = clampOffset(offset());
    const Point oldUnlimitedOffset = oldLimit + (offset() - oldLimit) * (1 / kStretchFactor);
    const Point unlimitedOffset = oldUnlimitedOffset + movement;
    const Point limit = clampOffset(unlimitedOffset);
    const Point newOffset = bounces_ ? limit + (unlimitedOffset - limit) * kStretchFactor : limit;
    if (newOffset != offset()) moveContainer(newOffset);
}

void ScrollView::onTouchEnded(const Touch&) {
    touched_ = false;
    const bool hasRested = monotonicMilliseconds() - lastMoveTime_ > kMaxRestMilliseconds;
    if (!touchMoved_ || hasRested) speed_ = {};
    touchMoved_ = false;
    const bool isBeyondLimits = container_ && clampOffset(offset()) != offset();
    if (speed_ != Point() || isBeyondLimits) schedule(&ScrollView::decelerate);
}

void ScrollView::onTouchCancelled(const Touch& touch) {
    speed_ = {};
    ScrollView::onTouchEnded(touch);  // not `TableView::onTouchEnded`, which would report a tap
}

void ScrollView::onEnter() {
    Node::onEnter();
    // Move the content back within its limits: the view may have left the screen during a bounce.
    if (container_ && clampOffset(offset()) != offset()) moveContainer(clampOffset(offset()));
}

void ScrollView::onExit() {
    Node::onExit();
    touched_ = touchMoved_ = false;
    speed_ = {};
}

void ScrollView::decelerate(float seconds) {
    /// Slows down scrolling along one axis and returns the new offset. Content beyond the limit bounces back.
    const auto slowDown = [&](float offset, float limit, float& speed) {
        const bool isBeyondLimit = offset != limit;
        if (isBeyondLimit && !bounces_) speed = 0;
        speed *= std::pow(isBeyondLimit ? kSpeedDecayBeyondLimits : kSpeedDecay, seconds);
        if (std::abs(speed) < kMinSpeed) speed = 0;
        const float distanceToLimit = bounces_ ? (offset - limit) * std::pow(kBounceDecay, seconds) : 0;
        const bool hasStopped = speed == 0 && std::abs(distanceToLimit) < kBounceEnd;
        return hasStopped ? limit : limit + distanceToLimit;
    };
    const Point unlimitedOffset = offset() + speed_ * seconds;
    const Point limit = clampOffset(unlimitedOffset);
    const Point newOffset{slowDown(unlimitedOffset.x, limit.x, speed_.x),
                          slowDown(unlimitedOffset.y, limit.y, speed_.y)};
    if (speed_ == Point() && newOffset == limit) unschedule(&ScrollView::decelerate);
    if (newOffset != offset()) moveContainer(newOffset);
}

}  // namespace engine
