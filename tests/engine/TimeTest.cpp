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

struct TimerNode : Node {
    // Adds one entry for each call, so the size is the number of calls and the values are the
    // durations passed to them.
    void tick(float seconds) { tickDurations.push_back(seconds); }
    void countDelayedCall(float) { ++delayedCallCount; }
    std::vector<float> tickDurations;
    int delayedCallCount = 0;
};

class Timers : public Stage {
protected:
    static void step(double seconds) { Director::instance().step(seconds); }
    Ref<TimerNode> node = Ref<TimerNode>::adopt(new TimerNode);
};

TEST_F(Timers, CombinesMissedIntervalsIntoOneCall) {
    addToScene(node.get());
    node->schedule(&TimerNode::tick, 0.05f);
    step(0.03);
    EXPECT_TRUE(node->tickDurations.empty());
    // Now 0.06 seconds have passed, which is more than the interval of 0.05. The timer receives
    // the whole 0.06, and nothing is carried over: the next call receives exactly 0.17.
    step(0.03);
    step(0.17);  // longer than three intervals, but the timer is only called once per frame
    EXPECT_THAT(node->tickDurations, ElementsAre(testing::FloatNear(0.06f, 1e-4f), testing::FloatNear(0.17f, 1e-4f)));
    node->schedule(&TimerNode::tick, 1);  // changes the interval of the existing timer
    // With the old interval of 0.05 this frame would cause a third call. With the new interval of
    // one second it doesn't.
    step(0.2);
    EXPECT_EQ(node->tickDurations.size(), 2u);
}

TEST_F(Timers, ReschedulingDoesNotDelayRepeatingTimer) {
    struct Rescheduler : Node {
        void tick(float) {
            target->schedule(&TimerNode::tick, interval);
            // Frames are 0.1 seconds long, so a delay of 0.25 that restarts in each of them never
            // runs out while `rescheduler` is active.
            target->scheduleOnce(&TimerNode::countDelayedCall, 0.25f);
        }
        TimerNode* target;
        float interval;
    };
    const auto rescheduler = Ref<Rescheduler>::adopt(new Rescheduler);
    rescheduler->target = node.get();
    struct Case {
        bool isAlreadyScheduled;  // whether the timer exists before `rescheduler` schedules it
        float interval;
        unsigned expectedCalls;  // in eleven frames
    };
    // A timer that is created during a frame first runs in the next one, hence 10 calls instead of
    // 11 without an interval. With an interval of 0.2, both 11 and 10 frames of 0.1 seconds have
    // room for five calls. If rescheduling restarted the interval, there would be none.
    for (const Case& testCase : {Case{true, 0, 11}, {false, 0, 10}, {true, 0.2f, 5}, {false, 0.2f, 5}}) {
        addToScene(node.get());
        addToScene(rescheduler.get());
        rescheduler->interval = testCase.interval;
        if (testCase.isAlreadyScheduled) node->schedule(&TimerNode::tick, testCase.interval);
        rescheduler->schedule(&Rescheduler::tick);
        node->tickDurations.clear();
        for (int i = 0; i < 11; ++i) step(0.1);
        EXPECT_EQ(node->tickDurations.size(), testCase.expectedCalls)
            << testCase.isAlreadyScheduled << testCase.interval;
        EXPECT_EQ(node->delayedCallCount, 0) << "each `scheduleOnce()` call must restart the delay";
        rescheduler->removeFromParent();
        // Nothing restarts the delay any more. It runs out in the second of these frames, after
        // 0.4 seconds, and causes one call although it was scheduled eleven times.
        step(0.2);
        step(0.2);
        EXPECT_EQ(std::exchange(node->delayedCallCount, 0), 1);
        // Also stops the node's timer, so that the next case can begin without one.
        node->removeFromParent();
    }
}

TEST_F(Timers, TimersRunBeforeActionsAndSceneChange) {
    std::string order;
    struct NextScene : Scene {
        explicit NextScene(std::string& order) : order(order) { init(); }
        void onEnter() override {
            Scene::onEnter();
            order += "scene ";
        }
        std::string& order;
    };
    struct Service : Object {
        // Writes to the service's own string, which the action then copies to `order`. If the
        // action ran first, the word "timer" would be missing from the result.
        void tick(float) { order += "timer "; }
        std::string order;
    };
    const auto service = Ref<Service>::adopt(new Service);
    // The action is started before the timer is scheduled, so the expected result can't come from
    // the order of these calls. It must come from the order of steps within a frame.
    scene()->runAction(callAfter(0, [&] {
        order += service->order + "action ";
        service->order.clear();
    }));
    Scheduler::instance().schedule(service.get(), &Service::tick);
    Director::instance().replace(Ref<NextScene>::adopt(new NextScene(order)).get());
    step(0.1);
    EXPECT_EQ(order, "timer action scene ");
}

TEST_F(Timers, DetachingPausesTimerAndRemovalStopsIt) {
    addToScene(node.get());
    node->schedule(&TimerNode::tick, 0.1f);
    step(0.06);
    node->detachFromParent();
    step(5);
    scene()->addChild(node.get());
    // The timer continues from the 0.06 seconds it had before it was detached: 0.06 + 0.05 exceeds
    // 0.1, so it is called once. The five seconds off screen don't count.
    step(0.05);
    EXPECT_EQ(node->tickDurations.size(), 1u);
    node->removeFromParent();
    scene()->addChild(node.get());
    // Adding the node again doesn't bring back a timer that was stopped by the removal, however
    // long the frame is.
    step(5);
    EXPECT_EQ(node->tickDurations.size(), 1u);
}

TEST_F(Timers, OnlyNodeTimersFollowTimeScale) {
    struct Service : Object {
        void tick(float seconds) { totalSeconds += seconds; }
        float totalSeconds = 0;
    };
    const auto service = Ref<Service>::adopt(new Service);
    Scheduler::instance().schedule(service.get(), &Service::tick);
    addToScene(node.get());
    node->schedule(&TimerNode::tick);
    Director::instance().setTimeScale(4);
    // At a time scale of 4, the node's timer receives 4 * 0.05 = 0.2 seconds, while the service
    // still receives 0.05.
    step(0.05);
    Director::instance().setTimeScale(1);
    EXPECT_THAT(node->tickDurations, ElementsAre(0.2f));
    EXPECT_FLOAT_EQ(service->totalSeconds, 0.05f);

    Director::instance().pause();
    // The service's total becomes 0.05 before the pause, 60 during it and 0.05 after it, which
    // makes 60.1.
    step(60);
    Director::instance().resume();
    step(0.05);
    EXPECT_FLOAT_EQ(service->totalSeconds, 60.1f) << "service timers must include the time while the game was paused";
    EXPECT_FLOAT_EQ(node->tickDurations.back(), 0.05f)
        << "node timers must not include the time while the game was paused";
}

TEST_F(Timers, SlowFrameDoesNotSkipAnimations) {
    struct Service : Object {
        void tick(float seconds) { lastDuration = seconds; }
        float lastDuration = 0;
    };
    const auto service = Ref<Service>::adopt(new Service);
    Scheduler::instance().schedule(service.get(), &Service::tick);
    addToScene(node.get());
    node->runAction(fadeTo(0.8f, 0));
    Director::instance().setTimeScale(4);
    // At this time scale, three seconds would be 12 and finish the fade at once. Instead, the fade
    // advances by 0.2 of its 0.8 seconds, which leaves three quarters of the opacity.
    step(3);
    Director::instance().setTimeScale(1);
    EXPECT_NEAR(node->opacity(), 255 * 0.75f, 1);
    EXPECT_EQ(service->lastDuration, 3) << "service timers must receive the full duration of a slow frame";

    // Keeps the old scene alive, so that it can still be asked whether it is on screen after it
    // has been replaced.
    const Ref<Scene> oldScene = scene();
    Director::instance().replace(Scene::create(), 0.5f);
    // A replacement takes effect during a frame. This frame of no length starts the fade, so that
    // the next one is a slow frame in the middle of it.
    step(0);
    step(3);
    EXPECT_TRUE(oldScene->isOnScreen()) << "a slow frame must not end the fade between scenes";
    step(3);
    step(3);
    EXPECT_FALSE(oldScene->isOnScreen());
}

TEST_F(Timers, AnotherThreadCanResumeTimer) {
    addToScene(node.get());
    node->schedule(&TimerNode::tick);
    Scheduler::instance().pause(node.get());
    step(1);
    const auto flag = Scheduler::instance().wakeFlag(node.get());
    // The thread only uses its own copy of the flag and touches neither the node nor the
    // scheduler. `join()` makes sure that the flag is set before the next frame, in which the
    // timer is called for the first time.
    std::thread([flag] { flag->wake(); }).join();
    step(1);
    EXPECT_EQ(node->tickDurations.size(), 1u);
    node = nullptr;
    flag->wake();  // ignored: the node has been destroyed
    step(1);
}

// --- Objects that are destroyed during callbacks

TEST_F(Timers, TimerCallbacksMayDestroyNodes) {
    struct NodeRemover : Node {
        void tick(float) {
            if (otherNode) otherNode->removeFromParent();
            removeFromParent();
        }
        Ref<Node> otherNode;
    };
    // In the first round, the node that was scheduled first removes the other one. In the second
    // round, it is the other way round.
    for (const bool removesEarlierNode : {false, true}) {
        auto* const earlierNode = new NodeRemover;
        auto* const laterNode = new NodeRemover;
        for (NodeRemover* const remover : {earlierNode, laterNode}) {
            scene()->addChild(remover);
            remover->schedule(&NodeRemover::tick);
        }
        if (removesEarlierNode)
            laterNode->otherNode = earlierNode;
        else
            earlierNode->otherNode = laterNode;
        // Gives up the references from `new`. Only the scene and `otherNode` still hold the nodes,
        // so a removal during a timer callback can really destroy them.
        earlierNode->release();
        laterNode->release();
        step(0.1);
        step(0.1);
    }
    Node* const selfRemovingNode = Node::create();
    scene()->addChild(selfRemovingNode);
    selfRemovingNode->runAction(callAfter(0.1f, [selfRemovingNode] { selfRemovingNode->removeFromParent(); }));
    // This action is still running when the other one removes the node, so the removal has to end
    // both.
    selfRemovingNode->runAction(fadeTo(1, 0));
    step(0.2);
    EXPECT_EQ(scene()->children().size(), 0u);
}

TEST(LifeTokens, CallbackIsIgnoredAfterObjectIsDestroyed) {
    auto object = Ref<TimerNode>::adopt(new TimerNode);
    const auto tick = bindWeak(object.get(), &TimerNode::tick);
    // `object` holds the only reference, so this callback gives up the very object that it is
    // bound to.
    const auto dropObject = bindWeak(object.get(), [&] {
        object = nullptr;  // the object isn't destroyed until this callback has returned
        return 7;
    });
    tick(1);
    EXPECT_EQ(object->tickDurations.size(), 1u);
    EXPECT_EQ(dropObject(), 7);
    // The object is gone, so the function isn't called and the result is a default value, 0
    // instead of 7.
    EXPECT_EQ(dropObject(), 0);
    tick(1);
}

TEST(Notices, SkipsDestroyedAndJustAddedListeners) {
    Notifications& notifications = Notifications::instance();
    auto listener = Ref<Node>::adopt(new Node);
    auto lateListener = Ref<Node>::adopt(new Node);
    std::string calls;
    notifications.add(listener.get(), "news", [&](Object*) {
        calls += "listener ";
        // A listener that is added while a notice is being delivered is not called for that
        // notice, only from the next one on.
        notifications.add(lateListener.get(), "news", [&](Object*) { calls += "late listener "; });
        notifications.remove(listener.get(), "news");
    });
    notifications.post("news");
    EXPECT_EQ(calls, "listener ");
    notifications.post("news");
    EXPECT_EQ(calls, "listener late listener ");
    // The listener is never removed explicitly. Its destruction alone must end the calls.
    lateListener = nullptr;
    notifications.post("news");
    EXPECT_EQ(calls, "listener late listener ");
}

// --- Scenes

/// Scene that logs its callbacks. All scenes share one log.
struct LoggingScene : Scene {
    explicit LoggingScene(std::string name) : name(std::move(name)) { Scene::init(); }
    // Each callback logs after the base class has done its part, so an entry means that this step
    // is complete.
    void onEnter() override {
        Scene::onEnter();
        log.push_back(name + " enters");
    }
    void onEnterTransitionFinished() override {
        Scene::onEnterTransitionFinished();
        log.push_back(name + " has entered");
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
    Ref<LoggingScene> createScene(const char* name) { return Ref<LoggingScene>::adopt(new LoggingScene(name)); }
    std::vector<std::string>& log = LoggingScene::log;
    Director& director = Director::instance();
};

TEST_F(Scenes, NewSceneEntersBeforeOldSceneExits) {
    const auto sceneA = createScene("a"), sceneB = createScene("b");
    director.replace(sceneA.get());
    director.step(0.1);
    // Drops the entries that scene "a" made on entering, so that the log covers the fade alone.
    log.clear();
    director.replace(sceneB.get(), 0.5f);
    director.step(0.1);
    EXPECT_EQ(director.runningScene(), sceneB.get());
    EXPECT_TRUE(director.isChangingScene());
    // Together 0.8 seconds, enough to finish the fade of 0.5.
    for (int i = 0; i < 8; ++i) director.step(0.1);
    EXPECT_THAT(log, ElementsAre("b enters", "a leaves", "b has entered"));
    EXPECT_FALSE(director.isChangingScene());
}

TEST_F(Scenes, LastRequestWinsAndPopRestoresScene) {
    const auto sceneA = createScene("a"), sceneB = createScene("b"), sceneC = createScene("c");
    director.replace(sceneA.get());
    // Both requests come before the next frame, so the second replaces the first and scene "a" is
    // never shown.
    director.replace(sceneB.get());
    director.step(0.1);
    EXPECT_EQ(director.runningScene(), sceneB.get());
    director.push(sceneC.get());
    director.step(0.1);
    log.clear();
    director.pop();
    director.step(0.1);
    // Without a fade, the old scene leaves before the new one enters. During a fade it is the
    // other way round.
    EXPECT_THAT(log, ElementsAre("c leaves", "b enters", "b has entered"));
    director.push(sceneC.get());  // the scene can be shown again, because `sceneC` keeps it alive
    director.step(0.1);
    EXPECT_EQ(director.runningScene(), sceneC.get());
    director.popToRoot();
    director.replace(sceneA.get(), 0.2f);
    director.step(0.1);
    director.replace(sceneC.get(), 0.2f);  // requested while `sceneA` is still fading in
    // Leaves time for the rest of the first fade and for the second one, 0.2 seconds each.
    for (int i = 0; i < 8; ++i) director.step(0.1);
    EXPECT_EQ(director.runningScene(), sceneC.get());
}

TEST_F(Scenes, SceneExitsWhenGameEnds) {
    const auto sceneA = createScene("a");
    director.replace(sceneA.get());
    director.replace(sceneA.get());  // a repeated request has no effect
    director.step(0.1);
    log.clear();
    director.end();
    director.step(0.1);
    // A second frame after the end must not make the scene leave again, so the log has one entry.
    director.step(0.1);
    EXPECT_THAT(log, ElementsAre("a leaves"));
    EXPECT_TRUE(director.hasEnded());
    EXPECT_EQ(director.runningScene(), nullptr);
    director.run(sceneA.get());
    director.step(0.1);
    EXPECT_TRUE(sceneA->isOnScreen()) << "the game must be able to start again in the same process";
}

}  // namespace
