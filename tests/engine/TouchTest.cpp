// Tests for the order in which nodes receive touches, and for cancelled touches.
#include "support/Stage.h"

using namespace engine;

namespace {

struct Touched : Node {
    Touched(char name, std::string& log) : name(name), log(log) { setTouchEnabled(true); }
    bool onTouchBegan(const Touch&) override {
        log += name;
        if (began) began();
        return claims;
    }
    void onTouchEnded(const Touch&) override { log += char(name - 'a' + 'A'); }
    void onTouchCancelled(const Touch&) override { log += '!'; }
    char name;
    std::string& log;
    std::function<void()> began;
    bool claims = false;
};

class Touches : public Stage {
protected:
    Touched& add(char name, int priority) {
        auto* const node = new Touched(name, log);
        node->setTouchPriority(priority);
        scene()->addChild(node);
        node->release();
        return *node;
    }
    std::string asked() {
        log.clear();
        tap({5, 5});
        return log;
    }
    std::string log;
};

TEST_F(Touches, SortsReceiversByPriorityThenNewestFirst) {
    add('a', 0);
    add('b', INT_MIN);
    add('c', INT_MAX);
    Touched& d = add('d', 0);
    EXPECT_EQ(asked(), "bdac");
    d.claims = true;
    EXPECT_EQ(asked(), "bdD");
    d.setSwallowsTouches(false);
    EXPECT_EQ(asked(), "bdacD") << "only the node that claimed the touch may receive its end";
    d.setVisible(false);
    EXPECT_EQ(asked(), "bdacD") << "the dispatcher must not check visibility, because controls do that themselves";
}

TEST_F(Touches, NodesBelowModalReceiveTouchesLast) {
    add('a', INT_MIN);
    Touched& b = add('b', 5);
    add('c', 0);
    add('d', 1).setZ(-1);  // drawn below all other nodes
    b.setModal(true);
    EXPECT_EQ(asked(), "cbad");
    Touched& e = add('e', 9);
    e.setModal(true);
    EXPECT_EQ(asked(), "ecbad");
    b.setZ(1);
    EXPECT_EQ(asked(), "beacd") << "the modal node that is drawn on top must come first";
    b.removeFromParent();
    e.removeFromParent();
    EXPECT_EQ(asked(), "acd");
}

TEST_F(Touches, ModalNodeCancelsCurrentTouch) {
    Touched& a = add('a', 0);
    a.claims = true;
    press({1, 1});
    add('m', 0).setModal(true);
    EXPECT_EQ(log, "a!");
    lift({1, 1});
    EXPECT_EQ(log, "a!");
    log.clear();
    a.setZ(1);
    a.began = [&] { add('n', 0).setModal(true); };
    press({1, 1});
    EXPECT_EQ(log, "ma!") << "a modal node that the touch handler adds must also cancel the touch";
}

TEST_F(Touches, HandlersMayAddOrRemoveNodes) {
    Touched& a = add('a', 0);
    Touched& b = add('b', -1);
    b.began = [&] {
        a.removeFromParent();
        if (log == "b") add('c', -5);
    };
    EXPECT_EQ(asked(), "b") << "removed nodes and nodes added during a touch must not receive it";
    b.began = [&] { b.removeFromParent(); };
    b.claims = true;
    EXPECT_EQ(asked(), "cb") << "a removed node must not receive the end of its touch";
    EXPECT_EQ(asked(), "c");
}

TEST_F(Touches, ClaimingNodeKeepsTouchUntilDetached) {
    Touched& a = add('a', 0);
    const Ref<Node> alive(&a);
    a.claims = true;
    press({1, 1});
    a.setTouchPriority(7);
    lift({1, 1});
    EXPECT_EQ(log, "aA");
    press({1, 1});
    a.detachFromParent();
    scene()->addChild(&a);
    lift({1, 1});
    EXPECT_EQ(log, "aAa") << "a detached node must not receive the end of its touch";
}

TEST_F(Touches, SceneChangeCancelsTouch) {
    add('a', 0).claims = true;
    press({1, 1});
    Director::instance().replace(Scene::create(), 0.5f);
    frames(2);
    EXPECT_EQ(log, "a!");
    EXPECT_EQ(asked(), "") << "touches must be ignored during the fade between scenes";
}

}  // namespace
