#include "engine/Node.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/Action.h"
#include "engine/Director.h"
#include "engine/Layout.h"
#include "engine/Renderer.h"
#include "engine/SystemLog.h"
#include "engine/Timeline.h"

namespace engine {
namespace {

std::vector<Ref<Node>> held(const std::vector<Node*>& nodes) { return {nodes.begin(), nodes.end()}; }

}  // namespace

Node* Node::create() { return initialized(new Node); }
Node::Node() = default;

Node::~Node() {
    // Detach all children before releasing any of them. Code that runs when a child is destroyed could otherwise access
    // this half-destroyed parent.
    const std::vector<Node*> orphans = std::exchange(children_, {});
    for (Node* child : orphans) child->parent_ = nullptr;
    for (Node* child : orphans) child->release();
}

bool Node::init() { return true; }

// --- Parent and children

void Node::addChild(Node* child) { attach(child); }

void Node::addChild(Node* child, int z) {
    if (child && !child->parent_) child->z_ = z;
    attach(child);
}

void Node::attach(Node* child) {
    bool fits = child && !child->parent_;
    for (const Node* above = this; fits && above; above = above->parent_) fits = above != child;
    if (!fits) {
        ASSERTION_LINE();
        return;
    }
    static unsigned arrivals = 0;
    child->retain();
    child->parent_ = this;
    child->attachGeneration_ = ++arrivals;
    childrenSorted_ = children_.empty() || (childrenSorted_ && children_.back()->z_ <= child->z_);
    children_.push_back(child);
    welcome(child);
}

/// Calls the child's `onEnter` if this node is on screen, and `onEnterTransitionFinished` if this node's transition has
/// finished. Does nothing while the child's `onExit` is still running; `leave` then calls this function again.
void Node::welcome(Node* child) {
    if (!running_ || leaving_ || child->leaving_) return;
    const Ref<Node> alive(this), childAlive(child);
    child->enter();
    if (transitionFinished_ && child->parent_ == this) child->finishEntering();
}

void Node::removeFromParent() {
    if (parent_) parent_->removeChildAnd(this, true);
}

void Node::detachFromParent() {
    if (parent_) parent_->removeChildAnd(this, false);
}

void Node::replaceBy(Node* other) {
    if (!parent_ || !other || other->parent_) {
        ASSERTION_LINE();
        return;
    }
    other->setPosition(position_);
    other->setAnchor(anchor_);
    other->setScaleX(scaleX_);
    other->setScaleY(scaleY_);
    other->setRotation(rotation_);
    other->setVisible(visible_);
    other->setOpacity(opacity_);
    other->setColor(color_);
    other->setTag(tag_);
    if (effects_) other->effects_ = std::move(effects_);
    for (Node* above = parent_; above; above = above->parent_)
        if (auto* const player = dynamic_cast<TimelinePlayer*>(above->userObject())) player->moveInstead(*this, *other);

    const Ref<Node> alive(this), parent(parent_);
    const unsigned generation = attachGeneration_;
    removeFromParent();
    parent->addChild(other, z_);
    other->attachGeneration_ = generation;
    parent->childrenSorted_ = false;
}

void Node::removeChild(Node* child) {
    if (child && child->parent_ == this) removeChildAnd(child, true);
}

std::vector<Ref<Node>> Node::branch() {
    std::vector<Ref<Node>> nodes;
    for (Node* node = this; node; node = node->parent_) nodes.emplace_back(node);
    return nodes;
}

bool Node::leavesWithScene() const {
    const Node* root = this;
    while (root->parent_) root = root->parent_;
    return root->leaving_;
}

unsigned Node::attachGeneration() const {
    unsigned last = 0;
    for (const Node* node = this; node; node = node->parent_) last = std::max(last, node->attachGeneration_);
    return last;
}

void Node::removeAllChildren() {
    for (const Ref<Node>& child : held(children_)) removeChild(child.get());
}

void Node::removeChildAnd(Node* child, bool cleanup) {
    const Ref<Node> alive(this), childAlive(child);
    const unsigned generation = child->attachGeneration_;
    child->leave();
    if (child->parent_ != this || child->attachGeneration_ != generation)
        return;  // `onExit` has removed or moved the child
    if (cleanup) child->cleanup();
    std::erase(children_, child);
    child->parent_ = nullptr;
    child->release();
}

void Node::cleanup() {
    stopAllActions();
    Scheduler::instance().unscheduleAll(this);
    if (auto* const player = dynamic_cast<TimelinePlayer*>(userObject_.get())) player->stop();
    for (const Ref<Node>& child : held(children_)) child->cleanup();
}

void Node::sortChildren() const {
    if (childrenSorted_) return;
    std::sort(children_.begin(), children_.end(), comesBefore);
    childrenSorted_ = true;
}

bool Node::comesBefore(const Node* a, const Node* b) {
    return a->z_ != b->z_ ? a->z_ < b->z_ : a->attachGeneration_ < b->attachGeneration_;
}

const std::vector<Node*>& Node::children() const {
    sortChildren();
    return children_;
}

Node* Node::childWithTag(int tag) const {
    for (Node* child : children())
        if (child->tag_ == tag) return child;
    return nullptr;
}

void Node::setZ(int z) {
    if (z_ == z) return;
    z_ = z;
    if (parent_) parent_->childrenSorted_ = false;
}

// --- Position and appearance

void Node::setPosition(Point position) {
    position_ = position;
    transformKnown_ = false;
}

void Node::setShift(Point shift) {
    shift_ = shift;
    transformKnown_ = false;
}

void Node::setAnchor(Point anchor) {
    anchor_ = anchor;
    transformKnown_ = false;
}

void Node::setContentSize(Size size) {
    contentSize_ = size;
    transformKnown_ = false;
}

void Node::setScaleX(float scale) {
    scaleX_ = scale;
    transformKnown_ = false;
}

void Node::setScaleY(float scale) {
    scaleY_ = scale;
    transformKnown_ = false;
}

void Node::setScale(float scale) {
    setScaleX(scale);
    setScaleY(scale);
}

void Node::setRotation(float degrees) {
    rotation_ = degrees;
    transformKnown_ = false;
}

RenderState& Node::effects() {
    if (!effects_) effects_ = std::make_unique<RenderState>();
    return *effects_;
}

// --- Coordinates

const Transform& Node::toParent() const {
    if (transformKnown_) return toParent_;
    const float angle = -rotation_ * std::numbers::pi_v<float> / 180;
    const float cosine = rotation_ == 0 ? 1 : std::cos(angle);
    const float sine = rotation_ == 0 ? 0 : std::sin(angle);
    Transform turned{cosine * scaleX_, sine * scaleX_, -sine * scaleY_, cosine * scaleY_, 0, 0};
    const Point pivot = turned.apply({anchor_.x * contentSize_.width, anchor_.y * contentSize_.height});
    turned.tx = position_.x + shift_.x - pivot.x;
    turned.ty = position_.y + shift_.y - pivot.y;
    toParent_ = turned;
    transformKnown_ = true;
    return toParent_;
}

Transform Node::toWorld() const { return parent_ ? parent_->toWorld() * toParent() : toParent(); }
Point Node::toNodeSpace(Point world) const { return toWorld().inverse().apply(world); }
Point Node::toWorldSpace(Point local) const { return toWorld().apply(local); }

Rect Node::boundingBox() const {
    const Transform& t = toParent();
    const Point corners[] = {t.apply({0, 0}), t.apply({contentSize_.width, 0}), t.apply({0, contentSize_.height}),
                             t.apply({contentSize_.width, contentSize_.height})};
    Point low = corners[0], high = corners[0];
    for (const Point& corner : corners) {
        low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
        high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
    }
    return {low, {high.x - low.x, high.y - low.y}};
}

bool Node::canBeTouchedAt(Point world) const {
    if (!running_ || !visible_ || !responsive_ || toWorld().determinant() == 0) return false;
    for (const Node* above = parent_; above; above = above->parent_)
        if (!above->visible_ || !above->responsive_ || !above->showsChildrenAt(above->toNodeSpace(world))) return false;
    return true;
}

bool Node::hitTest(const Touch& touch) const {
    return Rect{{0, 0}, contentSize()}.contains(toNodeSpace(touch)) && canBeTouchedAt(touch.location);
}

bool Node::showsChildrenAt(Point) const { return true; }

bool Node::isBelow(const Node& other) const {
    const auto line = [](const Node* node) {
        std::vector<const Node*> nodes;
        for (; node; node = node->parent_) nodes.push_back(node);
        return nodes;
    };
    // Find the first difference between the two lists of ancestors, starting from the root.
    const std::vector<const Node*> mine = line(this), others = line(&other);
    const auto [own, its] = std::mismatch(mine.rbegin(), mine.rend(), others.rbegin(), others.rend());
    if (its == others.rend()) return own != mine.rend() && (*own)->z_ < 0;  // the other node is an ancestor of this one
    if (own == mine.rend()) return (*its)->z_ >= 0;
    return comesBefore(*own, *its);
}

// --- Lifecycle events. Their handlers may add, move or remove any node, including this one and its ancestors.

void Node::enter() {
    if (running_) return;
    const Ref<Node> alive(this);
    onEnter();
}

void Node::finishEntering() {
    if (!running_ || leaving_ || transitionFinished_) return;
    const Ref<Node> alive(this);
    onEnterTransitionFinished();
}

void Node::leave() {
    if (!running_ || leaving_) return;
    const Ref<Node> alive(this);
    const unsigned generation = attachGeneration_;
    leaving_ = true;
    onExit();
    leaving_ = false;
    if (parent_ && attachGeneration_ != generation) parent_->welcome(this);
}

void Node::onEnter() {
    running_ = true;
    transitionFinished_ = false;
    if (touchEnabled_) TouchDispatcher::instance().add(this, touchPriority_, swallowsTouches_);
    if (backKeyEnabled_) TouchDispatcher::instance().addBackKey(this);
    if (modal_) TouchDispatcher::instance().addModal(this);
    for (const Ref<Node>& child : held(children()))
        if (running_ && !leaving_ && child->parent_ == this && !child->leaving_) child->enter();
}

void Node::onEnterTransitionFinished() {
    transitionFinished_ = true;
    for (const Ref<Node>& child : held(children()))
        if (transitionFinished_ && child->parent_ == this) child->finishEntering();
}

void Node::onExit() {
    for (const Ref<Node>& child : held(children()))
        if (child->parent_ == this) child->leave();
    running_ = false;
    transitionFinished_ = false;
    if (touchEnabled_) TouchDispatcher::instance().remove(this);
    if (backKeyEnabled_) TouchDispatcher::instance().removeBackKey(this);
    if (modal_) TouchDispatcher::instance().removeModal(this);
}

// --- Actions

void Node::runAction(Action* action) {
    if (!action) {
        ASSERTION_LINE();
        return;
    }
    const Ref<Action> alive(action);
    action->begin(this);
    actions_.emplace_back(action);
}

void Node::stopAction(Action* action) {
    const auto place = std::find(actions_.begin(), actions_.end(), action);
    if (place == actions_.end()) return;
    const Ref<Action> alive = *place;
    actions_.erase(place);
    alive->end();
}

void Node::stopAllActions() {
    for (const Ref<Action>& action : std::exchange(actions_, {})) action->end();
}

// --- Touch input

void Node::setTouchEnabled(bool enabled) {
    if (touchEnabled_ == enabled) return;
    touchEnabled_ = enabled;
    if (!running_) return;
    if (enabled)
        TouchDispatcher::instance().add(this, touchPriority_, swallowsTouches_);
    else
        TouchDispatcher::instance().remove(this);
}

void Node::setTouchPriority(int priority) {
    if (touchPriority_ == priority) return;
    touchPriority_ = priority;
    if (running_ && touchEnabled_) TouchDispatcher::instance().add(this, touchPriority_, swallowsTouches_);
}

void Node::setSwallowsTouches(bool swallows) {
    swallowsTouches_ = swallows;
    if (running_ && touchEnabled_) TouchDispatcher::instance().add(this, touchPriority_, swallowsTouches_);
}

void Node::setBackKeyEnabled(bool enabled) {
    if (backKeyEnabled_ == enabled) return;
    backKeyEnabled_ = enabled;
    if (!running_) return;
    if (enabled)
        TouchDispatcher::instance().addBackKey(this);
    else
        TouchDispatcher::instance().removeBackKey(this);
}

void Node::setModal(bool modal) {
    if (modal_ == modal) return;
    modal_ = modal;
    if (!running_) return;
    if (modal)
        TouchDispatcher::instance().addModal(this);
    else
        TouchDispatcher::instance().removeModal(this);
}

bool Node::onTouchBegan(const Touch&) { return false; }
void Node::onTouchMoved(const Touch&) {}
void Node::onTouchEnded(const Touch&) {}
void Node::onTouchCancelled(const Touch&) {}
void Node::onBackKey() {}

// --- Layout files

bool Node::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    /// Calls the setter if the value could be converted to the required type.
    const auto set = [](const auto& read, const auto& setter) {
        if (read) setter(*read);
        return read.has_value();
    };
    if (name == "at") return set(value.point(), [&](Point p) { setPosition(p); });
    if (name == "size") return set(value.size(), [&](Size s) { setContentSize(s); });
    if (name == "anchor") return set(value.point(), [&](Point p) { setAnchor(p); });
    if (name == "rotation") return set(value.number(), [&](float n) { setRotation(n); });
    if (name == "visible") return set(value.flag(), [&](bool b) { setVisible(b); });
    if (name == "opacity") return set(value.integer(), [&](int n) { setOpacity(std::uint8_t(std::clamp(n, 0, 255))); });
    if (name == "color") return set(value.color(), [&](Color c) { setColor(c); });
    if (name == "z") return set(value.integer(), [&](int n) { setZ(n); });
    if (name == "tag") return set(value.integer(), [&](int n) { setTag(n); });
    if (name == "frame") {
        SpriteFrame* const frame = TextureCache::instance().frame(value.text());
        return frame && setLayoutFrame(frame);
    }
    if (name == "blend" && value.text() == "add") return effects().blend = kAdditive, true;
    if (name == "touch") return set(value.flag(), [&](bool b) { setTouchEnabled(b); });
    if (name == "priority") return set(value.integer(), [&](int n) { setTouchPriority(n); });
    if (name == "scale") {
        if (set(value.number(), [&](float n) { setScale(n); })) return true;
        return set(value.point(), [&](Point p) {
            setScaleX(p.x);
            setScaleY(p.y);
        });
    }
    return false;
}

bool Node::setLayoutFrame(SpriteFrame*) { return false; }

// --- Drawing

void Node::visit(Renderer& renderer) {
    if (!visible_ || opacity_ == 0) return;
    renderer.push(*this);
    const std::vector<Node*>& nodes = children();
    std::size_t i = 0;
    for (; i < nodes.size() && nodes[i]->z_ < 0; ++i) nodes[i]->visit(renderer);
    draw(renderer);
    for (; i < nodes.size(); ++i) nodes[i]->visit(renderer);
    renderer.pop();
}

void Node::draw(Renderer&) {}

Layer* Layer::create() { return initialized(new Layer); }

bool Layer::init() {
    setContentSize(Director::kStage);
    return Node::init();
}

}  // namespace engine
