#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Action.h"
#include "engine/Geometry.h"
#include "engine/Object.h"
#include "engine/Scheduler.h"
#include "engine/Touch.h"

namespace engine {

class LayoutValue;
class Renderer;
class SpriteFrame;
struct RenderState;

/// Base class of everything on screen. Children are drawn in order of their z values. Those with the same z are drawn
/// in the order in which they were added. Children with a negative z are drawn before the node itself.
class Node : public Object {
public:
    static constexpr int kNoTag = -1;

    static Node* create();
    Node();
    ~Node() override;
    /// Initializes the node. Called once, by `create` or by the client's `createNode`. If it returns false, the node is
    /// destroyed.
    virtual bool init();

    // --- Parent and children

    /// Adds a child. If `child` is null, already has a parent, or contains this node, nothing changes and an error is
    /// logged.
    void addChild(Node* child);
    void addChild(Node* child, int z);
    /// Removes the node from its parent and stops the actions, timelines and timers of its subtree. Its other state is
    /// kept, and it can be added again.
    void removeFromParent();
    void removeChild(Node* child);
    void removeAllChildren();
    /// Removes the node from its parent, but only pauses the actions, timelines and timers of its subtree.
    void detachFromParent();
    /// Replaces this node with another one, which must not have a parent. The replacement takes over this node's
    /// position, drawing order and appearance, and the timelines that animate it.
    void replaceWith(Node* replacement);

    Node* parent() const { return parent_; }
    std::vector<Ref<Node>> selfAndAncestors();
    /// Returns the children in drawing order. Copy the list before calling anything that may change the tree.
    const std::vector<Node*>& children() const;
    Node* childWithTag(int tag) const;
    int tag() const { return tag_; }
    void setTag(int tag) { tag_ = tag; }
    int z() const { return z_; }
    void setZ(int z);
    /// Whether the node is part of a scene on screen. Also true for hidden nodes.
    bool isOnScreen() const { return onScreen_; }
    /// Whether the whole scene is leaving the screen, not only this node. If so, the node appears again when the scene
    /// returns. Only for use in `onExit`.
    bool isSceneLeaving() const;
    /// Returns a number that changes each time the node or one of its ancestors is added to a parent. A late callback
    /// can compare it to find out whether its screen has been closed and opened again.
    unsigned attachGeneration() const;

    // --- Position and appearance

    Point position() const { return position_; }
    void setPosition(Point position);
    /// Temporary offset from the position, for example during a shake.
    Point positionOffset() const { return positionOffset_; }
    void setPositionOffset(Point offset);
    /// The point inside the node that `position` refers to: (0, 0) is the node's lower left corner, (1, 1) the upper
    /// right. The node rotates and scales around this point.
    Point anchor() const { return anchor_; }
    void setAnchor(Point anchor);
    Size contentSize() const { return contentSize_; }
    virtual void setContentSize(Size size);
    float scaleX() const { return scaleX_; }
    float scaleY() const { return scaleY_; }
    virtual void setScaleX(float scale);
    virtual void setScaleY(float scale);
    void setScale(float scale);
    /// Rotation in degrees, clockwise.
    float rotation() const { return rotation_; }
    void setRotation(float degrees);
    bool isVisible() const { return visible_; }
    void setVisible(bool visible) { visible_ = visible; }
    /// Opacity and colour also apply to the children.
    std::uint8_t opacity() const { return opacity_; }
    void setOpacity(std::uint8_t opacity) { opacity_ = opacity; }
    Color color() const { return color_; }
    void setColor(Color color) { color_ = color; }
    /// Returns the render state: shader, textures and blending (Renderer.h). It is created on first use.
    RenderState& mutableRenderState();
    const RenderState* findRenderState() const { return renderState_.get(); }

    // --- Coordinates

    /// Returns the node's bounding box, in the parent's coordinates.
    Rect boundingBox() const;
    Point toNodeSpace(Point worldPoint) const;
    Point toWorldSpace(Point localPoint) const;
    Point toNodeSpace(const Touch& touch) const { return toNodeSpace(touch.location); }
    const Transform& transformToParent() const;
    Transform transformToWorld() const;
    /// Whether the player can touch the node at this point. The node must be on screen, visible, interactive and not
    /// scaled to 0, and no scroll view may clip the point.
    bool canBeTouchedAt(Point worldPoint) const;
    /// Whether a touch hits the node: the touch is inside the node's rectangle, and the node can be touched at this
    /// point.
    bool hitTest(const Touch& touch) const;
    /// Whether the player can see and touch the node's children at a point, given in the node's coordinates. Only
    /// scroll views restrict this.
    virtual bool showsChildrenAt(Point localPoint) const;
    /// Whether the other node is drawn above this one. Both must be in the same scene.
    bool isBelow(const Node& otherNode) const;

    // --- Lifecycle events. Overrides must call the base class first. Only `onExit` may call it last, if its work
    // requires the children to be on screen.

    virtual void onEnter();
    virtual void onEnterTransitionFinished();
    virtual void onExit();

    // --- Timers and actions

    template <class Self>
    void schedule(void (Self::*method)(float), float interval = 0) {
        Scheduler::instance().schedule(static_cast<Self*>(this), method, interval);
    }
    template <class Self>
    void scheduleOnce(void (Self::*method)(float), float delay) {
        Scheduler::instance().scheduleOnce(static_cast<Self*>(this), method, delay);
    }
    template <class Self>
    void unschedule(void (Self::*method)(float)) {
        Scheduler::instance().unschedule(this, method);
    }
    /// Starts an action from the beginning. If it is already running, on this or another node, stops it first.
    void runAction(Action* action);
    void stopAction(Action* action);
    void stopAllActions();

    // --- Touch input. The settings are kept while the node is off screen.

    void setTouchEnabled(bool enabled);
    bool isTouchEnabled() const { return touchEnabled_; }
    void setTouchPriority(int priority);
    int touchPriority() const { return touchPriority_; }
    void setSwallowsTouches(bool swallows);
    void setBackKeyEnabled(bool enabled);
    /// Makes the node modal, for popups and message boxes. Nodes drawn below it only receive touches that neither it
    /// nor any node above it has claimed, regardless of touch priorities.
    void setModal(bool modal);
    bool isModal() const { return modal_; }
    /// Sets whether the node and its subtree respond to touches. They stay visible in either case.
    void setInteractive(bool interactive) { interactive_ = interactive; }
    /// Returns whether the node claims the touch. If not, it receives no further events for this touch.
    virtual bool onTouchBegan(const Touch& touch);
    virtual void onTouchMoved(const Touch& touch);
    virtual void onTouchEnded(const Touch& touch);
    virtual void onTouchCancelled(const Touch& touch);
    virtual void onBackKey();

    // --- Layout files

    /// Additional object that the node owns. The root node of a layout stores its `TimelinePlayer` here.
    Object* userObject() const { return userObject_.get(); }
    void setUserObject(Object* object) { userObject_ = object; }
    /// Sets a property from a layout file. Returns false if the node doesn't have this property or the value is
    /// invalid.
    virtual bool setLayoutProperty(std::string_view name, const LayoutValue& value);
    /// Shows an image set by a layout file or a timeline. Returns false if the node can't show images.
    virtual bool setLayoutFrame(SpriteFrame* frame);
    /// Adds a child defined in a layout file.
    virtual void addLayoutChild(Node* child) { addChild(child); }

    // --- Drawing

    /// Draws the node and its children.
    virtual void visit(Renderer& renderer);
    /// Draws only the node itself, in its own coordinates.
    virtual void draw(Renderer& renderer);

private:
    friend class Director;
    // These functions call `onEnter`, `onEnterTransitionFinished` and `onExit`, unless that has already happened. They
    // keep the node alive until the call returns.
    void enterScreen();
    void finishEntering();
    void exitScreen();
    void enterChildIfOnScreen(Node* child);
    void attachChild(Node* child);
    /// Whether the actions, timelines and timers of a removed node and its children are stopped or only paused.
    enum class RemovalMode { kStopAnimations, kPauseAnimations };
    void detachChild(Node* child, RemovalMode mode);
    /// Stops the actions, timelines and timers of the node and its children.
    void stopSubtree();
    void sortChildren() const;
    static bool isDrawnBefore(const Node* a, const Node* b);

    Node* parent_ = nullptr;
    mutable std::vector<Node*> children_;  // the node owns one reference to each child
    mutable bool childrenSorted_ = true;
    mutable bool transformValid_ = false;
    bool visible_ = true;
    bool onScreen_ = false;
    bool exiting_ = false;  // `onExit` is running
    bool transitionFinished_ = false;
    bool touchEnabled_ = false;
    bool swallowsTouches_ = true;
    bool backKeyEnabled_ = false;
    bool modal_ = false;
    bool interactive_ = true;
    std::uint8_t opacity_ = 255;
    Color color_;
    int z_ = 0;
    int tag_ = kNoTag;
    int touchPriority_ = 0;
    unsigned attachGeneration_ = 0;  // changes each time this node is added to a parent
    Point position_;
    Point positionOffset_;
    Point anchor_;
    Size contentSize_;
    float scaleX_ = 1;
    float scaleY_ = 1;
    float rotation_ = 0;
    mutable Transform transformToParent_;
    std::unique_ptr<RenderState> renderState_;
    Ref<Object> userObject_;
    std::vector<Ref<Action>> actions_;
};

/// Calls a method of a node's delegate, unless the delegate is null. Because the method may release the node and the
/// delegate, this function keeps them alive until it returns: it holds references to the node, to its ancestors (the
/// delegate is usually one of them), and to the delegate if it is an `Object`.
template <class Delegate, class Base, class... Parameters, class... Args>
void callDelegate(Node* node, Delegate* delegate, void (Base::*method)(Parameters...), Args&&... args) {
    if (!delegate) return;
    const std::vector<Ref<Node>> keepNodesAlive = node->selfAndAncestors();
    // Stays empty if the delegate doesn't publicly derive from `Object`, because `dynamic_cast` then returns null.
    const Ref<Object> keepDelegateAlive(dynamic_cast<Object*>(delegate));
    (delegate->*method)(std::forward<Args>(args)...);
}

/// Node with the size of the screen: 480 x 320 points.
class Layer : public Node {
public:
    static Layer* create();
    bool init() override;
};

}  // namespace engine
