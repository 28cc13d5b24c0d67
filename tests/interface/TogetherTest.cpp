// Tests for message boxes, server calls, popups and lists that are active at the same time. Also tests the queue of
// server events and the steps of the tutorial.
#include "Contract/Game/BattleData/BattleOutput.pb.h"
#include "Contract/Game/Friendship/FellowListOutput.pb.h"
#include "Contract/Game/ShopData/PurchaseOutput.pb.h"
#include "global_data/AccountManager.h"
#include "interface/Screen.h"
#include "net/contract/Battle.h"
#include "net/contract/Friendship.h"
#include "net/contract/Shop.h"
#include "panel/ServerCall.h"
#include "panel/message_box/PopupWithMessageBoxes.h"
#include "panel/quantity_input/QuantityInputPanel.h"
#include "panel/tutorial/Guide.h"
#include "scene/MissionScene.h"
#include "user_data/PlayerData.h"
#include "utility/Session.h"

using namespace qorv;
using Boxes = panel::message_box::MessageBoxWithButton;
using panel::quantity_input::QuantityInputPanel;
using panel::quantity_input::QuantityInputUi;
using testing::ElementsAre;
namespace contract = net::remote_api::contract::game;

namespace {

constexpr const char* kList = "Friendship/FellowList";
constexpr const char* kRemove = "Friendship/Remove";

class OverlappingUi : public Interface {
protected:
    void askForFriends() {
        panel::callServer<contract::friendship::FellowList>(screen.get(), "GETTING_FELLOW",
                                                            [this](const auto&) { story += "list."; },
                                                            {.cancelled = [this] { story += "no list."; }});
    }
    void removeFriend(unsigned id) {
        panel::callServer<contract::friendship::Remove>(
            screen.get(), "REMOVING_FRIEND", [this, id](const auto&) { story += "removed" + std::to_string(id) + "."; },
            {}, id);
    }
    static engine::Ref<QuantityInputPanel> makeQuantityPanel(const std::string& name) {
        const engine::Ref<QuantityInputPanel> panel = createNode<QuantityInputPanel>();
        panel->setPanel(name, 1, 10, 10, QuantityInputUi::kBuy);
        return panel;
    }
    std::string story;
};

TEST_F(OverlappingUi, TapClosesOnlyTopMessageBox) {
    for (const char* const text : {"下面", "上面"})
        screen->showQuestionMessageBox(text)->setAnswers("CONFIRM", "CANCEL", [this, text](Boxes::Buttons button) {
            story += std::string(text) + (button == Boxes::kOk ? "是" : "否");
        });
    play(0.4);
    press(middle("确定"));
    press({30, 30});
    play(0.5);
    EXPECT_EQ(story, "上面是");
    ASSERT_TRUE(sees("下面"));
    tap("取消");
    EXPECT_EQ(story, "上面是下面否");
}

TEST_F(OverlappingUi, TwoFailedRequestsCanBothBeRetried) {
    support::server().setNextError(kRemove, 9, "第一个");
    support::server().setNextError(kRemove, 9, "第二个");
    removeFriend(1);
    removeFriend(2);
    play(0.6);
    tap("重试");
    play(0.5);
    EXPECT_EQ(story, "removed2.");
    ASSERT_TRUE(sees("第一个"));
    tap("重试");
    play(0.5);
    EXPECT_EQ(story, "removed2.removed1.");
}

TEST_F(OverlappingUi, SuccessHidesEarlierFailureOfSameRequest) {
    support::server().setNextError(kList, 9, "服务器正忙");
    askForFriends();
    askForFriends();
    play(0.6);
    EXPECT_EQ(story, "list.");
    EXPECT_FALSE(sees("服务器正忙"));
}

TEST_F(OverlappingUi, OnlyLostResponseSkipsChecksOfRepeatedRequest) {
    const auto wasLost = [this](unsigned id) {
        return panel::wasResponseLost<contract::friendship::Remove>(screen.get(), id);
    };
    support::server().loseNextResponse(kRemove);
    removeFriend(1);
    cancelAndSync();
    EXPECT_TRUE(wasLost(1));
    EXPECT_FALSE(wasLost(2));
    support::server().setNextError(kRemove, 9, "服务器正忙");
    removeFriend(1);
    ASSERT_TRUE(waitFor("服务器正忙"));
    EXPECT_FALSE(wasLost(1)) << "the server has rejected the repeated request, so it must be checked again";
}

TEST_F(OverlappingUi, WaitingBoxBlocksTouchesUntilResponse) {
    support::server().holdResponses(kList);
    askForFriends();
    engine::Director::instance().step(0.3);
    screen->removeMessageBox();
    screen->showNotification("已完成");
    for (int i = 0; i < 90; ++i) engine::Director::instance().step(0.05);
    press({10, 10});
    EXPECT_EQ(screen->touches, 0);
    support::server().releaseResponses(kList);
    play(0.5);
    press({10, 10});
    EXPECT_EQ(screen->touches, 1);
}

TEST_F(OverlappingUi, DeliversResponseOnlyWhileItsSceneIsShown) {
    support::server().holdResponses(kList);
    askForFriends();
    engine::Director::instance().step(0.1);
    engine::Director::instance().push(createNode<Screen>());
    engine::Director::instance().step(0.1);
    support::server().releaseResponses(kList);
    play(0.2);
    EXPECT_EQ(story, "");
    engine::Director::instance().pop();
    play(0.2);
    EXPECT_EQ(story, "list.");

    askForFriends();
    engine::Director::instance().replace(createNode<Screen>(), 0.5f);
    play(1);
    EXPECT_EQ(story, "list.") << "a scene that is fading out must not receive the response";
}

TEST_F(OverlappingUi, IgnoresResponsesFromOldSession) {
    support::server().holdResponses(kList);
    askForFriends();
    removeFriend(1);  // sent only after the first request has finished
    engine::Director::instance().step(0.1);
    utility::Session::begin();
    support::server().releaseResponses(kList);
    play(0.3);
    EXPECT_EQ(story, "");
    EXPECT_EQ(support::server().countRequests(kRemove), 0u) << "a queued request must not be sent in the next session";
}

TEST_F(OverlappingUi, ExpiredLoginOpensTitleWithoutRequest) {
    global_data::AccountManager::instance().reloginRequired_ = true;
    askForFriends();
    play(0.4);
    EXPECT_EQ(support::server().countRequests(kList), 0u);
    tap("登录已过期");
    EXPECT_NE(engine::Director::instance().runningScene(), screen.get());
}

TEST_F(OverlappingUi, PopupIgnoresTapsWhileOpeningAndClosing) {
    const auto lower = makeQuantityPanel("下面的苹果"), upper = makeQuantityPanel("上面的苹果");
    const auto tell = [this](const char* name) {
        return [this, name](int reason) { story += name + std::to_string(reason) + "."; };
    };
    lower->closedCallback = tell("lower");
    upper->closedCallback = tell("upper");
    screen->addChild(lower.get());
    play(0.5);
    const engine::Point ok = middle("确定");
    screen->addChild(upper.get());
    press(ok);  // ignored: the popup is still opening
    play(0.5);
    press(ok);
    press(ok);  // ignored: the popup is already closing
    play(0.5);
    EXPECT_EQ(story, "upper1.");
    press(ok);
    play(0.5);
    EXPECT_EQ(story, "upper1.lower1.");

    screen->addChild(lower.get());
    lower->view()->closeWithReason(QuantityInputUi::kCancel);  // takes effect once the popup has opened
    EXPECT_TRUE(lower->parent());
    play(0.8);
    EXPECT_EQ(story, "upper1.lower1.lower0.");
}

struct Asking : panel::message_box::PopupWithMessageBoxes<Asking> {
    static constexpr auto kClass = "test::Asking";
    static constexpr auto kLayout = "interface/%s/test/asking";
    using PopupWithMessageBoxes::playTimeline;
};
using AskingPanel = control::popup_panel::DefaultPanel<Asking, kPopups>;

class Popup : public OverlappingUi {
protected:
    Popup() {
        write(".com.kestovia.tovas/library/DLC/interface/zh/test/asking.layout", R"(test::Asking size=480x320
  Text id=word text=有货 at=240,160
  timeline enter
    self opacity 0=0 0.2=255
  timeline exit
    self opacity 0=255 0.2=0
  timeline sold
    word scale 0=1 0.5=2
)");
        panel = createNode<AskingPanel>();
        panel->closedCallback = [this](int reason) { story += std::to_string(reason); };
    }
    engine::Ref<AskingPanel> panel;
};

TEST_F(Popup, OtherAnimationsDoNotPreventClosing) {
    screen->addChild(panel.get());
    panel->view()->playTimeline("sold");
    play(0.4);
    EXPECT_EQ(find("有货")->scaleX(), 2) << "an animation that starts while the popup opens must jump to its end";
    panel->view()->closeWithReason(3);
    panel->view()->playTimeline("sold");
    play(0.4);
    EXPECT_EQ(story, "3");
}

TEST_F(Popup, ReopenedPopupHasNoOldMessageBox) {
    screen->addChild(panel.get());
    play(0.4);
    panel->view()->showQuestionMessageBox("旧问题");
    panel->removeFromParent();
    screen->addChild(panel.get());
    play(0.4);
    EXPECT_FALSE(sees("旧问题"));
}

TEST_F(Popup, ReopenedPopupIgnoresEarlierResponse) {
    constexpr const char* kPurchase = "UserData/Purchase";
    const auto close = [this] { panel->removeFromParent(); };
    const auto open = [this] { screen->addChild(panel.get()); };
    const auto cover = [] {
        engine::Director::instance().push(createNode<Screen>());
        engine::Director::instance().step(0.1);
    };
    const auto uncover = [] { engine::Director::instance().pop(), play(0.1); };
    const auto answer = [] { support::server().releaseResponses(kPurchase), play(0.3); };
    const std::vector<std::function<void()>> courses[] = {
        {close, open, answer}, {close, answer, open}, {cover, answer, close, uncover, open}};
    pb::contract::game::shop_data::PurchaseOutput bought;
    bought.mutable_events()->add_events()->set_event(pb::entity::game::event_data::EventList_Event_NEXT_CHAPTER);

    std::size_t told = 0;
    for (const auto& course : courses)
        for (const bool succeeds : {true, false}) {
            SCOPED_TRACE(std::to_string(&course - courses) + (succeeds ? " succeeds" : " fails"));
            open();
            support::server().holdResponses(kPurchase);
            if (succeeds)
                support::server().setNextResponse(kPurchase, bought);
            else
                support::server().setNextError(kPurchase, 9, "服务器正忙");
            panel::callServer<contract::shop_data::Purchase>(
                panel->view(), "PURCHASE_ITEM",
                [](const auto&) { ADD_FAILURE() << "the reopened popup must not receive the earlier response"; },
                {.eventsFirst = false}, 1u, 1u, false);
            engine::Director::instance().step(0.1);
            for (const auto& step : course) step();
            play(0.5);
            EXPECT_FALSE(sees("服务器正忙"));
            EXPECT_EQ(mission::MissionFlow::instance().queue().size(), told += succeeds)
                << "events from a successful response must still be queued";
            close();
        }
}

TEST_F(Popup, ResponseToClosedPopupKeepsNewWaitingBox) {
    screen->addChild(panel.get());
    support::server().holdResponses(kList);
    panel::callServer<contract::friendship::FellowList>(panel->view(), "GETTING_FELLOW", [](const auto&) {}, {});
    engine::Director::instance().step(0.1);
    panel->removeFromParent();
    screen->showWaitingMessageBox("请稍候");
    support::server().releaseResponses(kList);
    play(0.5);
    EXPECT_TRUE(sees("请稍候"));
}

TEST_F(Popup, FinishesClosingAfterSceneWasCovered) {
    for (const double after : {0.4, 0.0}) {  // after 0.4 seconds the popup is open; after 0 it is still opening
        screen->addChild(panel.get());
        play(after);
        panel->view()->closeWithReason(5);
        engine::Director::instance().push(createNode<Screen>());
        play(0.2);
        engine::Director::instance().pop();
        play(0.8);
        EXPECT_EQ(std::exchange(story, ""), "5") << after;
        EXPECT_FALSE(panel->parent());
    }
    screen->addChild(panel.get());
    panel->view()->closeWithReason(5);
    panel->removeFromParent();
    screen->addChild(panel.get());
    play(0.8);
    EXPECT_TRUE(panel->parent()) << "removing the popup must cancel the pending close";
}

// --- Queue of server events

class Town : public scene::MissionScene {
public:
    Town() : MissionScene(Ident::kTown, false) {}
    void onEnter() override {
        MissionScene::onEnter();
        startMissions();
    }
    using MissionScene::endMissions;
    std::vector<std::uint32_t> shown;

private:
    bool showEntry(const mission::Entry& entry) override {
        if (entry.kind == mission::Entry::kMarketAvailable) return false;
        shown.push_back(entry.kind);
        showNotification("第" + std::to_string(shown.size()));
        return true;
    }
};

TEST_F(OverlappingUi, ShowsQueuedServerEventsOneAtATime) {
    auto& flow = mission::MissionFlow::instance();
    const engine::Ref<Town> town = createNode<Town>();
    engine::Director::instance().replace(town.get());
    play(0.1);
    town->showQuestionMessageBox("自己的结果")->setAnswers("CONFIRM", nullptr, nullptr);
    flow.put(std::make_shared<mission::MarketAvailable>(1, ""), true);
    flow.put(std::make_shared<mission::EnableChapter>(1), true);
    play(0.5);
    EXPECT_THAT(town->shown, testing::IsEmpty());
    tap("确定");
    play(0.5);
    EXPECT_THAT(town->shown, ElementsAre(6));
    flow.put(std::make_shared<mission::EnableFeature>(1), true);
    play(0.3);
    EXPECT_THAT(town->shown, ElementsAre(6)) << "the first notification is still open";
    play(4);
    EXPECT_THAT(town->shown, ElementsAre(6, 7));
    town->endMissions();
    flow.put(std::make_shared<mission::EnableFeature>(2), true);
    play(4);
    EXPECT_THAT(town->shown, ElementsAre(6, 7));
    EXPECT_EQ(flow.queue().size(), 2u) << "the market event and the event added after endMissions() must stay queued";
}

// --- Tutorial steps

class TutorialGuide : public Popup {
protected:
    TutorialGuide() : guide(panel::tutorial::Guide::of(screen.get())) {}
    engine::Button* addButton(engine::Node* parent, engine::Point at) {
        auto* const button = engine::Button::create();
        button->setContentSize({60, 30});
        button->setTouchPriority(kSceneButtons);
        button->setPosition(at);
        button->addHandler([this](engine::Node*, engine::ButtonEvent) { story += "tapped."; });
        parent->addChild(button);
        return button;
    }
    using Step = panel::tutorial::TutorialUi_step2;
    panel::tutorial::Guide& guide;
};

TEST_F(TutorialGuide, StepWaitsForControlAndBlocksOtherTouches) {
    engine::Weak<engine::Button> button;
    guide.show<Step>([&] {
        const auto there = button.lock();
        return there ? std::vector<engine::Node*>{there.get()} : std::vector<engine::Node*>();
    });
    play(1);
    press({10, 10});
    EXPECT_EQ(screen->touches, 0);
    EXPECT_FALSE(sees("点击这里"));
    button = addButton(screen.get(), {100, 250});
    play(0.5);
    picture("guide");
    EXPECT_TRUE(sees("点击这里"));
    press({300, 250});
    EXPECT_EQ(screen->touches, 0);
    press({100, 250});
    EXPECT_EQ(story, "tapped.");

    screen->showNotification("等级不足");
    EXPECT_FALSE(guide.isBusy()) << "a refused action must end the step";
}

TEST_F(TutorialGuide, StepEndsIfControlNeverAppears) {
    guide.show<Step>([] { return std::vector<engine::Node*>(); });
    play(5);
    EXPECT_FALSE(guide.isBusy());
    press({10, 10});
    EXPECT_EQ(screen->touches, 1);
}

TEST_F(TutorialGuide, StepWaitsWhileMessageBoxIsOpen) {
    screen->addChild(panel.get());
    guide.show<Step>([] { return std::vector<engine::Node*>(); });
    auto* const box = panel->view()->showQuestionMessageBox("再试一次？");
    box->setAnswers("RETRY", nullptr, [this](Boxes::Buttons) { story += "again."; });
    play(5);
    EXPECT_TRUE(guide.isBusy()) << "the control may still appear after the player closes the message box";
    tap("重试");
    EXPECT_EQ(story, "again.");
    play(5);
    EXPECT_FALSE(guide.isBusy());
}

TEST_F(TutorialGuide, MessageBoxAppearsAboveStep) {
    screen->addChild(panel.get());
    engine::Button* const button = addButton(panel->view(), {100, 250});
    button->setTouchPriority(kPopupControls);
    guide.show<Step>(button);
    play(0.5);
    ASSERT_TRUE(sees("点击这里"));
    auto* const box = panel->view()->showQuestionMessageBox("再试一次？");
    box->setAnswers("RETRY", nullptr, [this](Boxes::Buttons) { story += "again."; });
    play(5);
    picture("guide-below-box");
    tap("重试");
    play(0.5);
    press({100, 250});
    EXPECT_EQ(story, "again.tapped.");
}

TEST_F(TutorialGuide, StepScrollsListToControlAndLocksIt) {
    auto* const content = engine::Node::create();
    content->setContentSize({200, 1000});
    auto* const list = engine::ScrollView::create({200, 100}, content);
    list->setPosition({100, 100});
    screen->addChild(list);
    auto* const button = addButton(content, {100, 500});
    guide.show<Step>(button);
    play(0.5);
    const engine::Point place = button->toWorldSpace({30, 15});
    EXPECT_GT(place.y, 100);
    EXPECT_LT(place.y, 200);
    engine::TouchDispatcher::instance().began(place);
    engine::TouchDispatcher::instance().moved({place.x, place.y + 12});
    engine::TouchDispatcher::instance().ended({place.x, place.y + 12});
    EXPECT_EQ(story, "tapped.");
    guide.end();
    EXPECT_FALSE(list->isLocked());
}

TEST_F(TutorialGuide, StepReturnsAfterCoveringSceneCloses) {
    guide.show<Step>(addButton(screen.get(), {100, 250}));
    play(0.5);
    engine::Director::instance().push(createNode<Screen>());
    play(5);
    engine::Director::instance().pop();
    play(0.5);
    EXPECT_TRUE(sees("点击这里"));
}

}  // namespace
