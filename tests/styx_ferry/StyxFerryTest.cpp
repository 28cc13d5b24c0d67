// Tests for the Styx ferry activity (a limited-time event): sending goods across the river, and robbing other players'
// boats.
#include <atomic>

#include "activity/Hub.h"
#include "sandbox/Growth.h"
#include "scene/activity/styx_ferry/StyxData.h"
#include "scene/activity/styx_ferry/StyxFerryPanel.h"
#include "scene/battle/BattleScene.h"
#include "scene/battle_result/ResultScene.h"
#include "support/English.h"

using namespace qorv;
using namespace scene::activity::styx_ferry;
using Result = scene::battle_result::Scene;
using user_data::PlayerData;

namespace {

constexpr engine::Point kBackButton{22, 284}, kArriveNowButton{240, 22}, kDrawCargoButton{240, 142},
    kFirstRobButton{394, 219};
constexpr const char *kEnterPath = "StyxFerry/Enter", *kDrawCargoPath = "StyxFerry/BoxGain",
                     *kDepartPath = "StyxFerry/Ferry", *kOpenBoxPath = "StyxFerry/BoxOpen",
                     *kBoatListPath = "StyxFerry/BoxList", *kRobPath = "StyxFerry/Rob";

class StyxFerry : public InHub {
protected:
    StyxFerry() {
        setDiamonds(100);
        // The servers' clock advances with the game time. It starts at a time when the first boat in the list is still
        // far from the other bank and can be robbed.
        static std::atomic<std::int64_t> now = 1'700'000'000;
        clockConnection =
            utility::GlobalScheduler::instance()->tickSignal.connect([](float seconds) { now += int(seconds); });
        support::server().updateWorld([](sandbox::World& world) { world.now = [] { return now.load(); }; });
    }
    void openPanel() {
        enter([] { routes::toActivityPanel(95008); });
        ASSERT_TRUE(findFerryPanel());
    }
    /// Opens the activity, sends a boat and returns to the first page.
    void openWithBoatUnderWay() {
        openPanel();
        tap("运送货物");
        play(0.5);
        tap("开船");
        tap(kBackButton);
        play(0.5);
    }
    static StyxFerryPanel* findFerryPanel() { return findPanel<StyxFerryPanel>(); }
    /// Replaces the client's activity data, as if the server had sent it, and updates the panel. `state` is in protobuf
    /// text format.
    static void setActivityState(const std::string& state) {
        StyxDataManager::instance().set(support::parseText<pb::entity::game::activity::StyxEnterData>(state));
        findFerryPanel()->refresh();
    }
    static std::size_t countFerryRequests() {
        std::size_t count = 0;
        for (const auto& request : support::server().requests()) count += request.path.starts_with("StyxFerry/");
        return count;
    }
    utility::TickConnection clockConnection;
};

TEST_F(StyxFerry, FerryTripDeliversSelectedGoods) {
    openPanel();
    saveScreenshot("styx-choice");
    tap("运送货物");
    play(0.5);
    saveScreenshot("styx-goods");
    EXPECT_TRUE(sees("培养药水"));
    EXPECT_TRUE(sees("x2")) << "the number of free draws";
    tap(kDrawCargoButton);
    EXPECT_TRUE(sees("重击"));
    EXPECT_TRUE(sees("免费"));
    tap(kDrawCargoButton);
    EXPECT_FALSE(sees("免费")) << "the next draw costs diamonds";
    EXPECT_EQ(diamonds(), 100u);
    tap(kDrawCargoButton);
    EXPECT_EQ(diamonds(), 90u);
    EXPECT_TRUE(sees("落雷"));
    saveScreenshot("styx-best-goods");

    tap("开船");
    play(20);
    saveScreenshot("styx-goods-under-way");
    EXPECT_FALSE(sees("开船"));
    tap(kBackButton);
    play(0.5);
    saveScreenshot("styx-choice-under-way");
    EXPECT_TRUE(sees("立刻到岸"));
    tap("正在渡河");
    const std::size_t oldRequestCount = countFerryRequests();
    play(42);
    EXPECT_EQ(countFerryRequests(), oldRequestCount) << "the countdown must finish the trip without a request";
    saveScreenshot("styx-goods-arrived");
    tap("打开宝箱");
    play(0.6);
    saveScreenshot("styx-opened");
    EXPECT_TRUE(sees("落雷"));
    EXPECT_EQ(diamonds(), 120u);
    EXPECT_TRUE(PlayerData::instance().heroForClassId(1007));
    tap("确定");
    ASSERT_TRUE(waitFor("开船")) << "the next trip can start";
    EXPECT_TRUE(sees("x2"));
}

TEST_F(StyxFerry, DiamondsFinishTripImmediately) {
    openWithBoatUnderWay();
    tapInstantly(kArriveNowButton);
    tapInstantly(kArriveNowButton);
    play(0.3);
    EXPECT_EQ(diamonds(), 85u) << "a double tap must only charge once";
    EXPECT_FALSE(sees("立刻到岸"));
    saveScreenshot("styx-choice-arrived");
    tap("运送货物");
    play(0.5);
    EXPECT_TRUE(sees("打开宝箱"));
}

TEST_F(StyxFerry, ArrivalDuringPaymentChargesNothing) {
    openWithBoatUnderWay();
    support::server().holdRequests("StyxFerry/Reach");
    tapInstantly(kArriveNowButton);
    playWithoutWaiting(62);
    support::server().releaseRequests("StyxFerry/Reach");
    play(0.5);
    EXPECT_EQ(diamonds(), 100u);
    tap("运送货物");
    play(0.5);
    EXPECT_TRUE(sees("打开宝箱"));
}

TEST_F(StyxFerry, ReturnsToActivityAfterRobbingBoat) {
    const sandbox::Tables* tables = nullptr;
    support::server().updateWorld([&](sandbox::World& world) { tables = &world.tables; });
    changePlayer([&](sandbox::Player& player) {
        for (auto& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
            sandbox::levelUpHero(hero, *tables, 90);
    });
    openPanel();
    tap("劫掠渡船");
    play(0.6);
    saveScreenshot("styx-boats");
    const auto robbedBoat = StyxLootTargetList::instance().boxes().at(0);
    const unsigned oldCoins = PlayerData::instance().itemQuantityForClassId(sandbox::kCoin);
    tap(kFirstRobButton);
    ASSERT_TRUE(playUntil([] { return scene<scene::battle::Scene>(); }));
    ASSERT_TRUE(support::repeatUntil([] { play(10); }, [] { return scene<Result>() != nullptr; }));
    play(1);
    saveScreenshot("styx-robbed");
    EXPECT_GT(PlayerData::instance().itemQuantityForClassId(sandbox::kCoin), oldCoins);
    ASSERT_TRUE(playUntil([] {
        if (scene<Scene>()) return true;
        for (const char* const text : {"收下", "确定", "离开", "继续"})
            if (sees(text)) {
                tap(text);
                return false;
            }
        constexpr engine::Point kOutsidePopup{240, 310};
        tap(kOutsidePopup);
        return false;
    }));
    ASSERT_TRUE(playUntil([] { return findFerryPanel() != nullptr; }));
    EXPECT_EQ(timelinePlayerOf(findFerryPanel()->view())->runningTimeline(), "box_to_mode")
        << "a panel that was already open must not play its opening animation";
    play(1);
    saveScreenshot("styx-back");
    tap("劫掠渡船");
    play(0.6);
    ASSERT_FALSE(StyxLootTargetList::instance().empty());
    for (const auto& boat : StyxLootTargetList::instance().boxes()) EXPECT_NE(boat.player_id(), robbedBoat.player_id());
    tap(kBackButton);
    play(0.6);
    const std::size_t oldRequestCount = support::server().countRequests(kRefreshPath);
    tap(kBackButton);
    play(1);
    EXPECT_FALSE(findFerryPanel());
    EXPECT_EQ(support::server().countRequests(kRefreshPath), oldRequestCount + 1)
        << "closing the panel must refresh the activities";
}

TEST_F(StyxFerry, TreatsDoubleTapAsOneTap) {
    openPanel();
    // Both pages have a button at this point. On the first page, it opens the second page, which shows the boat's
    // cargo. On the second page, it replaces the cargo with other random goods.
    constexpr engine::Point kButtonOnBothPages{160, 140};
    tapInstantly(kButtonOnBothPages);
    tapInstantly(kButtonOnBothPages);
    play(0.5);
    EXPECT_TRUE(sees("开船"));
    EXPECT_EQ(support::server().countRequests(kDrawCargoPath), 0u);
    tapInstantly(kBackButton);
    tapInstantly(kBackButton);
    play(1);
    ASSERT_TRUE(findFerryPanel()) << "a double tap must only go back one page";
    EXPECT_TRUE(sees("运送货物"));
}

TEST_F(StyxFerry, ShowsUpToFourKnownItems) {
    openPanel();
    tap("运送货物");
    play(0.5);
    const auto createItem = [](const char* type, unsigned classId) {
        return std::string("items { looted { quantity: 7 looted_type: ") + type +
               " item_class_id: " + std::to_string(classId) + " } } ";
    };
    setActivityState(createItem("HERO", 1007) + createItem("ITEM", 9) + createItem("FORMATION", 1) +
                     createItem("SKILL", 4008) + createItem("ITEM", 17007));
    EXPECT_TRUE(sees("山林学徒"));
    EXPECT_TRUE(sees("落雷"));
    EXPECT_FALSE(sees("圣酒")) << "only the first four items are shown";
    const auto itemLabels = findNodes<GoodsItemLabel>(findFerryPanel());
    ASSERT_EQ(itemLabels.size(), 4u);
    EXPECT_FALSE(itemLabels[1]->isVisible());
    EXPECT_FALSE(itemLabels[2]->isVisible());
    EXPECT_EQ(std::count_if(itemLabels.begin(), itemLabels.end(), [](auto* label) { return label->isVisible(); }), 2);
    setActivityState(createItem("SKILL", 4008));
    EXPECT_FALSE(sees("山林学徒")) << "items of the previous list must be hidden";
}

TEST_F(StyxFerry, ReturnsToFirstPageAfterTopUp) {
    openPanel();
    tap("运送货物");
    play(0.5);
    routes::pushChargeScene();
    play(1);
    tap(kBackButton);
    ASSERT_TRUE(playUntil([] { return scene<Scene>(); }));
    play(1);
    EXPECT_FALSE(sees("开船"));
    tap("运送货物");
    play(0.5);
    EXPECT_TRUE(sees("开船"));
    EXPECT_EQ(support::server().countRequests(kEnterPath), 1u);
}

TEST_F(StyxFerry, ShowsReasonForUnavailableAction) {
    constexpr const char *kActivityOverText = "活动已经结束", *kFerryClosedText = "渡船已经停航",
                         *kUnderWayText = "你的渡船正在河上", *kNotDepartedText = "你的渡船还没有出发";
    const std::string openFerry = "activity_left_seconds: 900 ferry_close_left_seconds: 900 ";
    const std::string closedFerry = "activity_left_seconds: 900 ";
    const auto drawCargo = [] { tap(kDrawCargoButton); };
    const auto clickButton = [](int button) {
        return [=] { findFerryPanel()->view()->buttonClickedCallback(button); };
    };
    const struct {
        std::string state;
        std::function<void()> action;
        const char* refusalText;
    } cases[] = {
        {"ferry_status: NOT_STARTED", drawCargo, kActivityOverText},
        {closedFerry, drawCargo, kFerryClosedText},
        {openFerry + "ferry_status: FERRYING remaining_seconds: 90", drawCargo, kUnderWayText},
        {"ferry_status: NOT_STARTED", clickButton(StyxFerryUi::kStartFerry), kActivityOverText},
        {closedFerry, clickButton(StyxFerryUi::kStartFerry), kFerryClosedText},
        {openFerry + "ferry_status: FERRYING remaining_seconds: 90", clickButton(StyxFerryUi::kStartFerry),
         kUnderWayText},
        {closedFerry + "ferry_status: FERRYING remaining_seconds: 90", clickButton(StyxFerryUi::kBoost),
         kFerryClosedText},
        {openFerry, clickButton(StyxFerryUi::kBoost), kNotDepartedText},
    };
    openPanel();
    tap("运送货物");
    play(0.5);
    const std::size_t oldRequestCount = countFerryRequests();
    for (const auto& [state, action, refusalText] : cases) {
        setActivityState(state);
        action();
        play(0.3);
        EXPECT_TRUE(sees(refusalText)) << state << refusalText;
        play(5);
    }
    tap(kBackButton);
    setActivityState("ferry_status: NOT_STARTED");
    play(0.5);
    tap("已经停航");
    EXPECT_TRUE(sees(kActivityOverText));
    play(5);
    tap("劫掠渡船");
    EXPECT_EQ(countFerryRequests(), oldRequestCount);

    setActivityState(openFerry);
    tap("劫掠渡船");
    play(0.6);
    StyxLootTargetList::Boxes boxes;
    boxes.Add()->set_player_name("靠岸");
    StyxLootTargetList::instance().set(boxes);
    findNodes<LootTargetListUi>(findFerryPanel()).front()->refresh();
    tap(kFirstRobButton);
    EXPECT_TRUE(sees("这条船已经靠岸"));
    EXPECT_EQ(support::server().countRequests(kRobPath), 0u);
    play(5);
    setActivityState("");
    tap("刷新");
    EXPECT_TRUE(sees(kActivityOverText));
    EXPECT_EQ(support::server().countRequests(kBoatListPath), 1u);
}

TEST_F(StyxFerry, KeepsTheBoatBetweenTheBanks) {
    openPanel();
    const struct {
        const char* state;
        float expectedProgress;
    } cases[] = {{"journey_seconds: 25 remaining_seconds: 10", 0.6f},
                 {"remaining_seconds: 10", 0},
                 {"journey_seconds: 5 remaining_seconds: 10", 0}};
    for (const auto& [state, expectedProgress] : cases) {
        setActivityState(std::string("ferry_status: FERRYING ") + state);
        engine::TextLabel* const remainingTimeLabel = find("00:00:10");
        ASSERT_TRUE(remainingTimeLabel);
        const engine::Node* const boat = remainingTimeLabel->parent();
        const float riverWidth = boat->parent()->contentSize().width;
        EXPECT_NEAR(boat->position().x, expectedProgress * riverWidth, 0.1) << state;
    }
}

TEST_F(StyxFerry, RetryAfterLostResponseDepartsOnce) {
    openPanel();
    tap("运送货物");
    play(0.5);
    support::server().loseNextResponse(kDepartPath);
    tap("开船");
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    play(0.5);
    EXPECT_FALSE(sees("开船")) << "the boat has already departed";
}

TEST_F(StyxFerry, ChargesNothingForGoodsShownAsFree) {
    for (const std::string button : {"重试", "取消"}) {
        support::server().updateTestPlayer(
            [](sandbox::PlayerState& state) { state.mutable_ferry()->set_cargo_replacements(1); });
        StyxDataManager::instance().clear();
        openPanel();
        tap("运送货物");
        play(0.5);
        EXPECT_TRUE(sees("免费"));
        support::server().loseNextResponse(kDrawCargoPath);
        tap(kDrawCargoButton);
        ASSERT_TRUE(waitFor("重试"));
        tap(button);
        play(0.5);
        EXPECT_FALSE(sees("免费")) << "the last free draw is used";
        EXPECT_EQ(diamonds(), 100u);
        tap(kBackButton);
        play(0.5);
    }
}

TEST_F(StyxFerry, RetryOpensBoxThenReloadsActivity) {
    openPanel();
    tap("运送货物");
    play(0.5);
    tap("开船");
    play(62);
    support::server().loseNextResponse(kOpenBoxPath);
    tap("打开宝箱");
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    ASSERT_TRUE(waitFor("确定"));
    EXPECT_TRUE(sees("培养药水"));
    support::server().setNextError(kEnterPath, 5, "风浪太大");
    tap("确定");
    ASSERT_TRUE(waitFor("风浪太大"));
    tap("取消");
    play(1);
    EXPECT_FALSE(findFerryPanel()) << "cancelling the refresh must close the panel";
    EXPECT_FALSE(StyxDataManager::instance().valid()) << "the data is outdated, because the chest was opened";
}

using StyxFerryInEnglish = support::InEnglish<StyxFerry>;

TEST_F(StyxFerryInEnglish, EveryPageWorksInEnglish) {
    openPanel();
    saveScreenshot("styx-en-choice");
    tap("Ship cargo");
    play(0.5);
    tap(kDrawCargoButton);
    saveScreenshot("styx-en-goods");
    tap("Depart");
    play(20);
    saveScreenshot("styx-en-goods-under-way");
    tap(kBackButton);
    play(0.5);
    saveScreenshot("styx-en-choice-under-way");
    tap("Raid boats");
    play(0.6);
    saveScreenshot("styx-en-boats");
    tap(kBackButton);
    play(0.6);
    tap("Under way");
    play(42);
    saveScreenshot("styx-en-goods-arrived");
    EXPECT_TRUE(sees("Open chest"));
}

}  // namespace
