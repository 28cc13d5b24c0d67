// Tests for timers, notifications and scene changes, and for objects that are destroyed during their own callbacks.
#include "engine/Action.h"
#include "engine/Clock.h"
#include "engine/Notifications.h"
#include "engine/Scheduler.h"

#include <thread>

#include "support/Stage.h"

using namespace engine;
using testing::ElementsAre;

namespace {

struct Ticking : Node {
    void tick(float seconds) { ticks.push_back(seconds); }
    void other(float) { ++others; }
    std::vector<float> ticks;
    int others = 0;
};

class Timers : public Stage {
protected:
    static void step(double seconds) { Director::instance().step(seconds); }
    Ref<Ticking> node = Ref<Ticking>::adopt(new Ticking);
};

TEST_F(Timers, CombinesMissedIntervalsIntoOneCall) {
    onStage(node.get());
    node->schedule(&Ticking::tick, 0.05f);
    step(0.03);
    EXPECT_TRUE(node->ticks.empty());
    step(0.03);
    step(0.17);  // longer than three intervals, but the timer is only called once per frame
    EXPECT_THAT(node->ticks, ElementsAre(testing::FloatNear(0.06f, 1e-4f), testing::FloatNear(0.17f, 1e-4f)));
    node->schedule(&Ticking::tick, 1);  // changes the interval of the existing timer
    step(0.2);
    EXPECT_EQ(node->ticks.size(), 2u);
}

TEST_F(Timers, ReschedulingDoesNotDelayRepeatingTimer) {
    struct Busy : Node {
        void tick(float) {
            node->schedule(&Ticking::tick, interval);
            node->scheduleOnce(&Ticking::other, 0.25f);
        }
        Ticking* node;
        float interval;
    };
    const auto busy = Ref<Busy>::adopt(new Busy);
    busy->node = node.get();
    struct Case {
        bool setBefore;  // whether the timer already exists when `busy` schedules it
        float interval;
        unsigned calls;  // expected number of calls in eleven frames
    };
    for (const Case& c : {Case{true, 0, 11}, {false, 0, 10}, {true, 0.2f, 5}, {false, 0.2f, 5}}) {
        onStage(node.get());
        onStage(busy.get());
        busy->interval = c.interval;
        if (c.setBefore) node->schedule(&Ticking::tick, c.interval);
        busy->schedule(&Busy::tick);
        node->ticks.clear();
        for (int i = 0; i < 11; ++i) step(0.1);
        EXPECT_EQ(node->ticks.size(), c.calls) << c.setBefore << c.interval;
        EXPECT_EQ(node->others, 0) << "each `scheduleOnce()` call must restart the delay";
        busy->removeFromParent();
        step(0.2);
        step(0.2);
        EXPECT_EQ(std::exchange(node->others, 0), 1);
        node->removeFromParent();
    }
}

TEST_F(Timers, TimersRunBeforeActionsAndSceneChange) {
    std::string order;
    struct Last : Scene {
        explicit Last(std::string& order) : order(order) { init(); }
        void onEnter() override {
            Scene::onEnter();
            order += "scene ";
        }
        std::string& order;
    };
    struct Service : Object {
        void tick(float) { order += "timer "; }
        std::string order;
    };
    const auto service = Ref<Service>::adopt(new Service);
    scene()->runAction(callAfter(0, [&] {
        order += service->order + "action ";
        service->order.clear();
    }));
    Scheduler::instance().schedule(service.get(), &Service::tick);
    Director::instance().replace(Ref<Last>::adopt(new Last(order)).get());
    step(0.1);
    EXPECT_EQ(order, "timer action scene ");
}

TEST_F(Timers, DetachingPausesTimerAndRemovalStopsIt) {
    onStage(node.get());
    node->schedule(&Ticking::tick, 0.1f);
    step(0.06);
    node->detachFromParent();
    step(5);
    scene()->addChild(node.get());
    step(0.05);
    EXPECT_EQ(node->ticks.size(), 1u);
    node->removeFromParent();
    scene()->addChild(node.get());
    step(5);
    EXPECT_EQ(node->ticks.size(), 1u);
}

TEST_F(Timers, OnlyNodeTimersFollowTimeScale) {
    struct Service : Object {
        void tick(float seconds) { total += seconds; }
        float total = 0;
    };
    const auto service = Ref<Service>::adopt(new Service);
    Scheduler::instance().schedule(service.get(), &Service::tick);
    onStage(node.get());
    node->schedule(&Ticking::tick);
    Director::instance().setTimeScale(4);
    step(0.05);
    Director::instance().setTimeScale(1);
    EXPECT_THAT(node->ticks, ElementsAre(0.2f));
    EXPECT_FLOAT_EQ(service->total, 0.05f);

    Director::instance().pause();
    step(60);
    Director::instance().resume();
    step(0.05);
    EXPECT_FLOAT_EQ(service->total, 60.1f) << "service timers must include the time while the game was paused";
    EXPECT_FLOAT_EQ(node->ticks.back(), 0.05f) << "node timers must not include the time while the game was paused";
}

TEST_F(Timers, SlowFrameDoesNotSkipAnimations) {
    struct Service : Object {
        void tick(float seconds) { told = seconds; }
        float told = 0;
    };
    const auto service = Ref<Service>::adopt(new Service);
    Scheduler::instance().schedule(service.get(), &Service::tick);
    onStage(node.get());
    node->runAction(fadeTo(0.8f, 0));
    Director::instance().setTimeScale(4);
    step(3);
    Director::instance().setTimeScale(1);
    EXPECT_NEAR(node->opacity(), 255 * 0.75f, 1);
    EXPECT_EQ(service->told, 3) << "service timers must receive the full duration of a slow frame";

    const Ref<Scene> old = scene();
    Director::instance().replace(Scene::create(), 0.5f);
    step(0);
    step(3);
    EXPECT_TRUE(old->isRunning()) << "a slow frame must not end the fade between scenes";
    step(3);
    step(3);
    EXPECT_FALSE(old->isRunning());
}

TEST_F(Timers, AnotherThreadCanResumeTimer) {
    onStage(node.get());
    node->schedule(&Ticking::tick);
    Scheduler::instance().pause(node.get());
    step(1);
    const auto flag = Scheduler::instance().wakeFlag(node.get());
    std::thread([flag] { flag->wake(); }).join();
    step(1);
    EXPECT_EQ(node->ticks.size(), 1u);
    node = nullptr;
    flag->wake();  // ignored: the node has been destroyed
    step(1);
}

// --- Objects that are destroyed during callbacks

TEST_F(Timers, TimerCallbacksMayDestroyNodes) {
    struct Bomb : Node {
        void tick(float) {
            if (victim) victim->removeFromParent();
            removeFromParent();
        }
        Ref<Node> victim;
    };
    for (int order = 0; order < 2; ++order) {
        auto* first = new Bomb;
        auto* second = new Bomb;
        for (Bomb* bomb : {first, second}) {
            scene()->addChild(bomb);
            bomb->schedule(&Bomb::tick);
        }
        (order ? second : first)->victim = order ? first : second;
        first->release();
        second->release();
        step(0.1);
        step(0.1);
    }
    Node* const doomed = Node::create();
    scene()->addChild(doomed);
    doomed->runAction(callAfter(0.1f, [doomed] { doomed->removeFromParent(); }));
    doomed->runAction(fadeTo(1, 0));
    step(0.2);
    EXPECT_EQ(scene()->children().size(), 0u);
}

TEST(LifeTokens, CallbackIsIgnoredAfterObjectIsDestroyed) {
    auto object = Ref<Ticking>::adopt(new Ticking);
    const auto call = bindWeak(object.get(), &Ticking::tick);
    const auto dropping = bindWeak(object.get(), [&] {
        object = nullptr;  // the object isn't destroyed until this callback has returned
        return 7;
    });
    call(1);
    EXPECT_EQ(object->ticks.size(), 1u);
    EXPECT_EQ(dropping(), 7);
    EXPECT_EQ(dropping(), 0);
    call(1);
}

TEST(Notices, SkipsDestroyedAndJustAddedListeners) {
    Notifications& notifications = Notifications::instance();
    auto listener = Ref<Node>::adopt(new Node);
    auto late = Ref<Node>::adopt(new Node);
    int told = 0;
    notifications.add(listener.get(), "news", [&](Object*) {
        ++told;
        notifications.add(late.get(), "news", [&](Object*) { told += 10; });
        notifications.remove(listener.get(), "news");
    });
    notifications.post("news");
    EXPECT_EQ(told, 1);
    notifications.post("news");
    EXPECT_EQ(told, 11);
    late = nullptr;
    notifications.post("news");
    EXPECT_EQ(told, 11);
}

// --- Scenes

struct Told : Scene {
    explicit Told(std::string name) : name(std::move(name)) { Scene::init(); }
    void onEnter() override {
        Scene::onEnter();
        log.push_back(name + " enters");
    }
    void onEnterTransitionFinished() override {
        Scene::onEnterTransitionFinished();
        log.push_back(name + " is there");
    }
    void onExit() override {
        Scene::onExit();
        log.push_back(name + " leaves");
    }
    std::string name;
    static inline std::vector<std::string> log;  // static, because it must outlive the scenes
};

class Scenes : public Stage {
protected:
    Ref<Told> make(const char* name) { return Ref<Told>::adopt(new Told(name)); }
    std::vector<std::string>& log = Told::log;
    Director& director = Director::instance();
};

TEST_F(Scenes, NewSceneEntersBeforeOldSceneExits) {
    const auto a = make("a"), b = make("b");
    director.replace(a.get());
    director.step(0.1);
    log.clear();
    director.replace(b.get(), 0.5f);
    director.step(0.1);
    EXPECT_EQ(director.runningScene(), b.get());
    EXPECT_TRUE(director.isChangingScene());
    for (int i = 0; i < 8; ++i) director.step(0.1);
    EXPECT_THAT(log, ElementsAre("b enters", "a leaves", "b is there"));
    EXPECT_FALSE(director.isChangingScene());
}

TEST_F(Scenes, LastRequestWinsAndPopRestoresScene) {
    const auto a = make("a"), b = make("b"), c = make("c");
    director.replace(a.get());
    director.replace(b.get());
    director.step(0.1);
    EXPECT_EQ(director.runningScene(), b.get());
    director.push(c.get());
    director.step(0.1);
    log.clear();
    director.pop();
    director.step(0.1);
    EXPECT_THAT(log, ElementsAre("c leaves", "b enters", "b is there"));
    director.push(c.get());  // the scene can be shown again, because `c` still holds it
    director.step(0.1);
    EXPECT_EQ(director.runningScene(), c.get());
    director.popToRoot();
    director.replace(a.get(), 0.2f);
    director.step(0.1);
    director.replace(c.get(), 0.2f);  // requested while `a` is still fading in
    for (int i = 0; i < 8; ++i) director.step(0.1);
    EXPECT_EQ(director.runningScene(), c.get());
}

TEST_F(Scenes, SceneExitsWhenGameEnds) {
    const auto a = make("a");
    director.replace(a.get());
    director.replace(a.get());  // a repeated request has no effect
    director.step(0.1);
    log.clear();
    director.end();
    director.step(0.1);
    director.step(0.1);
    EXPECT_THAT(log, ElementsAre("a leaves"));
    EXPECT_TRUE(director.hasEnded());
    EXPECT_EQ(director.runningScene(), nullptr);
    director.run(a.get());
    director.step(0.1);
    EXPECT_TRUE(a->isRunning()) << "the game must be able to start again in the same process";
}

}  // namespace
