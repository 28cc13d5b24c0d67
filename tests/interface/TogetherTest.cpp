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
using MessageBox = panel::message_box::MessageBoxWithButton;
using panel::quantity_input::QuantityInputPanel;
using panel::quantity_input::QuantityInputUi;
using testing::ElementsAre;
namespace contract = net::remote_api::contract::game;

namespace {

constexpr const char* kGetFriends = "Friendship/FellowList";
constexpr const char* kRemoveFriend = "Friendship/Remove";

class OverlappingUi : public Interface {
protected:
    void requestFriends() {
        panel::callServer<contract::friendship::FellowList>(screen.get(), "GETTING_FELLOW",
                                                            [this](const auto&) { log += "list."; },
                                                            {.onCancelled = [this] { log += "no list."; }});
    }
    void removeFriend(unsigned id) {
        panel::callServer<contract::friendship::Remove>(
            screen.get(), "REMOVING_FRIEND", [this, id](const auto&) { log += "removed" + std::to_string(id) + "."; },
            {}, id);
    }
    static engine::Ref<QuantityInputPanel> createQuantityPanel(const std::string& name) {
        const engine::Ref<QuantityInputPanel> panel = createNode<QuantityInputPanel>();
        panel->setPanel(name, 1, 10, 10, QuantityInputUi::kBuy);
        return panel;
    }
    std::string log;
};

TEST_F(OverlappingUi, TapClosesOnlyTopMessageBox) {
    for (const char* const text : {"下面", "上面"})
        screen->showQuestionMessageBox(text)->setButtons("CONFIRM", "CANCEL", [this, text](MessageBox::Buttons button) {
            log += std::string(text) + (button == MessageBox::kOk ? "是" : "否");
        });
    play(0.4);
    tapInstantly(centerOfText("确定"));
    tapInstantly({30, 30});
    play(0.5);
    EXPECT_EQ(log, "上面是");
    ASSERT_TRUE(sees("下面"));
    tap("取消");
    EXPECT_EQ(log, "上面是下面否");
}

TEST_F(OverlappingUi, TwoFailedRequestsCanBothBeRetried) {
    support::server().setNextError(kRemoveFriend, 9, "第一个");
    support::server().setNextError(kRemoveFriend, 9, "第二个");
    removeFriend(1);
    removeFriend(2);
    play(0.6);
    tap("重试");
    play(0.5);
    EXPECT_EQ(log, "removed2.");
    ASSERT_TRUE(sees("第一个"));
    tap("重试");
    play(0.5);
    EXPECT_EQ(log, "removed2.removed1.");
}

TEST_F(OverlappingUi, LatestQueryReplacesEarlierOnes) {
    support::server().setNextError(kGetFriends, 9, "服务器正忙");
    requestFriends();
    ASSERT_TRUE(waitFor("服务器正忙"));
    for (int i = 0; i < 2; ++i) requestFriends();  // the second one is sent before the first one has finished
    play(0.5);
    EXPECT_EQ(log, "list.");
    EXPECT_FALSE(sees("重试"));
}

TEST_F(OverlappingUi, WaitingBoxBlocksTouchesUntilResponse) {
    support::server().holdRequests(kGetFriends);
    requestFriends();
    engine::Director::instance().step(0.3);
    screen->removeMessageBox();
    screen->showNotification("已完成");
    for (int i = 0; i < 90; ++i) engine::Director::instance().step(0.05);
    tapInstantly({10, 10});
    EXPECT_EQ(screen->touches, 0);
    support::server().releaseRequests(kGetFriends);
    play(0.5);
    tapInstantly({10, 10});
    EXPECT_EQ(screen->touches, 1);
}

TEST_F(OverlappingUi, DeliversResponseOnlyWhileItsSceneIsShown) {
    support::server().holdRequests(kGetFriends);
    requestFriends();
    engine::Director::instance().step(0.1);
    engine::Director::instance().push(createNode<Screen>());
    engine::Director::instance().step(0.1);
    support::server().releaseRequests(kGetFriends);
    play(0.2);
    EXPECT_EQ(log, "");
    engine::Director::instance().pop();
    play(0.2);
    EXPECT_EQ(log, "list.");

    requestFriends();
    engine::Director::instance().replace(createNode<Screen>(), 0.5f);
    play(1);
    EXPECT_EQ(log, "list.") << "a scene that is fading out must not receive the response";
}

TEST_F(OverlappingUi, IgnoresResponsesFromOldSession) {
    support::server().holdRequests(kGetFriends);
    requestFriends();
    removeFriend(1);  // sent only after the first request has finished
    engine::Director::instance().step(0.1);
    utility::Session::begin();
    support::server().releaseRequests(kGetFriends);
    play(0.3);
    EXPECT_EQ(log, "");
    EXPECT_EQ(support::server().countRequests(kRemoveFriend), 0u)
        << "a queued request must not be sent in the next session";
}

TEST_F(OverlappingUi, ExpiredLoginOpensTitleWithoutRequest) {
    global_data::AccountManager::instance().reloginRequired_ = true;
    requestFriends();
    play(0.4);
    EXPECT_EQ(support::server().countRequests(kGetFriends), 0u);
    tap("登录已过期");
    EXPECT_NE(engine::Director::instance().runningScene(), screen.get());
}

TEST_F(OverlappingUi, PopupIgnoresTapsWhileOpeningAndClosing) {
    const auto lowerPopup = createQuantityPanel("下面的苹果"), upperPopup = createQuantityPanel("上面的苹果");
    const auto createLogCallback = [this](const char* name) {
        return [this, name](int reason) { log += name + std::to_string(reason) + "."; };
    };
    lowerPopup->closedCallback = createLogCallback("lower");
    upperPopup->closedCallback = createLogCallback("upper");
    screen->addChild(lowerPopup.get());
    play(0.5);
    const engine::Point okButton = centerOfText("确定");
    screen->addChild(upperPopup.get());
    tapInstantly(okButton);  // ignored: the popup is still opening
    play(0.5);
    tapInstantly(okButton);
    tapInstantly(okButton);  // ignored: the popup is already closing
    play(0.5);
    EXPECT_EQ(log, "upper1.");
    tapInstantly(okButton);
    play(0.5);
    EXPECT_EQ(log, "upper1.lower1.");

    screen->addChild(lowerPopup.get());
    lowerPopup->view()->closeWithReason(QuantityInputUi::kCancel);  // takes effect once the popup has opened
    EXPECT_TRUE(lowerPopup->parent());
    play(0.8);
    EXPECT_EQ(log, "upper1.lower1.lower0.");
}

/// Popup that can show message boxes. Besides "enter" and "exit", it has a third timeline (animation).
struct TestPopupUi : panel::message_box::PopupWithMessageBoxes<TestPopupUi> {
    static constexpr auto kClass = "test::TestPopupUi";
    static constexpr auto kLayout = "interface/%s/test/test_popup_ui";
    using PopupWithMessageBoxes::playTimeline;
};
using TestPopup = control::popup_panel::DefaultPanel<TestPopupUi, TouchPriority::kPopups>;

class Popup : public OverlappingUi {
protected:
    Popup() {
        write(".com.kestovia.tovas/library/DLC/interface/zh/test/test_popup_ui.layout",
              R"(test::TestPopupUi size=480x320
  Text id=word text=有货 at=240,160
  timeline enter
    self opacity 0=0 0.2=255
  timeline exit
    self opacity 0=255 0.2=0
  timeline sold
    word scale 0=1 0.5=2
)");
        panel = createNode<TestPopup>();
        panel->closedCallback = [this](int reason) { log += std::to_string(reason); };
    }
    engine::Ref<TestPopup> panel;
};

TEST_F(Popup, OtherAnimationsDoNotPreventClosing) {
    screen->addChild(panel.get());
    panel->view()->playTimeline("sold");
    play(0.4);
    EXPECT_EQ(find("有货")->scaleX(), 2) << "an animation that starts while the popup opens must jump to its end";
    panel->view()->closeWithReason(3);
    panel->view()->playTimeline("sold");
    play(0.4);
    EXPECT_EQ(log, "3");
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
    const auto closePopup = [this] { panel->removeFromParent(); };
    const auto openPopup = [this] { screen->addChild(panel.get()); };
    const auto coverScene = [] {
        engine::Director::instance().push(createNode<Screen>());
        engine::Director::instance().step(0.1);
    };
    const auto uncoverScene = [] {
        engine::Director::instance().pop();
        play(0.1);
    };
    const auto deliverResponse = [] {
        support::server().releaseRequests(kPurchase);
        play(0.3);
    };
    const std::vector<std::function<void()>> stepSequences[] = {
        {closePopup, openPopup, deliverResponse},
        {closePopup, deliverResponse, openPopup},
        {coverScene, deliverResponse, closePopup, uncoverScene, openPopup}};
    pb::contract::game::shop_data::PurchaseOutput purchaseOutput;
    purchaseOutput.mutable_events()->add_events()->set_event(
        pb::entity::game::event_data::EventList_Event_NEXT_CHAPTER);

    std::size_t queuedEvents = 0;
    for (const auto& steps : stepSequences)
        for (const bool succeeds : {true, false}) {
            SCOPED_TRACE(std::to_string(&steps - stepSequences) + (succeeds ? " succeeds" : " fails"));
            openPopup();
            support::server().holdRequests(kPurchase);
            if (succeeds)
                support::server().setNextResponse(kPurchase, purchaseOutput);
            else
                support::server().setNextError(kPurchase, 9, "服务器正忙");
            panel::callServer<contract::shop_data::Purchase>(
                panel->view(), "PURCHASE_ITEM",
                [](const auto&) { ADD_FAILURE() << "the reopened popup must not receive the earlier response"; },
                {.processEventsFirst = false}, /*itemClassId=*/1u, /*count=*/1u,
                /*instantConsume=*/false);
            engine::Director::instance().step(0.1);
            for (const auto& step : steps) step();
            play(0.5);
            EXPECT_FALSE(sees("服务器正忙"));
            if (succeeds) ++queuedEvents;
            EXPECT_EQ(mission::MissionFlow::instance().queue().size(), queuedEvents)
                << "events from a successful response must still be queued";
            closePopup();
        }
}

TEST_F(Popup, ResponseToClosedPopupKeepsNewWaitingBox) {
    screen->addChild(panel.get());
    support::server().holdRequests(kGetFriends);
    panel::callServer<contract::friendship::FellowList>(panel->view(), "GETTING_FELLOW", [](const auto&) {}, {});
    engine::Director::instance().step(0.1);
    panel->removeFromParent();
    screen->showWaitingMessageBox("请稍候");
    support::server().releaseRequests(kGetFriends);
    play(0.5);
    EXPECT_TRUE(sees("请稍候"));
}

TEST_F(Popup, FinishesClosingAfterSceneWasCovered) {
    for (const double delay : {0.4, 0.0}) {  // the popup is open after 0.4 seconds, but still opening after 0
        screen->addChild(panel.get());
        play(delay);
        panel->view()->closeWithReason(5);
        engine::Director::instance().push(createNode<Screen>());
        play(0.2);
        engine::Director::instance().pop();
        play(0.8);
        EXPECT_EQ(std::exchange(log, ""), "5") << delay;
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

/// Scene that shows a notification for each queued server event, except for markets.
class TestTown : public scene::MissionScene {
public:
    TestTown() : MissionScene(Ident::kTown, false) {}
    void onEnter() override {
        MissionScene::onEnter();
        startMissions();
    }
    using MissionScene::endMissions;
    std::vector<mission::Entry::Kind> shownKinds;

private:
    bool showEntry(const mission::Entry& entry) override {
        if (entry.kind == mission::Entry::kMarketAvailable) return false;
        shownKinds.push_back(entry.kind);
        showNotification("第" + std::to_string(shownKinds.size()));
        return true;
    }
};

TEST_F(OverlappingUi, ShowsQueuedServerEventsOneAtATime) {
    auto& flow = mission::MissionFlow::instance();
    const engine::Ref<TestTown> town = createNode<TestTown>();
    engine::Director::instance().replace(town.get());
    play(0.1);
    town->showQuestionMessageBox("自己的结果")->setButtons("CONFIRM", nullptr, nullptr);
    flow.put(std::make_shared<mission::MarketAvailable>(1, ""), true);
    flow.put(std::make_shared<mission::EnableChapter>(1), true);
    play(0.5);
    EXPECT_THAT(town->shownKinds, testing::IsEmpty());
    tap("确定");
    play(0.5);
    EXPECT_THAT(town->shownKinds, ElementsAre(mission::Entry::kEnableChapter));
    flow.put(std::make_shared<mission::EnableFeature>(1), true);
    play(0.3);
    EXPECT_THAT(town->shownKinds, ElementsAre(mission::Entry::kEnableChapter))
        << "the first notification is still open";
    play(4);
    EXPECT_THAT(town->shownKinds, ElementsAre(mission::Entry::kEnableChapter, mission::Entry::kEnableFeature));
    town->endMissions();
    flow.put(std::make_shared<mission::EnableFeature>(2), true);
    play(4);
    EXPECT_THAT(town->shownKinds, ElementsAre(mission::Entry::kEnableChapter, mission::Entry::kEnableFeature));
    EXPECT_EQ(flow.queue().size(), 2u) << "the market event and the event added after endMissions() must stay queued";
}

// --- Tutorial steps

class TutorialGuide : public Popup {
protected:
    TutorialGuide() : guide(panel::tutorial::Guide::of(screen.get())) {}
    engine::Button* addButton(engine::Node* parent, engine::Point position) {
        auto* const button = engine::Button::create();
        button->setContentSize({60, 30});
        button->setTouchPriority(TouchPriority::kSceneButtons);
        button->setPosition(position);
        button->addHandler([this](engine::Node*, engine::ButtonEvent) { log += "tapped."; });
        parent->addChild(button);
        return button;
    }
    using Step = panel::tutorial::TutorialUi_step2;
    panel::tutorial::Guide& guide;
};

TEST_F(TutorialGuide, StepWaitsForControlAndBlocksOtherTouches) {
    engine::Weak<engine::Button> button;
    guide.show<Step>([&] {
        std::vector<engine::Node*> controls;
        if (const auto existingButton = button.lock()) controls.push_back(existingButton.get());
        return controls;
    });
    play(1);
    tapInstantly({10, 10});
    EXPECT_EQ(screen->touches, 0);
    EXPECT_FALSE(sees("点击这里"));
    button = addButton(screen.get(), {100, 250});
    play(0.5);
    saveScreenshot("guide");
    EXPECT_TRUE(sees("点击这里"));
    tapInstantly({300, 250});
    EXPECT_EQ(screen->touches, 0);
    tapInstantly({100, 250});
    EXPECT_EQ(log, "tapped.");

    screen->showNotification("等级不足");
    EXPECT_FALSE(guide.hasStep()) << "a refused action must end the step";
}

TEST_F(TutorialGuide, StepEndsIfControlNeverAppears) {
    guide.show<Step>([] { return std::vector<engine::Node*>(); });
    play(5);
    EXPECT_FALSE(guide.hasStep());
    tapInstantly({10, 10});
    EXPECT_EQ(screen->touches, 1);
}

TEST_F(TutorialGuide, StepWaitsWhileMessageBoxIsOpen) {
    screen->addChild(panel.get());
    guide.show<Step>([] { return std::vector<engine::Node*>(); });
    auto* const box = panel->view()->showQuestionMessageBox("再试一次？");
    box->setButtons("RETRY", nullptr, [this](MessageBox::Buttons) { log += "again."; });
    play(5);
    EXPECT_TRUE(guide.hasStep()) << "the control may still appear after the player closes the message box";
    tap("重试");
    EXPECT_EQ(log, "again.");
    play(5);
    EXPECT_FALSE(guide.hasStep());
}

TEST_F(TutorialGuide, MessageBoxAppearsAboveStep) {
    screen->addChild(panel.get());
    engine::Button* const button = addButton(panel->view(), {100, 250});
    button->setTouchPriority(TouchPriority::kPopupControls);
    guide.show<Step>(button);
    play(0.5);
    ASSERT_TRUE(sees("点击这里"));
    auto* const box = panel->view()->showQuestionMessageBox("再试一次？");
    box->setButtons("RETRY", nullptr, [this](MessageBox::Buttons) { log += "again."; });
    play(5);
    saveScreenshot("guide-below-box");
    tap("重试");
    play(0.5);
    tapInstantly({100, 250});
    EXPECT_EQ(log, "again.tapped.");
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
    const engine::Point buttonCenter = button->toWorldSpace({30, 15});
    EXPECT_GT(buttonCenter.y, 100);
    EXPECT_LT(buttonCenter.y, 200);
    engine::TouchDispatcher::instance().beginTouch(buttonCenter);
    engine::TouchDispatcher::instance().moveTouch({buttonCenter.x, buttonCenter.y + 12});
    engine::TouchDispatcher::instance().endTouch({buttonCenter.x, buttonCenter.y + 12});
    EXPECT_EQ(log, "tapped.");
    guide.endStep();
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
