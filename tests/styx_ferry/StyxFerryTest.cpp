// Tests for the Styx ferry activity: sending goods across the river, and robbing other players' boats.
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

constexpr engine::Point kBack{22, 284}, kMiddleButton{240, 22}, kOtherGoods{240, 142}, kFirstRob{394, 219};
constexpr const char *kEnter = "StyxFerry/Enter", *kGain = "StyxFerry/BoxGain", *kFerry = "StyxFerry/Ferry",
                     *kOpen = "StyxFerry/BoxOpen", *kList = "StyxFerry/BoxList", *kRob = "StyxFerry/Rob";

class StyxFerry : public InHub {
protected:
    StyxFerry() {
        setDiamonds(100);
        // The servers' clock advances with the game time. At its initial time, the first boat that the player can rob
        // is still far from the other bank.
        static std::atomic<std::int64_t> now = 1'700'000'000;
        clock = utility::GlobalScheduler::instance()->tickSignal.connect([](float seconds) { now += int(seconds); });
        support::server().changeWorld([](sandbox::World& world) { world.now = [] { return now.load(); }; });
    }
    void open() {
        enter([] { routes::toActivityPanel(95008); });
        ASSERT_TRUE(ferry());
    }
    /// Opens the activity, sends a boat and returns to the first page.
    void openUnderWay() {
        open();
        tap("运送货物");
        play(0.5);
        tap("开船");
        tap(kBack);
        play(0.5);
    }
    static StyxFerryPanel* ferry() { return panel<StyxFerryPanel>(); }
    /// Replaces the client's activity data, as if the server had sent it, and updates the panel. `state` is in protobuf
    /// text format.
    static void setActivityState(const std::string& state) {
        StyxDataManager::instance().set(support::parseText<pb::entity::game::activity::StyxEnterData>(state));
        ferry()->refresh();
    }
    static std::size_t calls() {
        std::size_t count = 0;
        for (const auto& call : support::server().requests()) count += call.path.starts_with("StyxFerry/");
        return count;
    }
    utility::TickConnection clock;
};

TEST_F(StyxFerry, FerryTripDeliversSelectedGoods) {
    open();
    picture("styx-choice");
    tap("运送货物");
    play(0.5);
    picture("styx-goods");
    EXPECT_TRUE(sees("培养药水"));
    EXPECT_TRUE(sees("x2")) << "the number of free draws";
    tap(kOtherGoods);
    EXPECT_TRUE(sees("重击"));
    EXPECT_TRUE(sees("免费"));
    tap(kOtherGoods);
    EXPECT_FALSE(sees("免费")) << "the next draw costs diamonds";
    EXPECT_EQ(diamonds(), 100u);
    tap(kOtherGoods);
    EXPECT_EQ(diamonds(), 90u);
    EXPECT_TRUE(sees("落雷"));
    picture("styx-best-goods");

    tap("开船");
    play(20);
    picture("styx-goods-under-way");
    EXPECT_FALSE(sees("开船"));
    tap(kBack);
    play(0.5);
    picture("styx-choice-under-way");
    EXPECT_TRUE(sees("立刻到岸"));
    tap("正在渡河");
    const std::size_t asked = calls();
    play(42);
    EXPECT_EQ(calls(), asked) << "the countdown must finish the trip without a request";
    picture("styx-goods-arrived");
    tap("打开宝箱");
    play(0.6);
    picture("styx-opened");
    EXPECT_TRUE(sees("落雷"));
    EXPECT_EQ(diamonds(), 120u);
    EXPECT_TRUE(PlayerData::instance().heroForClassId(1007));
    tap("确定");
    ASSERT_TRUE(waitFor("开船")) << "the next trip can start";
    EXPECT_TRUE(sees("x2"));
}

TEST_F(StyxFerry, DiamondsFinishTripImmediately) {
    openUnderWay();
    press(kMiddleButton);
    press(kMiddleButton);
    play(0.3);
    EXPECT_EQ(diamonds(), 85u) << "a double tap must only charge once";
    EXPECT_FALSE(sees("立刻到岸"));
    picture("styx-choice-arrived");
    tap("运送货物");
    play(0.5);
    EXPECT_TRUE(sees("打开宝箱"));
}

TEST_F(StyxFerry, ArrivalDuringPaymentChargesNothing) {
    openUnderWay();
    support::server().holdResponses("StyxFerry/Reach");
    press(kMiddleButton);
    pass(62);
    support::server().releaseResponses("StyxFerry/Reach");
    play(0.5);
    EXPECT_EQ(diamonds(), 100u);
    tap("运送货物");
    play(0.5);
    EXPECT_TRUE(sees("打开宝箱"));
}

TEST_F(StyxFerry, ReturnsToActivityAfterRobbingBoat) {
    const sandbox::Tables* tables = nullptr;
    support::server().changeWorld([&](sandbox::World& world) { tables = &world.tables; });
    change([&](sandbox::Player& player) {
        for (auto& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
            sandbox::levelUpHero(hero, *tables, 90);
    });
    open();
    tap("劫掠渡船");
    play(0.6);
    picture("styx-boats");
    const auto boat = StyxLootTargetList::instance().boxes().at(0);
    const unsigned coins = PlayerData::instance().itemQuantityForClassId(sandbox::kCoin);
    tap(kFirstRob);
    ASSERT_TRUE(playUntil([] { return scene<scene::battle::Scene>(); }));
    ASSERT_TRUE(support::repeatUntil([] { play(10); }, [] { return scene<Result>() != nullptr; }));
    play(1);
    picture("styx-robbed");
    EXPECT_GT(PlayerData::instance().itemQuantityForClassId(sandbox::kCoin), coins);
    ASSERT_TRUE(playUntil([] {
        if (scene<Scene>()) return true;
        for (const char* const text : {"收下", "确定", "离开", "继续"})
            if (sees(text)) return tap(text), false;
        return tap(engine::Point{240, 310}), false;
    }));
    ASSERT_TRUE(playUntil([] { return ferry() != nullptr; }));
    EXPECT_EQ(timelinesOf(ferry()->view())->runningTimeline(), "box_to_mode")
        << "a panel that was already open must not play its opening animation";
    play(1);
    picture("styx-back");
    tap("劫掠渡船");
    play(0.6);
    ASSERT_FALSE(StyxLootTargetList::instance().empty());
    for (const auto& other : StyxLootTargetList::instance().boxes()) EXPECT_NE(other.player_id(), boat.player_id());
    tap(kBack);
    play(0.6);
    const std::size_t asked = support::server().countRequests(kRefresh);
    tap(kBack);
    play(1);
    EXPECT_FALSE(ferry());
    EXPECT_EQ(support::server().countRequests(kRefresh), asked + 1) << "closing the panel must refresh the activities";
}

TEST_F(StyxFerry, TreatsDoubleTapAsOneTap) {
    open();
    // Both pages have a button at this point. On the first page, it opens the second page, which shows the goods. On
    // the second page, it draws different goods.
    constexpr engine::Point kOnBothFaces{160, 140};
    press(kOnBothFaces);
    press(kOnBothFaces);
    play(0.5);
    EXPECT_TRUE(sees("开船"));
    EXPECT_EQ(support::server().countRequests(kGain), 0u);
    press(kBack);
    press(kBack);
    play(1);
    ASSERT_TRUE(ferry()) << "a double tap must only go back one page";
    EXPECT_TRUE(sees("运送货物"));
}

TEST_F(StyxFerry, ShowsUpToFourKnownItems) {
    open();
    tap("运送货物");
    play(0.5);
    const auto item = [](const char* kind, unsigned classId) {
        return std::string("items { looted { quantity: 7 looted_type: ") + kind +
               " item_class_id: " + std::to_string(classId) + " } } ";
    };
    setActivityState(item("HERO", 1007) + item("ITEM", 9) + item("FORMATION", 1) + item("SKILL", 4008) +
                     item("ITEM", 17007));
    EXPECT_TRUE(sees("山林学徒"));
    EXPECT_TRUE(sees("落雷"));
    EXPECT_FALSE(sees("圣酒")) << "only the first four items are shown";
    const auto places = all<GoodsItemLabel>(ferry());
    ASSERT_EQ(places.size(), 4u);
    EXPECT_FALSE(places[1]->isVisible());
    EXPECT_FALSE(places[2]->isVisible());
    EXPECT_EQ(std::count_if(places.begin(), places.end(), [](auto* place) { return place->isVisible(); }), 2);
    setActivityState(item("SKILL", 4008));
    EXPECT_FALSE(sees("山林学徒")) << "items of the previous list must be hidden";
}

TEST_F(StyxFerry, ReturnsToFirstPageAfterTopUp) {
    open();
    tap("运送货物");
    play(0.5);
    routes::pushCharge();
    play(1);
    tap(engine::Point{22, 284});
    ASSERT_TRUE(playUntil([] { return scene<Scene>(); }));
    play(1);
    EXPECT_FALSE(sees("开船"));
    tap("运送货物");
    play(0.5);
    EXPECT_TRUE(sees("开船"));
    EXPECT_EQ(support::server().countRequests(kEnter), 1u);
}

TEST_F(StyxFerry, ShowsReasonForUnavailableAction) {
    constexpr const char *kOver = "活动已经结束", *kClosed = "渡船已经停航", *kUnderWay = "你的渡船正在河上",
                         *kWaits = "你的渡船还没有出发";
    const std::string open_ = "activity_left_seconds: 900 ferry_close_left_seconds: 900 ";
    const std::string closed_ = "activity_left_seconds: 900 ";
    const auto draw = [] { tap(kOtherGoods); };
    const auto press = [](int button) { return [=] { ferry()->view()->buttonClickedCallback(button); }; };
    const struct {
        std::string state;
        std::function<void()> act;
        const char* told;
    } cases[] = {
        {"ferry_status: NOT_STARTED", draw, kOver},
        {closed_, draw, kClosed},
        {open_ + "ferry_status: FERRYING remaining_seconds: 90", draw, kUnderWay},
        {"ferry_status: NOT_STARTED", press(StyxFerryUi::kStartFerry), kOver},
        {closed_, press(StyxFerryUi::kStartFerry), kClosed},
        {open_ + "ferry_status: FERRYING remaining_seconds: 90", press(StyxFerryUi::kStartFerry), kUnderWay},
        {closed_ + "ferry_status: FERRYING remaining_seconds: 90", press(StyxFerryUi::kBoost), kClosed},
        {open_, press(StyxFerryUi::kBoost), kWaits},
    };
    open();
    tap("运送货物");
    play(0.5);
    const std::size_t asked = calls();
    for (const auto& [state, act, told] : cases) {
        setActivityState(state);
        act();
        play(0.3);
        EXPECT_TRUE(sees(told)) << state << told;
        play(5);
    }
    tap(kBack);
    setActivityState("ferry_status: NOT_STARTED");
    play(0.5);
    tap("已经停航");
    EXPECT_TRUE(sees(kOver));
    play(5);
    tap("劫掠渡船");
    EXPECT_EQ(calls(), asked);

    setActivityState(open_);
    tap("劫掠渡船");
    play(0.6);
    StyxLootTargetList::Boxes boxes;
    boxes.Add()->set_player_name("靠岸");
    StyxLootTargetList::instance().set(boxes);
    all<LootTargetListUi>(ferry()).front()->refresh();
    tap(kFirstRob);
    EXPECT_TRUE(sees("这条船已经靠岸"));
    EXPECT_EQ(support::server().countRequests(kRob), 0u);
    play(5);
    setActivityState("");
    tap("刷新");
    EXPECT_TRUE(sees(kOver));
    EXPECT_EQ(support::server().countRequests(kList), 1u);
}

TEST_F(StyxFerry, KeepsTheBoatBetweenTheBanks) {
    open();
    const struct {
        const char* state;
        float way;
    } cases[] = {{"journey_seconds: 25 remaining_seconds: 10", 0.6f},
                 {"remaining_seconds: 10", 0},
                 {"journey_seconds: 5 remaining_seconds: 10", 0}};
    for (const auto& [state, way] : cases) {
        setActivityState(std::string("ferry_status: FERRYING ") + state);
        engine::TextLabel* const time = find("00:00:10");
        ASSERT_TRUE(time);
        EXPECT_NEAR(time->parent()->position().x, way * time->parent()->parent()->contentSize().width, 0.1) << state;
    }
}

TEST_F(StyxFerry, RetryAfterLostResponseDepartsOnce) {
    open();
    tap("运送货物");
    play(0.5);
    support::server().loseNextResponse(kFerry);
    tap("开船");
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    play(0.5);
    EXPECT_FALSE(sees("开船")) << "the boat has already departed";
}

TEST_F(StyxFerry, ChargesNothingForGoodsShownAsFree) {
    for (const std::string button : {"重试", "取消"}) {
        support::server().changePlayer([](sandbox::PlayerState& state) { state.mutable_ferry()->set_cargo_draws(1); });
        StyxDataManager::instance().clear();
        open();
        tap("运送货物");
        play(0.5);
        EXPECT_TRUE(sees("免费"));
        support::server().loseNextResponse(kGain);
        tap(kOtherGoods);
        ASSERT_TRUE(waitFor("重试"));
        tap(button);
        play(0.5);
        if (button == "取消") tap(kOtherGoods);  // the draw is still shown as free, so start it again
        play(0.5);
        EXPECT_FALSE(sees("免费")) << "the last free draw is used";
        EXPECT_EQ(diamonds(), 100u);
        tap(kBack);
        play(0.5);
    }
}

TEST_F(StyxFerry, RetryOpensBoxThenReloadsActivity) {
    open();
    tap("运送货物");
    play(0.5);
    tap("开船");
    play(62);
    support::server().loseNextResponse(kOpen);
    tap("打开宝箱");
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    ASSERT_TRUE(waitFor("确定"));
    EXPECT_TRUE(sees("培养药水"));
    support::server().setNextError(kEnter, 5, "风浪太大");
    tap("确定");
    ASSERT_TRUE(waitFor("风浪太大"));
    tap("取消");
    play(1);
    EXPECT_FALSE(ferry()) << "cancelling the refresh must close the panel";
    EXPECT_FALSE(StyxDataManager::instance().valid()) << "the data is outdated, because the chest was opened";
}

using StyxFerryInEnglish = support::InEnglish<StyxFerry>;

TEST_F(StyxFerryInEnglish, EveryPageWorksInEnglish) {
    open();
    picture("styx-en-choice");
    tap("Ship cargo");
    play(0.5);
    tap(kOtherGoods);
    picture("styx-en-goods");
    tap("Depart");
    play(20);
    picture("styx-en-goods-under-way");
    tap(kBack);
    play(0.5);
    picture("styx-en-choice-under-way");
    tap("Raid boats");
    play(0.6);
    picture("styx-en-boats");
    tap(kBack);
    play(0.6);
    tap("Under way");
    play(42);
    picture("styx-en-goods-arrived");
    EXPECT_TRUE(sees("Open chest"));
}

}  // namespace
