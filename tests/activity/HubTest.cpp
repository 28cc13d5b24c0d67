// Tests for the activity hub: its tiles and their badges, navigation, panels, and the tutorial on the first visit.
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

constexpr engine::Point kExit{22, 284};

class Hub : public InHub {
protected:
    static std::string badge(unsigned slot) {
        const auto labels = all<engine::TextLabel>(all<control::NumberNotification>(tiles()[slot]).front());
        return labels.front()->isVisible() && labels.front()->parent()->isVisible() ? labels.front()->text() : "";
    }
};

TEST_F(Hub, LocksActivitiesUntilRequiredLevel) {
    setLevel(4);
    enter();
    picture("hub");
    EXPECT_EQ(tiles().size(), 12u);
    EXPECT_GE(shownActivities().size(), 11u) << "the twelfth activity, the merchant, isn't always available";
    EXPECT_TRUE(sees("等级礼包"));
    const std::vector<unsigned> shown = shownActivities();
    for (unsigned slot = 0; slot < shown.size(); ++slot)
        EXPECT_TRUE(isActivityEnabled(shown[slot]) || badge(slot).empty()) << "a locked activity must not show a badge";
    tap("灵魂献祭");
    EXPECT_TRUE(sees("9")) << "the required level";
    EXPECT_FALSE(panel<sacrifice::SacrificePanel>());
    picture("hub-locked");
    play(2);
    setLevel(9);
    tap("灵魂献祭");
    EXPECT_TRUE(panel<sacrifice::SacrificePanel>()) << "the player reached the required level while the hub was open";
}

TEST_F(Hub, ShowsTilesAndBadgesOfSupportedActivities) {
    answerRefresh(R"(activity_ids: [95006, 95008, 95002, 95012, 7, 95001]
                     holy_wine_drink_activity { todo_count: 2 } black_market_activity { todo_count: 120 })");
    enter();
    picture("hub-few");
    EXPECT_THAT(shownActivities(), ElementsAre(95002, 95012, 95001));
    EXPECT_EQ(badge(0), "2");
    EXPECT_EQ(badge(1), "99");
    EXPECT_EQ(badge(2), "");

    // Closing a panel must update the badge on its tile. The tile's index differs from the activity's index in the
    // server's list, which also contains activities without a tile.
    tap("圣酒");
    play(0.5);
    auto wine = ActivityDataManager::instance().holyWineActivity();
    wine.set_todo_count(1);
    ActivityDataManager::instance().setHolyWineActivity(wine);
    ASSERT_TRUE(panel<holywine::HolyWinePanel>());
    panel<holywine::HolyWinePanel>()->view()->closeWithReason(0);
    play(0.5);
    EXPECT_EQ(badge(0), "1");

    answerRefresh("activity_ids: 95001");
    enter();
    EXPECT_THAT(shownActivities(), ElementsAre(95001)) << "the shorter list must not show old tiles";
}

TEST_F(Hub, RefreshesBadgesAfterMidnight) {
    std::tm midnight = engine::localTime();
    midnight.tm_hour = midnight.tm_min = midnight.tm_sec = 0;
    std::time_t now = std::mktime(&midnight) - 1;
    engine::setWallClock([&now] { return std::chrono::system_clock::from_time_t(now); });
    answerRefresh("activity_ids: 95003");
    enter();
    answerRefresh("activity_ids: 95003 card_lottery_activity { free_times: 2 }");
    const std::size_t asked = support::server().countRequests(kRefresh);
    play(20);
    EXPECT_EQ(badge(0), "");
    now += 120;
    play(40);
    EXPECT_EQ(badge(0), "2");
    EXPECT_EQ(support::server().countRequests(kRefresh), asked + 1);
    engine::setWallClock({});
}

TEST_F(Hub, OpensPanelOnTapButNotOnDrag) {
    answerRefresh("activity_ids: [95003, 95009]");
    enter();
    tap(tiles()[5]->toWorldSpace({70, 60}));
    auto& touches = engine::TouchDispatcher::instance();
    const engine::Point tile = tiles()[0]->toWorldSpace({70, 60});
    touches.began(tile);
    for (float way = 0; way < 90; way += 10) touches.moved(tile + engine::Point{way, 0}), play(0.03);
    touches.ended(tile + engine::Point{90, 0});
    play(1);
    EXPECT_FALSE(panel<CardLotteryPanel>());
    tap("幸运翻牌");
    play(0.5);
    EXPECT_TRUE(panel<CardLotteryPanel>());
}

TEST_F(Hub, ReusesPanelsAndLogsUnknownActivities) {
    enter();
    tap("月卡");
    play(0.5);
    const engine::Ref<MonthlyBonusPanel> first = panel<MonthlyBonusPanel>();
    ASSERT_TRUE(first);
    first->view()->closeWithReason(0);
    play(0.5);
    EXPECT_FALSE(panel<MonthlyBonusPanel>());
    tap("月卡");
    EXPECT_EQ(panel<MonthlyBonusPanel>(), first.get());
    first->view()->closeWithReason(0);
    play(1);

    engine::clearSystemLog();
    enter([] { routes::toActivityPanel(95099); });
    EXPECT_THAT(engine::systemLogLines(), testing::Contains(testing::HasSubstr("Unhandled activity id: 95099")));
}

TEST_F(Hub, OpensOrScrollsToRequestedActivity) {
    enter([] { routes::toActivityPanel(95009); });
    ASSERT_TRUE(panel<MonthlyBonusPanel>());
    panel<MonthlyBonusPanel>()->view()->closeWithReason(0);
    play(0.5);
    routes::pushCharge();
    play(1);
    tap(kExit);
    ASSERT_TRUE(playUntil([] { return scene<Scene>(); }));
    play(1);
    EXPECT_FALSE(panel<MonthlyBonusPanel>()) << "a panel that the player closed must not reopen";

    enter([] { routes::toActivity(95023); });
    EXPECT_TRUE(sees("远征")) << "the hub must scroll to the requested activity";
    picture("hub-focus");
    enter([] { routes::toActivityPanel(95099); });
    tap(kExit);
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>(); }));
}

TEST_F(Hub, CancelAfterFailedRequestReturnsToTown) {
    support::server().setNextError(kRefresh, 5, "活动暂停");
    enter();
    ASSERT_TRUE(sees("活动暂停"));
    tap("取消");
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>(); }));
}

TEST_F(Hub, TutorialLeadsNewPlayerToLevelGift) {
    setLevel(1);
    enter([] { routes::toActivitiesGuided(); });
    ASSERT_TRUE(waitFor("礼物就在这里"));
    picture("lesson-30");
    tap(kExit);
    tap("幸运翻牌");
    EXPECT_TRUE(sees("礼物就在这里")) << "the tutorial must block all other controls";
    tap("等级礼包");
    ASSERT_TRUE(waitFor("打开礼包"));
    EXPECT_FALSE(sees("礼物就在这里"));
    picture("lesson-31");
    tap("领取");
    play(2);
    picture("lesson-gift");
    tap("确定");
    ASSERT_TRUE(waitFor("先关闭窗口吧"));
    picture("lesson-32");
    tap(all<level_gift::LevelGiftUi>(scene<Scene>()).front()->exitButton()->toWorldSpace({10, 10}));
    play(1);
    EXPECT_FALSE(panel<level_gift::LevelGiftPanel>());
    tap("等级礼包");
    play(1);
    ASSERT_TRUE(panel<level_gift::LevelGiftPanel>());
    EXPECT_FALSE(panel<level_gift::LevelGiftPanelWithTutorial>())
        << "the tutorial must not repeat after the panel was closed";
    EXPECT_FALSE(sees("打开礼包"));
}

TEST_F(Hub, TutorialDoesNotBlockPlayerWithoutGift) {
    setLevel(1);
    change([](sandbox::Player& player) { player.mutable_storage()->clear_storage_item(); });
    enter([] { routes::toActivitiesGuided(); });
    ASSERT_TRUE(waitFor("礼物就在这里"));
    tap("等级礼包");
    play(5);
    tap(all<level_gift::LevelGiftUi>(scene<Scene>()).front()->exitButton()->toWorldSpace({10, 10}));
    play(1);
    EXPECT_FALSE(panel<level_gift::LevelGiftPanel>());
}

TEST_F(Hub, LeaksNoNodesAndClearsCacheOnExit) {
    enter();
    const auto nodes = [] { return all<engine::Node>(scene<Scene>()).size(); };
    const std::size_t first = nodes();
    for (int visit = 0; visit < 2; ++visit) {
        for (const char* const tile : {"幸运翻牌", "月卡"}) {
            tap(tile);
            play(0.6);
            tap(tile == std::string("月卡") ? engine::Point{431, 278} : engine::Point{451, 278});
            play(0.6);
        }
        EXPECT_EQ(nodes(), first);
        enter([] { routes::toTown(), play(1), routes::toActivities(); });
    }
    enter([] { routes::toActivities(); });
    routes::toTown();
    ASSERT_TRUE(playUntil([] { return scene<scene::town::Scene>(); }));
    EXPECT_FALSE(ActivityDataManager::instance().valid()) << "leaving the hub must clear the cache";
}

using EnglishHub = support::InEnglish<InHub>;

TEST_F(EnglishHub, ActivityNamesFitIntoTheirTiles) {
    enter();
    picture("hub-en");
    for (const Item* const tile : tiles())
        for (const auto* const label : all<engine::TextLabel>(const_cast<Item*>(tile)))
            EXPECT_LE(label->contentSize().width, tile->contentSize().width - 8) << label->text();
    enter([] { routes::toActivity(95023); });
    picture("hub-en-end");
    EXPECT_TRUE(sees("Expedition"));
    enter([] { routes::toActivityPanel(95003); });
    picture("lottery-en");
    enter([] { routes::toActivityPanel(95009); });
    picture("card-en");
    EXPECT_TRUE(sees("You have no card yet"));
}

}  // namespace
