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
constexpr float kSlowing = 0.05f;       // what is left of the speed after a second
constexpr float kStandsStill = 10;      // points a second
constexpr float kReturnSeconds = 0.2f;  // from beyond the limits

}  // namespace

/// Moves a container to an offset. It belongs to the container, so that stopping its actions ends the scrolling.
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

ScrollView* ScrollView::create() {
    auto* const view = new ScrollView;
    view->init();
    view->autorelease();
    return view;
}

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
    container->setPosition(clamped({0, viewSize().height}));  // the top, or the left
}

Point ScrollView::offset() const { return container_ ? container_->position() : Point(); }

Point ScrollView::minOffset() const {
    const Size content = container_ ? container_->contentSize() : Size();
    return {viewSize().width - content.width * (container_ ? container_->scaleX() : 1),
            viewSize().height - content.height * (container_ ? container_->scaleY() : 1)};
}

Point ScrollView::maxOffset() const { return {0, 0}; }

Point ScrollView::clamped(Point offset) const {
    // Short content stands at the left and at the top: there the lower limit is above the upper one, and counts.
    const Point low = minOffset(), high = maxOffset();
    return {low.x > high.x ? high.x : std::clamp(offset.x, low.x, high.x), std::max(low.y, std::min(offset.y, high.y))};
}

void ScrollView::moveContainer(Point offset) {
    if (!container_) return;
    container_->setPosition(offset);
    if (delegate_) delegate_->onScrolled(this);
}

void ScrollView::setOffset(Point offset, float seconds) {
    if (!container_) return;
    unschedule(&ScrollView::decelerate);
    container_->stopAllActions();
    if (seconds <= 0) return moveContainer(clamped(offset));
    const auto action = Ref<ScrollAction>::adopt(new ScrollAction(this, clamped(offset), seconds));
    container_->runAction(action.get());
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

// --- The finger

bool ScrollView::onTouchBegan(const Touch& touch) {
    if (dragging_ || !canBeTouchedAt(touch.location) || !showsChildrenAt(toNodeSpace(touch))) return false;
    dragging_ = true;
    touchMoved_ = false;
    speed_ = {};
    unschedule(&ScrollView::decelerate);
    if (container_) container_->stopAllActions();
    lastMove_ = monotonicMilliseconds();
    return true;
}

void ScrollView::onTouchMoved(const Touch& touch) {
    if (!dragging_ || !container_) return;
    const auto allowed = [this](Point way) {
        return Point{direction_ == ScrollDirection::kVertical ? 0 : way.x,
                     direction_ == ScrollDirection::kHorizontal ? 0 : way.y};
    };
    const Point whole = allowed(touch.location - touch.start);
    if (!touchMoved_ && std::hypot(whole.x, whole.y) < kDragDistance) return;
    Point way = allowed(toNodeSpace(touch.location) - toNodeSpace(touch.previous));
    if (!touchMoved_) way = {};  // the content follows from here on, without a jump
    touchMoved_ = true;

    const Point limited = clamped(offset() + way);
    const Point beyond = offset() + way - limited;
    moveContainer(bounces_ ? limited + beyond * 0.5f : limited);
    const std::int64_t now = monotonicMilliseconds();
    const float seconds = std::max(float(now - lastMove_) / 1000, 1.0f / 120);
    speed_ = speed_ * 0.3f + way * (0.7f / seconds);
    lastMove_ = now;
}

void ScrollView::onTouchEnded(const Touch&) {
    if (!std::exchange(dragging_, false) || !touchMoved_) return;
    if (monotonicMilliseconds() - lastMove_ > 100) speed_ = {};  // the finger rested before it left
    schedule(&ScrollView::decelerate);
}

void ScrollView::onTouchCancelled(const Touch& touch) {
    speed_ = {};
    ScrollView::onTouchEnded(touch);
}

void ScrollView::onExit() {
    Node::onExit();
    dragging_ = touchMoved_ = false;
    speed_ = {};
}

void ScrollView::decelerate(float seconds) {
    const Point next = offset() + speed_ * seconds;
    const Point limited = clamped(next);
    speed_ = speed_ * std::pow(kSlowing, seconds);
    if (next == limited && std::hypot(speed_.x, speed_.y) > kStandsStill) return moveContainer(next);
    unschedule(&ScrollView::decelerate);
    touchMoved_ = false;
    speed_ = {};
    if (next == limited) return moveContainer(next);
    setOffset(limited, bounces_ ? kReturnSeconds : 0);
}

}  // namespace engine
