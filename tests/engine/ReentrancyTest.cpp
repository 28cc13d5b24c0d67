// Tests that a node's callbacks can remove, destroy, move or add any node. Each kind of change is made once in each
// kind of callback. Afterwards, every node must report correctly whether it is on screen, and no node may leak.
#include <set>

#include "engine/FramePool.h"
#include "engine/Notifications.h"
#include "engine/Timeline.h"
#include "support/Stage.h"

using namespace engine;

namespace {

struct TestNode;
using NodeChange = void (*)(TestNode& self);

/// A change to the node tree, such as removing a node. `node` makes it when the given callback is first called.
struct PlannedChange {
    std::string callbackName;
    NodeChange applyChange = nullptr;
    TestNode* node = nullptr;  // set to null when the change is made
};

// The callbacks count the call and let the base class finish before they run the planned change.
// The change may trigger more callbacks on the same node, which must find the earlier one
// complete.
struct TestNode : Node, TimelineDelegate {
    explicit TestNode(PlannedChange& plannedChange) : plannedChange(plannedChange) {
        existingNodes().insert(this);
        setTouchEnabled(true);
        // Every node here claims the touch. If claiming also swallowed it, the nodes behind the
        // first one would not be asked, and the planned node might miss its callback.
        setSwallowsTouches(false);
        setBackKeyEnabled(true);
        // The temporary reference ends with this statement, so from here on the player lives
        // through the node's user object.
        setUserObject(Ref<TimelinePlayer>::adopt(new TimelinePlayer(this, {})).get());
        static_cast<TimelinePlayer*>(userObject())->setDelegate(this);
        Notifications::instance().add(this, "notice", [this](Object*) { runPlannedChange("notice"); });
    }
    ~TestNode() override { existingNodes().erase(this); }
    // The constructor adds each node and the destructor takes it out, so the set lists exactly the
    // nodes that are alive. It holds plain pointers, so it can't hide a leak by keeping a node
    // alive itself.
    static std::set<TestNode*>& existingNodes() {
        static std::set<TestNode*> nodes;
        return nodes;
    }
    static TestNode* create(PlannedChange& plannedChange) {
        auto* const node = new TestNode(plannedChange);
        node->autorelease();
        return node;
    }

    /// Makes the planned change if it is planned for this node and this callback.
    void runPlannedChange(const std::string& callbackName) {
        if (plannedChange.node != this || plannedChange.callbackName != callbackName) return;
        // Cleared before the change is made, because the change can trigger the same callback
        // again, such as "exit" in a node that removes and re-adds itself. The null also tells the
        // test that the callback was reached.
        plannedChange.node = nullptr;
        plannedChange.applyChange(*this);
        name += "!";  // writes to freed memory if the node has already been destroyed
    }
    void onEnter() override {
        ++enterCount;
        Node::onEnter();
        runPlannedChange("enter");
    }
    void onEnterTransitionFinished() override {
        ++finishedTransitionCount;
        Node::onEnterTransitionFinished();
        runPlannedChange("finished");
    }
    void onExit() override {
        ++exitCount;
        // Unlike the other two counters, this one restarts at each exit. After a node is removed
        // and re-added, `enterCount` is 2 and `exitCount` is 1, but this is 1 again.
        finishedTransitionCount = 0;
        Node::onExit();
        runPlannedChange("exit");
    }
    bool onTouchBegan(const Touch&) override {
        runPlannedChange("began");
        return true;
    }
    void onTouchMoved(const Touch&) override { runPlannedChange("moved"); }
    void onTouchEnded(const Touch&) override { runPlannedChange("ended"); }
    void onTouchCancelled(const Touch&) override { runPlannedChange("cancelled"); }
    void onBackKey() override { runPlannedChange("back key"); }
    void onAnimationSequenceCompleted(const std::string&) override { runPlannedChange("timeline"); }
    void tick(float) { runPlannedChange("timer"); }

    // Shared by all nodes of a scenario, including those that a change adds later, so the change
    // is made once in total. The object must outlive all of these nodes.
    PlannedChange& plannedChange;
    std::string name = "a node with a name that needs memory";
    int enterCount = 0, exitCount = 0, finishedTransitionCount = 0;
};

// --- Changes and callbacks

const std::pair<const char*, NodeChange> kChanges[] = {
    {"removes itself", [](TestNode& self) { self.removeFromParent(); }},
    {"removes and re-adds itself",
     [](TestNode& self) {
         Node* const parent = self.parent();
         if (!parent) return;
         self.removeFromParent();
         parent->addChild(&self);
     }},
    {"moves to the scene",
     [](TestNode& self) {
         // Detaching keeps the node's timers, whereas `removeFromParent()` stops them, so this
         // covers the other way of leaving a parent.
         self.detachFromParent();
         Director::instance().runningScene()->addChild(&self);
     }},
    {"removes its parent",
     [](TestNode& self) {
         if (self.parent()) self.parent()->removeFromParent();
     }},
    {"removes and re-adds its parent",
     [](TestNode& self) {
         // The reference keeps the parent alive between its removal and its return to the scene.
         const Ref<Node> parent = self.parent();
         // A parent that has no parent itself, such as the scene, can't be taken out and added
         // again.
         if (!parent || !parent->parent()) return;
         parent->removeFromParent();
         Director::instance().runningScene()->addChild(parent.get());
     }},
    {"destroys its siblings",
     [](TestNode& self) {
         if (!self.parent()) return;
         // Loops over a copy, because each removal alters the parent's own list of children.
         for (Node* const node : std::vector<Node*>(self.parent()->children()))
             if (node != &self) node->removeFromParent();
         // Releases the pool now instead of later, so that nodes are destroyed while the callback
         // is still running.
         drainFramePool();
     }},
    {"destroys all nodes",
     [](TestNode&) {
         Director::instance().runningScene()->removeAllChildren();
         drainFramePool();
     }},
    {"adds another node",
     [](TestNode& self) { (self.parent() ? *self.parent() : self).addChild(TestNode::create(self.plannedChange)); }},
    {"replaces the scene", [](TestNode&) { Director::instance().replace(Scene::create()); }},
    {"fades to another scene", [](TestNode&) { Director::instance().replace(Scene::create(), 0.05f); }},
};
// Each name must match a string passed to `runPlannedChange()`, or the change is never made and
// the test fails. Twelve callbacks and ten changes give 120 scenarios.
constexpr const char* kCallbacks[] = {"enter",     "finished", "exit",  "began",  "moved",  "ended",
                                      "cancelled", "back key", "timer", "action", "notice", "timeline"};

class Reentrancy : public Stage {
protected:
    void expectConsistentState(const char* situation) {
        // The checks below assume a single scene, but two are on screen during a fade.
        if (Director::instance().isChangingScene()) return;
        for (const TestNode* const node : TestNode::existingNodes()) {
            const Node* root = node;
            while (root->parent()) root = root->parent();
            // A node is on screen exactly when its topmost ancestor is the current scene. A node
            // that was removed with its parent has another root, so it must report false.
            EXPECT_EQ(node->isOnScreen(), root == scene()) << situation;
            // The boolean counts as 1 or 0, so a node on screen has entered once more than it has
            // exited, and any other node equally often.
            EXPECT_EQ(node->enterCount - node->exitCount, node->isOnScreen()) << situation;
            EXPECT_EQ(node->finishedTransitionCount, node->isOnScreen()) << situation;
        }
    }

    /// Creates a group of nodes and triggers all their callbacks. One of the nodes makes the planned change.
    void runScenario(PlannedChange& plannedChange) {
        Node* const parent = TestNode::create(plannedChange);
        for (int i = 0; i < 3; ++i) {
            TestNode* const node = TestNode::create(plannedChange);
            const bool isMiddleNode = i == 1;
            // The middle node has a sibling on each side, a parent and a child, so its change
            // affects nodes that the engine has already visited and nodes that it has yet to
            // visit.
            if (isMiddleNode) plannedChange.node = node;
            parent->addChild(node);
            node->addChild(TestNode::create(plannedChange));
        }
        // Weak, because the change may destroy the whole group. `lock()` then returns null and the
        // final removal is skipped.
        const Weak<Node> weakParent = parent;
        scene()->addChild(parent);
        expectConsistentState("after adding the nodes");

        // The first round reaches "ended". In the second, the finger stays down, so
        // `cancelTouch()` reaches "cancelled".
        for (const bool liftsFinger : {true, false}) {
            press({1, 1});
            slide({2, 2});
            if (liftsFinger) lift({3, 3});
            TouchDispatcher::instance().cancelTouch();
            runFrames(1);
            expectConsistentState("after a touch");
        }
        TouchDispatcher::instance().pressBackKey();
        Notifications::instance().post("notice");
        expectConsistentState("after a notification");

        for (TestNode* const node : std::set(TestNode::existingNodes())) {
            node->schedule(&TestNode::tick);
            node->runAction(callAfter(0, [node] { node->runPlannedChange("action"); }));
            static_cast<TimelinePlayer*>(node->userObject())->playTimeline("unknown");
        }
        runFrames(3);
        expectConsistentState("after some frames");

        // For "exit", this is where the change is made, because nothing has taken the group off
        // the screen before.
        if (const Ref<Node> remainingParent = weakParent.lock()) remainingParent->removeFromParent();
        runFrames(10);
        expectConsistentState("after removing the nodes");
    }
};

TEST_F(Reentrancy, EveryCallbackMayRemoveOrMoveNodes) {
    for (const char* const callbackName : kCallbacks)
        for (const auto& [name, applyChange] : kChanges) {
            SCOPED_TRACE(std::string(callbackName) + ": " + name);
            PlannedChange plannedChange{callbackName, applyChange};
            runScenario(plannedChange);
            EXPECT_EQ(plannedChange.node, nullptr) << "the callback was never called";
            // Drops the old scene with everything the change has left in it, such as a node that
            // moved there. Only then must the set of existing nodes be empty.
            Director::instance().replace(Scene::create());
            runFrames(2);
            EXPECT_EQ(TestNode::existingNodes().size(), 0u) << "some nodes were not destroyed";
        }
}

}  // namespace
