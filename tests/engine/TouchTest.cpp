// Tests for the order in which nodes receive touches, and for cancelled touches.
#include "support/Stage.h"

using namespace engine;

namespace {

/// Node that logs its touches: its lower-case name when a touch begins, its upper-case name when the touch ends, and
/// '!' when the touch is cancelled.
struct LoggingNode : Node {
    LoggingNode(char name, std::string& log) : name(name), log(log) { setTouchEnabled(true); }
    bool onTouchBegan(const Touch&) override {
        log += name;
        // Runs before the claim is returned, so a test can change the node tree while the
        // dispatcher is still asking nodes.
        if (touchCallback) touchCallback();
        return claimsTouch;
    }
    // Turns 'b' into 'B', for example. Names must be lower-case letters from a to z.
    void onTouchEnded(const Touch&) override { log += char(name - 'a' + 'A'); }
    void onTouchCancelled(const Touch&) override { log += '!'; }
    char name;
    std::string& log;
    std::function<void()> touchCallback;
    bool claimsTouch = false;
};

class Touches : public Stage {
protected:
    LoggingNode& addNode(char name, int priority) {
        auto* const node = new LoggingNode(name, log);
        node->setTouchPriority(priority);
        scene()->addChild(node);
        // The scene now holds the node, so the returned reference is valid until the node leaves
        // the scene.
        node->release();
        return *node;
    }
    /// Taps the screen once and returns what the nodes log.
    std::string tapAndGetLog() {
        log.clear();
        tap({5, 5});
        return log;
    }
    std::string log;
};

TEST_F(Touches, SortsReceiversByPriorityThenNewestFirst) {
    addNode('a', 0);
    addNode('b', INT_MIN);
    addNode('c', INT_MAX);
    LoggingNode& nodeD = addNode('d', 0);
    // The lowest priority comes first. "d" and "a" share priority 0, so the newer "d" precedes
    // "a". The extreme values would overflow if priorities were compared by subtraction.
    EXPECT_EQ(tapAndGetLog(), "bdac");
    nodeD.claimsTouch = true;
    EXPECT_EQ(tapAndGetLog(), "bdD");
    nodeD.setSwallowsTouches(false);
    EXPECT_EQ(tapAndGetLog(), "bdacD") << "only the node that claimed the touch may receive its end";
    nodeD.setVisible(false);
    EXPECT_EQ(tapAndGetLog(), "bdacD")
        << "the dispatcher must not check visibility, because controls do that themselves";
}

TEST_F(Touches, NodesBelowModalReceiveTouchesLast) {
    addNode('a', INT_MIN);
    LoggingNode& nodeB = addNode('b', 5);
    addNode('c', 0);
    addNode('d', 1).setZ(-1);  // drawn below all other nodes
    nodeB.setModal(true);
    // "b" and the nodes drawn above it come first, sorted by priority: "c" with 0, then "b" with
    // 5. Below it are "a" and "d", so "a" has to wait despite its priority.
    EXPECT_EQ(tapAndGetLog(), "cbad");
    LoggingNode& nodeE = addNode('e', 9);
    nodeE.setModal(true);
    // Each modal node starts a new group: "e", then "c" and "b", then "a" and "d".
    EXPECT_EQ(tapAndGetLog(), "ecbad");
    nodeB.setZ(1);
    EXPECT_EQ(tapAndGetLog(), "beacd") << "the modal node that is drawn on top must come first";
    nodeB.removeFromParent();
    nodeE.removeFromParent();
    EXPECT_EQ(tapAndGetLog(), "acd");
}

TEST_F(Touches, ModalNodeCancelsCurrentTouch) {
    LoggingNode& nodeA = addNode('a', 0);
    nodeA.claimsTouch = true;
    press({1, 1});
    addNode('m', 0).setModal(true);
    EXPECT_EQ(log, "a!");
    lift({1, 1});
    EXPECT_EQ(log, "a!");
    log.clear();
    nodeA.setZ(1);
    // The new node appears before "a" has returned its claim, so the claim must still end in a
    // cancellation.
    nodeA.touchCallback = [&] { addNode('n', 0).setModal(true); };
    press({1, 1});
    EXPECT_EQ(log, "ma!") << "a modal node that the touch handler adds must also cancel the touch";
}

TEST_F(Touches, HandlersMayAddOrRemoveNodes) {
    LoggingNode& nodeA = addNode('a', 0);
    LoggingNode& nodeB = addNode('b', -1);
    nodeB.touchCallback = [&] {
        nodeA.removeFromParent();
        // True only in the first tap. The new node's priority of -5 puts it first in the next one.
        if (log == "b") addNode('c', -5);
    };
    EXPECT_EQ(tapAndGetLog(), "b") << "removed nodes and nodes added during a touch must not receive it";
    nodeB.touchCallback = [&] { nodeB.removeFromParent(); };
    nodeB.claimsTouch = true;
    EXPECT_EQ(tapAndGetLog(), "cb") << "a removed node must not receive the end of its touch";
    EXPECT_EQ(tapAndGetLog(), "c");
}

TEST_F(Touches, ClaimingNodeKeepsTouchUntilDetached) {
    LoggingNode& nodeA = addNode('a', 0);
    // Detaching drops the scene's reference, which is the last one apart from this.
    const Ref<Node> keepAlive(&nodeA);
    nodeA.claimsTouch = true;
    press({1, 1});
    // The new priority alters the order of receivers during the touch, but the claim stays with
    // the node.
    nodeA.setTouchPriority(7);
    lift({1, 1});
    EXPECT_EQ(log, "aA");
    press({1, 1});
    nodeA.detachFromParent();
    // The node is back before the finger lifts, but the detachment has already ended its claim.
    scene()->addChild(&nodeA);
    lift({1, 1});
    EXPECT_EQ(log, "aAa") << "a detached node must not receive the end of its touch";
}

TEST_F(Touches, SceneChangeCancelsTouch) {
    addNode('a', 0).claimsTouch = true;
    press({1, 1});
    Director::instance().replace(Scene::create(), 0.5f);
    runFrames(2);
    EXPECT_EQ(log, "a!");
    EXPECT_EQ(tapAndGetLog(), "") << "touches must be ignored during the fade between scenes";
}

}  // namespace
