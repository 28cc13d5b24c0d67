// Tests for the activity hub, the menu of limited-time events: its tiles and their badges, navigation, panels, and the
// tutorial on the first visit.
#include "activity/Hub.h"
#include "engine/Clock.h"
#include "scene/activity/Activities.h"
#include "scene/activity/card_lottery/CardLotteryPanel.h"
#include "scene/activity/holywine/HolyWinePanel.h"
#include "scene/activity/level_gift/LevelGiftPanel.h"
#include "scene/activity/monthly_bonus/MonthlyBonusPanel.h"
#include "scene/activity/sacrifice/SacrificePanel.h"
#include "scene/town/TownScene.h"
#include "support/English.h"

using namespace qorv;
using namespace scene::activity;
using card_lottery::CardLotteryPanel;
using monthly_bonus::MonthlyBonusPanel;
using testing::ElementsAre;

namespace {

constexpr engine::Point kExitButton{22, 284};

class Hub : public InHub {
protected:
    /// Returns the number on a tile's badge, or an empty string if the badge is hidden.
    static std::string badgeText(unsigned tileIndex) {
        engine::Node* const badge = findNodes<control::NumberNotification>(tiles()[tileIndex]).front();
        const auto* const label = findNodes<engine::TextLabel>(badge).front();
        const bool isVisible = label->isVisible() && label->parent()->isVisible();
        return isVisible ? label->text() : "";
    }
};

TEST_F(Hub, LocksActivitiesUntilRequiredLevel) {
    setLevel(4);
    enter();
    saveScreenshot("hub");
    EXPECT_EQ(tiles().size(), 12u);
    EXPECT_GE(displayedActivityIds().size(), 11u) << "the twelfth activity, the merchant, isn't always available";
    EXPECT_TRUE(sees("等级礼包"));
    const std::vector<unsigned> activityIds = displayedActivityIds();
    for (unsigned tileIndex = 0; tileIndex < activityIds.size(); ++tileIndex)
        EXPECT_TRUE(isActivityEnabled(activityIds[tileIndex]) || badgeText(tileIndex).empty())
            << "a locked activity must not show a badge";
    tap("灵魂献祭");
    EXPECT_TRUE(sees("9")) << "the required level";
    EXPECT_FALSE(findPanel<sacrifice::SacrificePanel>());
    saveScreenshot("hub-locked");
    play(2);
    setLevel(9);
    tap("灵魂献祭");
    EXPECT_TRUE(findPanel<sacrifice::SacrificePanel>())
        << "the player reached the required level while the hub was open";
}

TEST_F(Hub, ShowsTilesAndBadgesOfSupportedActivities) {
    setRefreshResponse(R"(activity_ids: [95006, 95008, 95002, 95012, 7, 95001]
                     holy_wine_drink_activity { todo_count: 2 } black_market_activity { todo_count: 120 })");
    enter();
    saveScreenshot("hub-few");
    EXPECT_THAT(displayedActivityIds(), ElementsAre(95002, 95012, 95001));
    EXPECT_EQ(badgeText(0), "2");
    EXPECT_EQ(badgeText(1), "99");
    EXPECT_EQ(badgeText(2), "");

    // Closing a panel must update the badge of the right tile, although the server's list also contains activities
    // without a tile.
    tap("圣酒");
    play(0.5);
    auto wineActivity = ActivityDataManager::instance().holyWineActivity();
    wineActivity.set_todo_count(1);
    ActivityDataManager::instance().setHolyWineActivity(wineActivity);
    ASSERT_TRUE(findPanel<holywine::HolyWinePanel>());
    findPanel<holywine::HolyWinePanel>()->view()->closeWithReason(0);
    play(0.5);
    EXPECT_EQ(badgeText(0), "1");

    setRefreshResponse("activity_ids: 95001");
    enter();
    EXPECT_THAT(displayedActivityIds(), ElementsAre(95001)) << "the shorter list must not show old tiles";
}

TEST_F(Hub, RefreshesBadgesAfterMidnight) {
    std::tm midnight = engine::localTime();
    midnight.tm_hour = midnight.tm_min = midnight.tm_sec = 0;
    std::time_t now = std::mktime(&midnight) - 1;  // one second before midnight
    engine::setWallClock([&now] { return std::chrono::system_clock::from_time_t(now); });
    setRefreshResponse("activity_ids: 95003");
    enter();
    setRefreshResponse("activity_ids: 95003 card_lottery_activity { free_times: 2 }");
    const std::size_t oldRequestCount = support::server().countRequests(kRefreshPath);
    play(20);
    EXPECT_EQ(badgeText(0), "");
    now += 120;
    play(40);
    EXPECT_EQ(badgeText(0), "2");
    EXPECT_EQ(support::server().countRequests(kRefreshPath), oldRequestCount + 1);
    engine::setWallClock({});
}

TEST_F(Hub, OpensPanelOnTapButNotOnDrag) {
    setRefreshResponse("activity_ids: [95003, 95009]");
    enter();
    constexpr engine::Point kInsideTile{70, 60};
    tap(tiles()[5]->toWorldSpace(kInsideTile));  // ignored: this tile is empty
    auto& touches = engine::TouchDispatcher::instance();
    const engine::Point firstTile = tiles()[0]->toWorldSpace(kInsideTile);
    touches.beginTouch(firstTile);
    for (float distance = 0; distance < 90; distance += 10) {
        touches.moveTouch(firstTile + engine::Point{distance, 0});
        play(0.03);
    }
    touches.endTouch(firstTile + engine::Point{90, 0});
    play(1);
    EXPECT_FALSE(findPanel<CardLotteryPanel>());
    tap("幸运翻牌");
    play(0.5);
    EXPECT_TRUE(findPanel<CardLotteryPanel>());
}

TEST_F(Hub, ReusesPanelsAndLogsUnknownActivities) {
    enter();
    tap("月卡");
    play(0.5);
    const engine::Ref<MonthlyBonusPanel> firstPanel = findPanel<MonthlyBonusPanel>();
    ASSERT_TRUE(firstPanel);
    firstPanel->view()->closeWithReason(0);
    play(0.5);
    EXPECT_FALSE(findPanel<MonthlyBonusPanel>());
    tap("月卡");
    EXPECT_EQ(findPanel<MonthlyBonusPanel>(), firstPanel.get());
    firstPanel->view()->closeWithReason(0);
    play(1);

    engine::clearSystemLog();
    enter([] { routes::toActivityPanel(95099); });
    EXPECT_THAT(engine::systemLogLines(), testing::Contains(testing::HasSubstr("Unhandled activity id: 95099")));
}

TEST_F(Hub, OpensOrScrollsToRequestedActivity) {
    enter([] { routes::toActivityPanel(95009); });
    ASSERT_TRUE(findPanel<MonthlyBonusPanel>());
    findPanel<MonthlyBonusPanel>()->view()->closeWithReason(0);
    play(0.5);
    routes::pushChargeScene();
    play(1);
    tap(kExitButton);
    ASSERT_TRUE(playUntil([] { return scene<Scene>(); }));
    play(1);
    EXPECT_FALSE(findPanel<MonthlyBonusPanel>()) << "a panel that the player closed must not reopen";

    enter([] { routes::toActivity(95023); });
    EXPECT_TRUE(sees("远征")) << "the hub must scroll to the requested activity";
    saveScreenshot("hub-focus");
    enter([] { routes::toActivityPanel(95099); });
    tap(kExitButton);
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>(); }));
}

TEST_F(Hub, CancelAfterFailedRequestReturnsToTown) {
    support::server().setNextError(kRefreshPath, 5, "活动暂停");
    enter();
    ASSERT_TRUE(sees("活动暂停"));
    tap("取消");
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>(); }));
}

// After midnight, the hub reloads the activities automatically. An earlier request no longer matters then.
TEST_F(Hub, ReloadClosesBoxOfFailedRequest) {
    support::server().setNextError(kRefreshPath, 5, "活动暂停");
    enter();
    ASSERT_TRUE(sees("活动暂停"));
    support::setDeviceClock(support::kNow + 24 * 60 * 60);
    net::BackgroundSyncClient::instance()->restart();
    play(1);
    EXPECT_TRUE(waitFor("幸运翻牌"));
    EXPECT_FALSE(sees("重试"));
}

TEST_F(Hub, TutorialLeadsNewPlayerToLevelGift) {
    setLevel(1);
    enter([] { routes::toActivitiesTutorial(); });
    ASSERT_TRUE(waitFor("礼物就在这里"));
    saveScreenshot("lesson-30");
    tap(kExitButton);
    tap("幸运翻牌");
    EXPECT_TRUE(sees("礼物就在这里")) << "the tutorial must block all other controls";
    tap("等级礼包");
    ASSERT_TRUE(waitFor("打开礼包"));
    EXPECT_FALSE(sees("礼物就在这里"));
    saveScreenshot("lesson-31");
    tap("领取");
    play(2);
    saveScreenshot("lesson-gift");
    tap("确定");
    ASSERT_TRUE(waitFor("先关闭窗口吧"));
    saveScreenshot("lesson-32");
    tap(findNodes<level_gift::LevelGiftUi>(scene<Scene>()).front()->exitButton()->toWorldSpace({10, 10}));
    play(1);
    EXPECT_FALSE(findPanel<level_gift::LevelGiftPanel>());
    tap("等级礼包");
    play(1);
    ASSERT_TRUE(findPanel<level_gift::LevelGiftPanel>());
    EXPECT_FALSE(findPanel<level_gift::LevelGiftPanelWithTutorial>())
        << "the tutorial must not repeat after the panel was closed";
    EXPECT_FALSE(sees("打开礼包"));
}

TEST_F(Hub, TutorialDoesNotBlockPlayerWithoutGift) {
    setLevel(1);
    changePlayer([](sandbox::Player& player) { player.mutable_storage()->clear_storage_item(); });
    enter([] { routes::toActivitiesTutorial(); });
    ASSERT_TRUE(waitFor("礼物就在这里"));
    tap("等级礼包");
    play(5);
    tap(findNodes<level_gift::LevelGiftUi>(scene<Scene>()).front()->exitButton()->toWorldSpace({10, 10}));
    play(1);
    EXPECT_FALSE(findPanel<level_gift::LevelGiftPanel>());
}

TEST_F(Hub, LeaksNoNodesAndClearsCacheOnExit) {
    enter();
    constexpr engine::Point kCloseMonthlyCard{431, 278}, kCloseLottery{451, 278};
    const auto countNodes = [] { return findNodes<engine::Node>(scene<Scene>()).size(); };
    const std::size_t oldNodeCount = countNodes();
    for (int visit = 0; visit < 2; ++visit) {
        for (const char* const tile : {"幸运翻牌", "月卡"}) {
            tap(tile);
            play(0.6);
            tap(tile == std::string("月卡") ? kCloseMonthlyCard : kCloseLottery);
            play(0.6);
        }
        EXPECT_EQ(countNodes(), oldNodeCount);
        enter([] {
            routes::toTown();
            play(1);
            routes::toActivities();
        });
    }
    enter([] { routes::toActivities(); });
    routes::toTown();
    ASSERT_TRUE(playUntil([] { return scene<scene::town::Scene>(); }));
    EXPECT_FALSE(ActivityDataManager::instance().valid()) << "leaving the hub must clear the cache";
}

using EnglishHub = support::InEnglish<InHub>;

TEST_F(EnglishHub, ActivityNamesFitIntoTheirTiles) {
    enter();
    saveScreenshot("hub-en");
    for (const Item* const tile : tiles())
        for (const auto* const label : findNodes<engine::TextLabel>(const_cast<Item*>(tile)))
            EXPECT_LE(label->contentSize().width, tile->contentSize().width - 8) << label->text();
    enter([] { routes::toActivity(95023); });
    saveScreenshot("hub-en-end");
    EXPECT_TRUE(sees("Expedition"));
    enter([] { routes::toActivityPanel(95003); });
    saveScreenshot("lottery-en");
    enter([] { routes::toActivityPanel(95009); });
    saveScreenshot("card-en");
    EXPECT_TRUE(sees("You have no card yet"));
}

}  // namespace
