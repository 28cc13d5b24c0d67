// Tests that a node's callbacks can remove, destroy, move or add any node. Each kind of change is made once in each
// kind of callback. Afterwards, every node must report correctly whether it is on screen, and no node may leak.
#include <set>

#include "engine/FramePool.h"
#include "engine/Notifications.h"
#include "engine/Timeline.h"
#include "support/Stage.h"

using namespace engine;

namespace {

struct Actor;
using Deed = void (*)(Actor& self);

struct Plan {
    std::string call;
    Deed deed = nullptr;
    Actor* actor = nullptr;  // the node that makes the change; null afterwards
};

struct Actor : Node, TimelineDelegate {
    explicit Actor(Plan& plan) : plan(plan) {
        all().insert(this);
        setTouchEnabled(true);
        setSwallowsTouches(false);
        setBackKeyEnabled(true);
        setUserObject(Ref<TimelinePlayer>::adopt(new TimelinePlayer(this, {})).get());
        static_cast<TimelinePlayer*>(userObject())->setDelegate(this);
        Notifications::instance().add(this, "notice", [this](Object*) { on("notice"); });
    }
    ~Actor() override { all().erase(this); }
    static std::set<Actor*>& all() {
        static std::set<Actor*> actors;
        return actors;
    }
    static Actor* create(Plan& plan) {
        auto* const actor = new Actor(plan);
        actor->autorelease();
        return actor;
    }

    void on(const std::string& call) {
        if (plan.actor != this || plan.call != call) return;
        plan.actor = nullptr;
        plan.deed(*this);
        name += "!";  // causes a memory error if the node has already been destroyed
    }
    void onEnter() override {
        ++entered;
        Node::onEnter();
        on("enter");
    }
    void onEnterTransitionFinished() override {
        ++finished;
        Node::onEnterTransitionFinished();
        on("finished");
    }
    void onExit() override {
        ++left;
        finished = 0;
        Node::onExit();
        on("exit");
    }
    bool onTouchBegan(const Touch&) override { return on("began"), true; }
    void onTouchMoved(const Touch&) override { on("moved"); }
    void onTouchEnded(const Touch&) override { on("ended"); }
    void onTouchCancelled(const Touch&) override { on("cancelled"); }
    void onBackKey() override { on("back key"); }
    void onAnimationSequenceCompleted(const std::string&) override { on("timeline"); }
    void tick(float) { on("timer"); }

    Plan& plan;
    std::string name = "an actor with a name that needs memory";
    int entered = 0, left = 0, finished = 0;
};

// --- Changes and callbacks

const std::pair<const char*, Deed> kDeeds[] = {
    {"removes itself", [](Actor& self) { self.removeFromParent(); }},
    {"removes and re-adds itself",
     [](Actor& self) {
         Node* const parent = self.parent();
         if (!parent) return;
         self.removeFromParent();
         parent->addChild(&self);
     }},
    {"moves to the scene",
     [](Actor& self) {
         self.detachFromParent();
         Director::instance().runningScene()->addChild(&self);
     }},
    {"removes its parent",
     [](Actor& self) {
         if (self.parent()) self.parent()->removeFromParent();
     }},
    {"removes and re-adds its parent",
     [](Actor& self) {
         const Ref<Node> parent = self.parent();
         if (!parent || !parent->parent()) return;
         parent->removeFromParent();
         Director::instance().runningScene()->addChild(parent.get());
     }},
    {"destroys its siblings",
     [](Actor& self) {
         if (!self.parent()) return;
         for (Node* const node : std::vector<Node*>(self.parent()->children()))
             if (node != &self) node->removeFromParent();
         drainFramePool();
     }},
    {"destroys all nodes",
     [](Actor&) {
         Director::instance().runningScene()->removeAllChildren();
         drainFramePool();
     }},
    {"adds another node",
     [](Actor& self) { (self.parent() ? *self.parent() : self).addChild(Actor::create(self.plan)); }},
    {"replaces the scene", [](Actor&) { Director::instance().replace(Scene::create()); }},
    {"fades to another scene", [](Actor&) { Director::instance().replace(Scene::create(), 0.05f); }},
};
constexpr const char* kCalls[] = {"enter",     "finished", "exit",  "began",  "moved",  "ended",
                                  "cancelled", "back key", "timer", "action", "notice", "timeline"};

class Reentrancy : public Stage {
protected:
    void expectConsistentState(const char* when) {
        if (Director::instance().isChangingScene()) return;  // during a fade, two scenes are on screen
        for (const Actor* const actor : Actor::all()) {
            const Node* root = actor;
            while (root->parent()) root = root->parent();
            EXPECT_EQ(actor->isRunning(), root == scene()) << when;
            EXPECT_EQ(actor->entered - actor->left, actor->isRunning()) << when;
            EXPECT_EQ(actor->finished, actor->isRunning()) << when;
        }
    }

    void play(Plan& plan) {
        Node* const parent = Actor::create(plan);
        for (int i = 0; i < 3; ++i) {
            Actor* const actor = Actor::create(plan);
            if (i == 1) plan.actor = actor;
            parent->addChild(actor);
            actor->addChild(Actor::create(plan));
        }
        const Weak<Node> group = parent;
        scene()->addChild(parent);
        expectConsistentState("after adding the nodes");

        for (const bool lifted : {true, false}) {
            press({1, 1});
            slide({2, 2});
            if (lifted) lift({3, 3});
            TouchDispatcher::instance().cancelled();
            frames(1);
            expectConsistentState("after a touch");
        }
        TouchDispatcher::instance().backKey();
        Notifications::instance().post("notice");
        expectConsistentState("after a notification");

        for (Actor* const actor : std::set(Actor::all())) {
            actor->schedule(&Actor::tick);
            actor->runAction(callAfter(0, [actor] { actor->on("action"); }));
            static_cast<TimelinePlayer*>(actor->userObject())->run("unknown");
        }
        frames(3);
        expectConsistentState("after some frames");

        if (const Ref<Node> still = group.lock()) still->removeFromParent();
        frames(10);
        expectConsistentState("after removing the nodes");
    }
};

TEST_F(Reentrancy, EveryCallbackMayRemoveOrMoveNodes) {
    for (const char* const call : kCalls)
        for (const auto& [name, deed] : kDeeds) {
            SCOPED_TRACE(std::string(call) + ": " + name);
            Plan plan{call, deed};
            play(plan);
            EXPECT_EQ(plan.actor, nullptr) << "the callback was never called";
            Director::instance().replace(Scene::create());
            frames(2);
            EXPECT_EQ(Actor::all().size(), 0u) << "some nodes were not destroyed";
        }
}

}  // namespace
