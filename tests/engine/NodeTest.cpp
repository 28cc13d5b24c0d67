// Tests for nodes: the order of their children, coordinates, touch areas, and actions.
#include "engine/Action.h"
#include "engine/SystemLog.h"
#include "support/Stage.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// Checks how nodes order their children, convert coordinates, accept touches and run actions. The
// fixture holds one `node` that most tests build around, and tags identify its children in
// comparisons. `Actions` extends it by placing that node in the running scene, where actions
// advance with the frames. Tests use `runFrames` for small steps and call the director directly
// where they need an exact time.
class Nodes : public Stage {
protected:
    static Node* createNodeWithTag(int tag) {
        Node* const node = Node::create();
        node->setTag(tag);
        return node;
    }
    static std::vector<int> childTags(const Node& parent) {
        std::vector<int> tags;
        for (const Node* const child : parent.children()) tags.push_back(child->tag());
        return tags;
    }
    // The reference keeps the node alive while tests remove it from its parent and add it again.
    Ref<Node> node = Node::create();
};

TEST_F(Nodes, SortsChildrenByZThenInsertionOrder) {
    node->addChild(createNodeWithTag(1), 5);
    node->addChild(createNodeWithTag(2));
    node->addChild(createNodeWithTag(3), -1);
    node->addChild(createNodeWithTag(4));
    EXPECT_THAT(childTags(*node), ElementsAre(3, 2, 4, 1));
    // Node 2 now shares z 5 with node 1, which was inserted before it, so it moves to the end.
    node->childWithTag(2)->setZ(5);
    EXPECT_THAT(childTags(*node), ElementsAre(3, 4, 1, 2))
        << "children with the same z must keep their insertion order";
}

TEST_F(Nodes, RejectsInvalidChildren) {
    Node* const child = createNodeWithTag(1);
    node->addChild(child, 1);
    // Null, the child itself, and its own parent. The last two would create a cycle in the tree.
    Node* const invalidChildren[] = {nullptr, child, node.get()};
    for (Node* const invalidChild : invalidChildren) {
        clearSystemLog();
        child->addChild(invalidChild, 9);
        EXPECT_FALSE(systemLogLines().empty());
        EXPECT_TRUE(child->children().empty());
    }
    // The rejected calls passed 9, which must not have changed the z of the child.
    EXPECT_EQ(child->z(), 1);
    Node::create()->removeChild(child);
    EXPECT_EQ(child->parent(), node.get()) << "only the node's own parent can remove it";
}

TEST_F(Nodes, ConvertsCoordinatesWhenRotatedAndScaled) {
    node->setContentSize({20, 10});
    struct Case {
        Point anchor;
        float rotation, scaleX, scaleY;
        Rect expectedBox;
    };
    // Second case: the scale doubles the width to 40, and the centred anchor moves the origin by
    // half the scaled size, from (100, 50) to (80, 45). Last case: a negative scale mirrors the
    // box to the left of the position.
    const Case cases[] = {{{0, 0}, 0, 1, 1, {{100, 50}, {20, 10}}},
                          {{0.5f, 0.5f}, 0, 2, 1, {{80, 45}, {40, 10}}},
                          {{0, 0}, 90, 1, 1, {{100, 30}, {10, 20}}},  // rotation is clockwise
                          {{1, 1}, 180, 1, 3, {{100, 50}, {20, 30}}},
                          {{0, 0}, 0, -1, 1, {{80, 50}, {20, 10}}}};
    // The parent is moved and scaled, but the expected boxes ignore this because `boundingBox`
    // uses the coordinates of the parent. Only the conversions to and from world space include it.
    Node* const parent = addToScene(Node::create(), {10, 10});
    parent->setScale(2);
    parent->addChild(node.get());
    node->setPosition({100, 50});
    for (const Case& testCase : cases) {
        node->setAnchor(testCase.anchor);
        node->setRotation(testCase.rotation);
        node->setScaleX(testCase.scaleX);
        node->setScaleY(testCase.scaleY);
        const Rect box = node->boundingBox();
        EXPECT_NEAR(box.origin.x, testCase.expectedBox.origin.x, 1e-3);
        EXPECT_NEAR(box.origin.y, testCase.expectedBox.origin.y, 1e-3);
        EXPECT_NEAR(box.right(), testCase.expectedBox.right(), 1e-3);
        EXPECT_NEAR(box.top(), testCase.expectedBox.top(), 1e-3);
        const Point worldPoint = node->toWorldSpace({3, 4}), nodePoint = node->toNodeSpace(worldPoint);
        EXPECT_NEAR(nodePoint.x, 3, 1e-3);
        EXPECT_NEAR(nodePoint.y, 4, 1e-3);
    }
    // The position (100, 50) is doubled by the parent's scale and shifted by its position: 2 * 100
    // + 10 = 210 and 2 * 50 + 10 = 110.
    EXPECT_EQ(node->toWorldSpace({0, 0}), (Point{210, 110}));
}

TEST_F(Nodes, InvisibleNodesCannotBeTouched) {
    Node* const parent = addToScene(Node::create());
    parent->addChild(node.get());
    const auto isTouchable = [&] { return node->canBeTouchedAt({0, 0}); };
    EXPECT_TRUE(isTouchable());
    parent->setVisible(false);
    EXPECT_FALSE(isTouchable());
    parent->setVisible(true);
    // A scale of zero can't be inverted, so a touch has no corresponding point inside the node.
    parent->setScaleX(0);
    EXPECT_FALSE(isTouchable()) << "a node with zero scale must not receive touches";
    parent->setScaleX(1);
    parent->removeFromParent();
    EXPECT_FALSE(isTouchable());
}

// --- Actions

class Actions : public Nodes {
protected:
    // Neither coordinate has an exact binary representation. A shake that added offsets to the
    // position and subtracted them again could leave rounding errors, which the exact comparisons
    // would reveal.
    Actions() { addToScene(node.get(), {10.1f, 255.9f}); }
};

TEST_F(Actions, ShakeDoesNotChangeNodePosition) {
    // Distance between where the node is shown and its stored position, which is zero without a
    // shake.
    const auto shakeOffset = [&] { return node->toWorldSpace({}) - node->position(); };
    const Ref<Action> endlessShake = shake(std::numeric_limits<float>::infinity(), 2);
    node->runAction(endlessShake.get());
    runFrames(5);
    EXPECT_NE(shakeOffset(), Point());
    node->stopAction(endlessShake.get());
    EXPECT_EQ(shakeOffset(), Point());

    {
        const auto temporaryNode = Ref<Node>::adopt(new Node);
        scene()->addChild(temporaryNode.get());
        temporaryNode->runAction(endlessShake.get());
        runFrames(5);
        // Unlike `removeFromParent`, detaching leaves the actions on the node, so it is destroyed
        // while the shake is still attached to it.
        temporaryNode->detachFromParent();  // the node is destroyed after this line; the action must remain usable
    }
    node->runAction(endlessShake.get());
    runFrames(1);
    node->stopAction(endlessShake.get());
    EXPECT_EQ(shakeOffset(), Point());

    node->runAction(shake(0.5f, 2));
    runFrames(5);
    node->runAction(shake(0.1f, 4));
    for (int i = 0; i < 60; ++i) {  // moves the node in each frame, as a timeline would
        node->setPosition({float(i), 100});
        runFrames(1);
        // The two shakes overlap, so their strengths of 2 and 4 can add up to 6. The rest allows
        // for rounding.
        EXPECT_LE(std::abs(shakeOffset().y), 6.1f);
    }
    EXPECT_EQ(node->position(), (Point{59, 100}));
    EXPECT_NEAR(shakeOffset().x, 0, 1e-4);
    EXPECT_NEAR(shakeOffset().y, 0, 1e-4);
}

TEST_F(Actions, BlinkEndsVisibleAndFadePausesOffScreen) {
    node->runAction(blink(1, 2));
    std::string visibility;  // for each step, '*' if the node is visible and '.' if it isn't
    for (int i = 0; i < 5; ++i) {
        Director::instance().step(0.2);
        visibility += node->isVisible() ? '*' : '.';
    }
    // Each of the two blinks takes 0.5 seconds, hidden in its first half and visible in its
    // second. The steps at 0.2 and 0.6 fall into hidden halves, those at 0.4 and 0.8 into visible
    // ones, and the action ends at 1.
    EXPECT_EQ(visibility, ".*.**");
    node->runAction(blink(1, 2));
    Director::instance().step(0.2);
    node->removeFromParent();
    EXPECT_TRUE(node->isVisible()) << "a node removed while blinking must be visible when it is added again";

    scene()->addChild(node.get());
    node->runAction(fadeTo(0.2f, 55));
    Director::instance().step(0.1);
    // Halfway from 255 to 55.
    EXPECT_EQ(node->opacity(), 155);
    node->detachFromParent();
    Director::instance().step(9);
    scene()->addChild(node.get());
    EXPECT_EQ(node->opacity(), 155) << "the fade must pause off screen";
    Director::instance().step(9);
    // A step far longer than the remaining time must end exactly at the target.
    EXPECT_EQ(node->opacity(), 55);
}

TEST_F(Actions, ActionMayRestartFromItsOwnCallback) {
    int calls = 0;
    Ref<Action> action;
    // The callback uses local variables by reference, so the action must not run after this test
    // has ended.
    action = callAfter(0, [&] {
        if (++calls < 3) node->runAction(action.get());
    });
    node->runAction(action.get());
    EXPECT_EQ(calls, 0);
    runFrames(1);
    EXPECT_EQ(calls, 1) << "the restarted action must wait for the next frame";
    runFrames(5);
    // The third call no longer restarts the action, so the remaining frames add nothing.
    EXPECT_EQ(calls, 3);

    Node* const otherNode = addToScene(Node::create());
    node->runAction(action.get());
    // An action runs on one node at a time, so this moves it away from `node`. It then fires once,
    // which raises the count from 3 to 4.
    otherNode->runAction(action.get());
    node->stopAction(action.get());  // ignored: the action now runs on `otherNode`
    runFrames(5);
    EXPECT_EQ(calls, 4);
    action = nullptr;
}

}  // namespace
