// Tests for nodes: the order of their children, coordinates, touch areas, and actions.
#include "engine/Action.h"
#include "engine/SystemLog.h"
#include "support/Stage.h"

using namespace engine;
using testing::ElementsAre;

namespace {

class Nodes : public Stage {
protected:
    static Node* tagged(int tag) {
        Node* const node = Node::create();
        node->setTag(tag);
        return node;
    }
    static std::vector<int> tags(const Node& parent) {
        std::vector<int> result;
        for (const Node* const child : parent.children()) result.push_back(child->tag());
        return result;
    }
    Ref<Node> node = Node::create();
};

TEST_F(Nodes, SortsChildrenByZThenInsertionOrder) {
    node->addChild(tagged(1), 5);
    node->addChild(tagged(2));
    node->addChild(tagged(3), -1);
    node->addChild(tagged(4));
    EXPECT_THAT(tags(*node), ElementsAre(3, 2, 4, 1));
    node->childWithTag(2)->setZ(5);
    EXPECT_THAT(tags(*node), ElementsAre(3, 4, 1, 2)) << "children with the same z must keep their insertion order";
}

TEST_F(Nodes, RejectsInvalidChildren) {
    Node* const child = tagged(1);
    node->addChild(child, 1);
    Node* const wrong[] = {nullptr, child, node.get()};
    for (Node* const refused : wrong) {
        clearSystemLog();
        child->addChild(refused, 9);
        EXPECT_FALSE(systemLogLines().empty());
        EXPECT_TRUE(child->children().empty());
    }
    EXPECT_EQ(child->z(), 1);
    Node::create()->removeChild(child);
    EXPECT_EQ(child->parent(), node.get()) << "only the node's own parent can remove it";
}

TEST_F(Nodes, ConvertsCoordinatesWhenRotatedAndScaled) {
    node->setContentSize({20, 10});
    struct Case {
        Point anchor;
        float rotation, scaleX, scaleY;
        Rect box;
    };
    const Case cases[] = {{{0, 0}, 0, 1, 1, {{100, 50}, {20, 10}}},
                          {{0.5f, 0.5f}, 0, 2, 1, {{80, 45}, {40, 10}}},
                          {{0, 0}, 90, 1, 1, {{100, 30}, {10, 20}}},  // rotation is clockwise
                          {{1, 1}, 180, 1, 3, {{100, 50}, {20, 30}}},
                          {{0, 0}, 0, -1, 1, {{80, 50}, {20, 10}}}};
    Node* const parent = onStage(Node::create(), {10, 10});
    parent->setScale(2);
    parent->addChild(node.get());
    node->setPosition({100, 50});
    for (const Case& c : cases) {
        node->setAnchor(c.anchor);
        node->setRotation(c.rotation);
        node->setScaleX(c.scaleX);
        node->setScaleY(c.scaleY);
        const Rect box = node->boundingBox();
        for (const auto& [is, should] :
             {std::pair(box.origin, c.box.origin), {{box.right(), box.top()}, {c.box.right(), c.box.top()}}}) {
            EXPECT_NEAR(is.x, should.x, 1e-3);
            EXPECT_NEAR(is.y, should.y, 1e-3);
        }
        const Point there = node->toWorldSpace({3, 4}), back = node->toNodeSpace(there);
        EXPECT_NEAR(back.x, 3, 1e-3);
        EXPECT_NEAR(back.y, 4, 1e-3);
    }
    EXPECT_EQ(node->toWorldSpace({0, 0}), (Point{210, 110}));
}

TEST_F(Nodes, InvisibleNodesCannotBeTouched) {
    Node* const parent = onStage(Node::create());
    parent->addChild(node.get());
    const auto touchable = [&] { return node->canBeTouchedAt({0, 0}); };
    EXPECT_TRUE(touchable());
    parent->setVisible(false);
    EXPECT_FALSE(touchable());
    parent->setVisible(true);
    parent->setScaleX(0);
    EXPECT_FALSE(touchable()) << "a node with zero scale must not receive touches";
    parent->setScaleX(1);
    parent->removeFromParent();
    EXPECT_FALSE(touchable());
}

// --- Actions

class Actions : public Nodes {
protected:
    Actions() { onStage(node.get(), {10.1f, 255.9f}); }
};

TEST_F(Actions, ShakeDoesNotChangeNodePosition) {
    const auto beside = [&] { return node->toWorldSpace({}) - node->position(); };
    const Ref<Action> forever = shake(std::numeric_limits<float>::infinity(), 2);
    node->runAction(forever.get());
    frames(5);
    EXPECT_NE(beside(), Point());
    node->stopAction(forever.get());
    EXPECT_EQ(beside(), Point());

    {
        const auto doomed = Ref<Node>::adopt(new Node);
        scene()->addChild(doomed.get());
        doomed->runAction(forever.get());
        frames(5);
        doomed->detachFromParent();  // the node is then destroyed while it is still shaking
    }
    node->runAction(forever.get());
    frames(1);
    node->stopAction(forever.get());
    EXPECT_EQ(beside(), Point());

    node->runAction(shake(0.5f, 2));
    frames(5);
    node->runAction(shake(0.1f, 4));
    for (int i = 0; i < 60; ++i) {  // moves the node in each frame, as a timeline does
        node->setPosition({float(i), 100});
        frames(1);
        EXPECT_LE(std::abs(beside().y), 6.1f);
    }
    EXPECT_EQ(node->position(), (Point{59, 100}));
    EXPECT_NEAR(beside().x, 0, 1e-4);
    EXPECT_NEAR(beside().y, 0, 1e-4);
}

TEST_F(Actions, BlinkEndsVisibleAndFadePausesOffScreen) {
    node->runAction(blink(1, 2));
    std::string seen;
    for (int i = 0; i < 5; ++i) {
        Director::instance().step(0.2);
        seen += node->isVisible() ? '*' : '.';
    }
    EXPECT_EQ(seen, ".*.**");
    node->runAction(blink(1, 2));
    Director::instance().step(0.2);
    node->removeFromParent();
    EXPECT_TRUE(node->isVisible()) << "a node removed while blinking must be visible when it is added again";

    scene()->addChild(node.get());
    node->runAction(fadeTo(0.2f, 55));
    Director::instance().step(0.1);
    EXPECT_EQ(node->opacity(), 155);
    node->detachFromParent();
    Director::instance().step(9);
    scene()->addChild(node.get());
    EXPECT_EQ(node->opacity(), 155) << "the fade must pause off screen";
    Director::instance().step(9);
    EXPECT_EQ(node->opacity(), 55);
}

TEST_F(Actions, ActionMayRestartFromItsOwnCallback) {
    int calls = 0;
    Ref<Action> action;
    action = callAfter(0, [&] {
        if (++calls < 3) node->runAction(action.get());
    });
    node->runAction(action.get());
    EXPECT_EQ(calls, 0);
    frames(1);
    EXPECT_EQ(calls, 1) << "the restarted action must wait for the next frame";
    frames(5);
    EXPECT_EQ(calls, 3);

    Node* const other = onStage(Node::create());
    node->runAction(action.get());
    other->runAction(action.get());
    node->stopAction(action.get());  // ignored: the action now runs on `other`
    frames(5);
    EXPECT_EQ(calls, 4);
    action = nullptr;
}

}  // namespace
