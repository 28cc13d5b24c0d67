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

/// Copies a list of nodes and keeps them alive, so that a loop over the copy can call code that removes nodes from the
/// tree.
std::vector<Ref<Node>> retained(const std::vector<Node*>& nodes) { return {nodes.begin(), nodes.end()}; }

}  // namespace

Node* Node::create() { return initAndAutorelease(new Node); }
Node::Node() = default;

Node::~Node() {
    // Detach all children before releasing any of them. If a child still had its parent, its destructor could access
    // this half-destroyed node.
    const std::vector<Node*> formerChildren = std::exchange(children_, {});
    for (Node* child : formerChildren) child->parent_ = nullptr;
    for (Node* child : formerChildren) child->release();
}

bool Node::init() { return true; }

// --- Parent and children

void Node::addChild(Node* child) { attachChild(child); }

void Node::addChild(Node* child, int z) {
    if (child && !child->parent_) child->z_ = z;
    attachChild(child);
}

void Node::attachChild(Node* child) {
    bool canBeAttached = child && !child->parent_;
    // A node can't become a child of itself or of its own descendants.
    for (const Node* node = this; canBeAttached && node; node = node->parent_) canBeAttached = node != child;
    if (!canBeAttached) {
        LOG_FAILED_ASSERTION();
        return;
    }
    static unsigned lastGeneration = 0;
    child->retain();
    child->parent_ = this;
    child->attachGeneration_ = ++lastGeneration;
    childrenSorted_ = children_.empty() || (childrenSorted_ && children_.back()->z_ <= child->z_);
    children_.push_back(child);
    enterChildIfOnScreen(child);
}

/// Calls the child's `onEnter` if this node is on screen, and `onEnterTransitionFinished` if this node's transition has
/// finished. Does nothing while the child's `onExit` is still running: `exitScreen` calls this function again later.
void Node::enterChildIfOnScreen(Node* child) {
    if (!onScreen_ || exiting_ || child->exiting_) return;
    const Ref<Node> keepAlive(this), keepChildAlive(child);
    child->enterScreen();
    if (transitionFinished_ && child->parent_ == this) child->finishEntering();
}

void Node::removeFromParent() {
    if (parent_) parent_->detachChild(this, RemovalMode::kStopAnimations);
}

void Node::detachFromParent() {
    if (parent_) parent_->detachChild(this, RemovalMode::kPauseAnimations);
}

void Node::replaceWith(Node* replacement) {
    if (!parent_ || !replacement || replacement->parent_) {
        LOG_FAILED_ASSERTION();
        return;
    }
    replacement->setPosition(position_);
    replacement->setAnchor(anchor_);
    replacement->setScaleX(scaleX_);
    replacement->setScaleY(scaleY_);
    replacement->setRotation(rotation_);
    replacement->setVisible(visible_);
    replacement->setOpacity(opacity_);
    replacement->setColor(color_);
    replacement->setTag(tag_);
    if (renderState_) replacement->renderState_ = std::move(renderState_);
    for (Node* ancestor = parent_; ancestor; ancestor = ancestor->parent_)
        if (auto* const player = dynamic_cast<TimelinePlayer*>(ancestor->userObject()))
            player->replaceAnimatedNode(*this, *replacement);

    const Ref<Node> keepAlive(this), parent(parent_);
    const unsigned originalGeneration = attachGeneration_;
    removeFromParent();
    parent->addChild(replacement, z_);
    replacement->attachGeneration_ = originalGeneration;  // keeps the drawing order among children with the same z
    parent->childrenSorted_ = false;
}

void Node::removeChild(Node* child) {
    if (child && child->parent_ == this) detachChild(child, RemovalMode::kStopAnimations);
}

std::vector<Ref<Node>> Node::selfAndAncestors() {
    std::vector<Ref<Node>> nodes;
    for (Node* node = this; node; node = node->parent_) nodes.emplace_back(node);
    return nodes;
}

bool Node::isSceneLeaving() const {
    const Node* root = this;
    while (root->parent_) root = root->parent_;
    return root->exiting_;
}

unsigned Node::attachGeneration() const {
    // Generations only increase, so the highest one changes whenever this node or an ancestor is added to a parent.
    unsigned latestGeneration = 0;
    for (const Node* node = this; node; node = node->parent_)
        latestGeneration = std::max(latestGeneration, node->attachGeneration_);
    return latestGeneration;
}

void Node::removeAllChildren() {
    for (const Ref<Node>& child : retained(children_)) removeChild(child.get());
}

void Node::detachChild(Node* child, RemovalMode mode) {
    const Ref<Node> keepAlive(this), keepChildAlive(child);
    const unsigned oldGeneration = child->attachGeneration_;
    child->exitScreen();
    const bool hasBeenMoved = child->parent_ != this || child->attachGeneration_ != oldGeneration;
    if (hasBeenMoved) return;  // `onExit` has already removed the child or moved it
    if (mode == RemovalMode::kStopAnimations) child->stopSubtree();
    std::erase(children_, child);
    child->parent_ = nullptr;
    child->release();
}

void Node::stopSubtree() {
    stopAllActions();
    Scheduler::instance().unscheduleAll(this);
    if (auto* const player = dynamic_cast<TimelinePlayer*>(userObject_.get())) player->stop();
    for (const Ref<Node>& child : retained(children_)) child->stopSubtree();
}

void Node::sortChildren() const {
    if (childrenSorted_) return;
    std::sort(children_.begin(), children_.end(), isDrawnBefore);
    childrenSorted_ = true;
}

bool Node::isDrawnBefore(const Node* a, const Node* b) {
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
    transformValid_ = false;
}

void Node::setPositionOffset(Point offset) {
    positionOffset_ = offset;
    transformValid_ = false;
}

void Node::setAnchor(Point anchor) {
    anchor_ = anchor;
    transformValid_ = false;
}

void Node::setContentSize(Size size) {
    contentSize_ = size;
    transformValid_ = false;
}

void Node::setScaleX(float scale) {
    scaleX_ = scale;
    transformValid_ = false;
}

void Node::setScaleY(float scale) {
    scaleY_ = scale;
    transformValid_ = false;
}

void Node::setScale(float scale) {
    setScaleX(scale);
    setScaleY(scale);
}

void Node::setRotation(float degrees) {
    rotation_ = degrees;
    transformValid_ = false;
}

RenderState& Node::mutableRenderState() {
    if (!renderState_) renderState_ = std::make_unique<RenderState>();
    return *renderState_;
}

// --- Coordinates

const Transform& Node::transformToParent() const {
    if (transformValid_) return transformToParent_;
    const float angle = -rotation_ * std::numbers::pi_v<float> / 180;
    const float cosine = rotation_ == 0 ? 1 : std::cos(angle);
    const float sine = rotation_ == 0 ? 0 : std::sin(angle);
    Transform transform{cosine * scaleX_, sine * scaleX_, -sine * scaleY_, cosine * scaleY_, 0, 0};
    const Point anchorOffset = transform.apply({anchor_.x * contentSize_.width, anchor_.y * contentSize_.height});
    transform.tx = position_.x + positionOffset_.x - anchorOffset.x;
    transform.ty = position_.y + positionOffset_.y - anchorOffset.y;
    transformToParent_ = transform;
    transformValid_ = true;
    return transformToParent_;
}

Transform Node::transformToWorld() const {
    return parent_ ? parent_->transformToWorld() * transformToParent() : transformToParent();
}
Point Node::toNodeSpace(Point worldPoint) const { return transformToWorld().inverse().apply(worldPoint); }
Point Node::toWorldSpace(Point localPoint) const { return transformToWorld().apply(localPoint); }

Rect Node::boundingBox() const {
    const auto [width, height] = contentSize_;
    const Transform& transform = transformToParent();
    const Point corners[] = {transform.apply({0, 0}), transform.apply({width, 0}), transform.apply({0, height}),
                             transform.apply({width, height})};
    Point lowerLeft = corners[0], upperRight = corners[0];
    for (const Point& corner : corners) {
        lowerLeft = {std::min(lowerLeft.x, corner.x), std::min(lowerLeft.y, corner.y)};
        upperRight = {std::max(upperRight.x, corner.x), std::max(upperRight.y, corner.y)};
    }
    return {lowerLeft, {upperRight.x - lowerLeft.x, upperRight.y - lowerLeft.y}};
}

bool Node::canBeTouchedAt(Point worldPoint) const {
    const bool isScaledToZero = transformToWorld().determinant() == 0;
    if (!onScreen_ || !visible_ || !interactive_ || isScaledToZero) return false;
    for (const Node* ancestor = parent_; ancestor; ancestor = ancestor->parent_) {
        const bool isClipped = !ancestor->showsChildrenAt(ancestor->toNodeSpace(worldPoint));
        if (!ancestor->visible_ || !ancestor->interactive_ || isClipped) return false;
    }
    return true;
}

bool Node::hitTest(const Touch& touch) const {
    return Rect{{0, 0}, contentSize()}.contains(toNodeSpace(touch)) && canBeTouchedAt(touch.location);
}

bool Node::showsChildrenAt(Point) const { return true; }

bool Node::isBelow(const Node& otherNode) const {
    const auto pathToRoot = [](const Node* node) {
        std::vector<const Node*> path;
        for (; node; node = node->parent_) path.push_back(node);
        return path;
    };
    // Starting from the root, find the nodes at which the paths diverge. They are children of the same parent.
    const std::vector<const Node*> ownPath = pathToRoot(this), otherPath = pathToRoot(&otherNode);
    const auto [ownBranch, otherBranch] =
        std::mismatch(ownPath.rbegin(), ownPath.rend(), otherPath.rbegin(), otherPath.rend());
    const bool isSameNode = ownBranch == ownPath.rend() && otherBranch == otherPath.rend();
    const bool isOtherAncestor = otherBranch == otherPath.rend();
    const bool isOtherDescendant = ownBranch == ownPath.rend();
    if (isSameNode) return false;
    if (isOtherAncestor) return (*ownBranch)->z_ < 0;  // children with a negative z are drawn before their parent
    if (isOtherDescendant) return (*otherBranch)->z_ >= 0;
    return isDrawnBefore(*ownBranch, *otherBranch);
}

// --- Lifecycle events. Their handlers may add, move or remove any node, including this one and its ancestors.

void Node::enterScreen() {
    if (onScreen_) return;
    const Ref<Node> keepAlive(this);
    onEnter();
}

void Node::finishEntering() {
    if (!onScreen_ || exiting_ || transitionFinished_) return;
    const Ref<Node> keepAlive(this);
    onEnterTransitionFinished();
}

void Node::exitScreen() {
    if (!onScreen_ || exiting_) return;
    const Ref<Node> keepAlive(this);
    const unsigned oldGeneration = attachGeneration_;
    exiting_ = true;
    onExit();
    exiting_ = false;
    // If `onExit` has added the node to another parent, the node hasn't entered the screen there yet, because it was
    // still exiting. Enter it now.
    const bool hasNewParent = parent_ && attachGeneration_ != oldGeneration;
    if (hasNewParent) parent_->enterChildIfOnScreen(this);
}

void Node::onEnter() {
    onScreen_ = true;
    transitionFinished_ = false;
    if (touchEnabled_) TouchDispatcher::instance().add(this, touchPriority_, swallowsTouches_);
    if (backKeyEnabled_) TouchDispatcher::instance().addBackKey(this);
    if (modal_) TouchDispatcher::instance().addModal(this);
    // Check the state before each child, because the previous child's `onEnter` may have removed or moved any node.
    for (const Ref<Node>& child : retained(children()))
        if (onScreen_ && !exiting_ && child->parent_ == this && !child->exiting_) child->enterScreen();
}

void Node::onEnterTransitionFinished() {
    transitionFinished_ = true;
    for (const Ref<Node>& child : retained(children()))
        if (transitionFinished_ && child->parent_ == this) child->finishEntering();
}

void Node::onExit() {
    for (const Ref<Node>& child : retained(children()))
        if (child->parent_ == this) child->exitScreen();
    onScreen_ = false;
    transitionFinished_ = false;
    if (touchEnabled_) TouchDispatcher::instance().remove(this);
    if (backKeyEnabled_) TouchDispatcher::instance().removeBackKey(this);
    if (modal_) TouchDispatcher::instance().removeModal(this);
}

// --- Actions

void Node::runAction(Action* action) {
    if (!action) {
        LOG_FAILED_ASSERTION();
        return;
    }
    const Ref<Action> keepAlive(action);
    action->begin(this);
    actions_.emplace_back(action);
}

void Node::stopAction(Action* action) {
    const auto it = std::find(actions_.begin(), actions_.end(), action);
    if (it == actions_.end()) return;
    const Ref<Action> keepAlive = *it;
    actions_.erase(it);
    action->end();
}

void Node::stopAllActions() {
    for (const Ref<Action>& action : std::exchange(actions_, {})) action->end();
}

// --- Touch input

void Node::setTouchEnabled(bool enabled) {
    if (touchEnabled_ == enabled) return;
    touchEnabled_ = enabled;
    if (!onScreen_) return;
    if (enabled)
        TouchDispatcher::instance().add(this, touchPriority_, swallowsTouches_);
    else
        TouchDispatcher::instance().remove(this);
}

void Node::setTouchPriority(int priority) {
    if (touchPriority_ == priority) return;
    touchPriority_ = priority;
    // `add` also updates the settings of a node that is already registered.
    if (onScreen_ && touchEnabled_) TouchDispatcher::instance().add(this, touchPriority_, swallowsTouches_);
}

void Node::setSwallowsTouches(bool swallows) {
    swallowsTouches_ = swallows;
    // `add` also updates the settings of a node that is already registered.
    if (onScreen_ && touchEnabled_) TouchDispatcher::instance().add(this, touchPriority_, swallowsTouches_);
}

void Node::setBackKeyEnabled(bool enabled) {
    if (backKeyEnabled_ == enabled) return;
    backKeyEnabled_ = enabled;
    if (!onScreen_) return;
    if (enabled)
        TouchDispatcher::instance().addBackKey(this);
    else
        TouchDispatcher::instance().removeBackKey(this);
}

void Node::setModal(bool modal) {
    if (modal_ == modal) return;
    modal_ = modal;
    if (!onScreen_) return;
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
    /// Calls the setter with the converted value. Returns false if the conversion has failed.
    const auto set = [](const auto& convertedValue, const auto& setter) {
        if (convertedValue) setter(*convertedValue);
        return convertedValue.has_value();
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
    if (name == "blend" && value.text() == "add") {
        mutableRenderState().blend = kAdditive;
        return true;
    }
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
    const std::vector<Node*>& sortedChildren = children();
    std::size_t i = 0;
    for (; i < sortedChildren.size() && sortedChildren[i]->z_ < 0; ++i) sortedChildren[i]->visit(renderer);
    draw(renderer);
    for (; i < sortedChildren.size(); ++i) sortedChildren[i]->visit(renderer);
    renderer.pop();
}

void Node::draw(Renderer&) {}

Layer* Layer::create() { return initAndAutorelease(new Layer); }

bool Layer::init() {
    setContentSize(Director::kStageSize);
    return Node::init();
}

}  // namespace engine
