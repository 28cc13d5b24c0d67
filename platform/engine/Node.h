// The node: one thing on the stage, with its children.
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
struct DrawEffects;

/// Children are drawn by z, then by arrival; those of negative z before the node itself.
class Node : public Object {
public:
    static constexpr int kNoTag = -1;

    static Node* create();
    Node();
    ~Node() override;
    /// Called once, by `create` and by the client's `createNode`. False: the node is dropped.
    virtual bool init();

    // --- The tree

    /// A child that has a parent already, one that holds this node, or none at all: an assertion line, and nothing
    /// changes.
    void addChild(Node* child);
    void addChild(Node* child, int z);
    /// Ends the subtree's actions, timelines and timers. All else stays: the node can be added again.
    void removeFromParent();
    void removeChild(Node* child);
    void removeAllChildren();
    /// Only pauses the subtree's actions, timelines and timers.
    void detachFromParent();
    /// Gives all that the layout says of this node to one without a parent: its place among its siblings and on the
    /// stage, its look, and the timelines that move it. This node is removed.
    void replaceBy(Node* other);

    Node* parent() const { return parent_; }
    /// The node and all above it.
    std::vector<Ref<Node>> branch();
    /// In drawing order. Copy it before calling anything that may change the tree.
    const std::vector<Node*>& children() const;
    Node* childWithTag(int tag) const;
    int tag() const { return tag_; }
    void setTag(int tag) { tag_ = tag; }
    int z() const { return z_; }
    void setZ(int z);
    /// On the stage: the scene above it is running.
    bool isRunning() const { return running_; }
    /// For `onExit`: the whole scene leaves the stage, and this node stands in it when it comes back.
    bool leavesWithScene() const;
    /// Another number each time that the node, or one that holds it, gets a parent.
    unsigned arrival() const;

    // --- Place and look

    Point position() const { return position_; }
    void setPosition(Point position);
    /// How far from its position it stands for the moment, as while it shakes.
    Point shift() const { return shift_; }
    void setShift(Point shift);
    /// The point of the node that stands at its position, and about which it turns and grows: (0, 0) is the lower left.
    Point anchor() const { return anchor_; }
    void setAnchor(Point anchor);
    Size contentSize() const { return contentSize_; }
    virtual void setContentSize(Size size);
    float scaleX() const { return scaleX_; }
    float scaleY() const { return scaleY_; }
    virtual void setScaleX(float scale);
    virtual void setScaleY(float scale);
    void setScale(float scale);
    /// Degrees, clockwise.
    float rotation() const { return rotation_; }
    void setRotation(float degrees);
    bool isVisible() const { return visible_; }
    void setVisible(bool visible) { visible_ = visible; }
    /// Opacity and colour reach the children.
    std::uint8_t opacity() const { return opacity_; }
    void setOpacity(std::uint8_t opacity) { opacity_ = opacity; }
    Color color() const { return color_; }
    void setColor(Color color) { color_ = color; }
    /// How it is drawn, where that differs from the plain way (Renderer.h). Made on first use.
    DrawEffects& effects();
    const DrawEffects* effectsIfAny() const { return effects_.get(); }

    // --- Spaces

    /// In the parent's space.
    Rect boundingBox() const;
    Point toNodeSpace(Point world) const;
    Point toWorldSpace(Point local) const;
    Point toNodeSpace(const Touch& touch) const { return toNodeSpace(touch.location); }
    const Transform& toParent() const;
    Transform toWorld() const;
    /// On the stage, visible with all above it, not shrunk to nothing, and not clipped away there by a scroll view.
    bool canBeTouchedAt(Point world) const;
    /// The touch lies within its content size, and can reach it there.
    bool isUnder(const Touch& touch) const;
    /// Where the node's children can be touched and seen, in its own space; true: everywhere.
    virtual bool showsChildrenAt(Point local) const;
    /// Both on one stage: the other one is drawn over this one.
    bool isBelow(const Node& other) const;

    // --- Hooks. An override calls its base first.

    virtual void onEnter();
    virtual void onEnterTransitionFinished();
    virtual void onExit();

    // --- Time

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
    /// From its start, also when it runs already, here or elsewhere.
    void runAction(Action* action);
    void stopAction(Action* action);
    void stopAllActions();

    // --- Touches. Kept across leaving and entering the stage.

    void setTouchEnabled(bool enabled);
    bool isTouchEnabled() const { return touchEnabled_; }
    void setTouchPriority(int priority);
    int touchPriority() const { return touchPriority_; }
    void setSwallowsTouches(bool swallows);
    void setBackKeyEnabled(bool enabled);
    /// Popups and message boxes: what is drawn below a modal node hears only of touches that nobody above has claimed,
    /// whatever the priorities.
    void setModal(bool modal);
    bool isModal() const { return modal_; }
    /// False: the node and all below it can be seen, but not touched.
    void setResponsive(bool responsive) { responsive_ = responsive; }
    /// True claims the touch.
    virtual bool onTouchBegan(const Touch& touch);
    virtual void onTouchMoved(const Touch& touch);
    virtual void onTouchEnded(const Touch& touch);
    virtual void onTouchCancelled(const Touch& touch);
    virtual void onBackKey();

    // --- Layouts

    /// A layout root holds its timeline player here.
    Object* userObject() const { return userObject_.get(); }
    void setUserObject(Object* object) { userObject_ = object; }
    /// Takes one property of a layout file; false when the node has none of that name, or it does not fit.
    virtual bool setLayoutProperty(std::string_view name, const LayoutValue& value);
    /// Shows a picture, as layouts and timelines ask for it; false when the node has no place for one.
    virtual bool setLayoutFrame(SpriteFrame* frame);
    /// Takes a child of the layout file.
    virtual void addLayoutChild(Node* child) { addChild(child); }

    // --- Drawing

    /// The node with its children.
    virtual void visit(Renderer& renderer);
    /// The node alone, in its own space.
    virtual void draw(Renderer& renderer);

private:
    friend class Director;
    // Each calls its hook, once, and keeps the node alive meanwhile.
    void enter();
    void finishEntering();
    void leave();
    void welcome(Node* child);
    void attach(Node* child);
    void removeChildAnd(Node* child, bool cleanup);
    void cleanup();
    void sortChildren() const;
    static bool comesBefore(const Node* a, const Node* b);

    Node* parent_ = nullptr;
    mutable std::vector<Node*> children_;  // one reference each
    mutable bool childrenSorted_ = true;
    mutable bool transformKnown_ = false;
    bool visible_ = true;
    bool running_ = false;
    bool leaving_ = false;  // `onExit` is under way
    bool transitionFinished_ = false;
    bool touchEnabled_ = false;
    bool swallowsTouches_ = true;
    bool backKeyEnabled_ = false;
    bool modal_ = false;
    bool responsive_ = true;
    std::uint8_t opacity_ = 255;
    Color color_;
    int z_ = 0;
    int tag_ = kNoTag;
    int touchPriority_ = 0;
    unsigned arrival_ = 0;  // another one after each `addChild`
    Point position_;
    Point shift_;
    Point anchor_;
    Size contentSize_;
    float scaleX_ = 1;
    float scaleY_ = 1;
    float rotation_ = 0;
    mutable Transform toParent_;
    std::unique_ptr<DrawEffects> effects_;
    Ref<Object> userObject_;
    std::vector<Ref<Action>> actions_;
};

/// Calls a method of a node's delegate, if there is one. It may end itself there, so these are kept alive until its
/// method has returned: the node and all above it, of which the delegate mostly is one, and a delegate that shows that
/// it is an object.
template <class Delegate, class Base, class... Parameters, class... Args>
void tell(Node* node, Delegate* delegate, void (Base::*method)(Parameters...), Args&&... args) {
    if (!delegate) return;
    const std::vector<Ref<Node>> branch = node->branch();
    const Ref<Object> alive(dynamic_cast<Object*>(delegate));  // null where it is a private base
    (delegate->*method)(std::forward<Args>(args)...);
}

/// A node as large as the stage, which can be made to take touches.
class Layer : public Node {
public:
    static Layer* create();
    bool init() override;
};

}  // namespace engine
