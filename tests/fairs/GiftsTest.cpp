// Tests for the free gifts in the activity hub (the menu of limited-time events): holy wine at fixed hours, rewards for
// sacrifices, and gift packages for reaching a level.
#include "Contract/Game/Activity/SoulSacrificeInput.pb.h"
#include "Contract/Game/Activity/SoulSacrificeOutput.pb.h"
#include "Contract/Game/UserData/PackageOpenInput.pb.h"
#include "fairs/ActivityPanels.h"
#include "sandbox/Tables.h"
#include "scene/activity/holywine/HolyWinePanel.h"
#include "scene/activity/level_gift/LevelGiftPanel.h"
#include "scene/activity/sacrifice/SacrificePanel.h"
#include "scene/reward_list/RewardListScene.h"

using namespace qorv;
using namespace scene::activity;
using pb::contract::game::user_data::PackageOpenInput;

namespace {

constexpr const char *kDrinkPath = "Activity/HolyWineDrink", *kSacrificePath = "Activity/SoulSacrifice",
                     *kOpenPath = "UserData/PackageOpen";

constexpr engine::Point kOutsidePopup{20, 160};

// --- Holy wine

class Wine : public ActivityPanels {
protected:
    ~Wine() override { engine::setWallClock({}); }
    static void setHour(int hour, int minute = 0) {
        std::tm day = engine::localTime();
        day.tm_hour = hour, day.tm_min = minute, day.tm_sec = 0;
        engine::setWallClock([time = std::mktime(&day)] { return std::chrono::system_clock::from_time_t(time); });
    }
};

TEST_F(Wine, IsAvailableOncePerTimeSpan) {
    setActivities(R"(holy_wine_drink_activity {
        activity_time_spans { start_hour: 12 end_hour: 14 status: NOT_AVALIABLE }
        activity_time_spans { start_hour: 18 end_hour: 20 status: ALREADY_DRUNK }
        activity_time_spans { start_hour: 21 end_hour: 24 status: CAN_DRINK } })");
    const struct {
        int hour, minute;
        std::array<bool, 3> isAvailable;
    } cases[] = {{11, 59, {false, false, false}}, {12, 0, {true, false, false}},   {13, 59, {true, false, false}},
                 {14, 0, {false, false, false}},  {18, 30, {false, false, false}}, {23, 59, {false, false, true}}};
    for (const auto& testCase : cases) {
        setHour(testCase.hour, testCase.minute);
        const auto panel = openPanel<holywine::HolyWinePanel>();
        const auto buttons = findNodes<ActionButton>(panel.get());
        for (unsigned index = 0; index < 3; ++index)
            EXPECT_EQ(buttons.at(index)->isAvailable(), testCase.isAvailable[index]) << testCase.hour << " " << index;
        panel->removeFromParent();
        play(0.1);
    }
    EXPECT_EQ(support::server().countRequests(kDrinkPath), 0u);
}

TEST_F(Wine, GivesEnergyOnlyDuringTimeSpan) {
    setActivities("holy_wine_drink_activity { activity_time_spans { start_hour: 12 end_hour: 14 status: CAN_DRINK } }");
    setHour(12);
    const auto panel = openPanel<holywine::HolyWinePanel>();
    saveScreenshot("wine");
    EXPECT_TRUE(sees("12:00 – 14:00"));
    setHour(14);  // the time slot ends while the panel is open
    tap("畅饮");
    EXPECT_TRUE(sees("现在还不能饮用圣酒"));
    EXPECT_EQ(support::server().countRequests(kDrinkPath), 0u);
    play(3);
    setHour(13);
    const unsigned oldEnergy = user_data::PlayerData::instance().energy().value_;
    tap("畅饮");
    ASSERT_TRUE(waitFor("饮下圣酒，恢复了 30 点体力"));
    saveScreenshot("drunk");
    EXPECT_EQ(user_data::PlayerData::instance().energy().value_, oldEnergy + 30);
    EXPECT_EQ(Activities::instance().holyWineActivity().todo_count(), 0u);
    play(3);
    saveScreenshot("wine-after");
}

// --- Sacrifices

class Sacrifice : public ActivityPanels {
protected:
    using Panel = sacrifice::SacrificePanel;
    Sacrifice() {
        setActivities(
            "soul_sacrifice_activity { already_sacrifice_times: 0 target_sacrifice_times: 3 "
            "status: CAN_SACRIFICE todo_count: 3 }");
    }
};

TEST_F(Sacrifice, ShowsRewardsAfterMessageCloses) {
    const auto panel = openPanel<Panel>();
    saveScreenshot("sacrifice");
    EXPECT_TRUE(sees("0/3"));
    tap("献祭");
    ASSERT_TRUE(waitFor("众神接受了你的献祭"));
    EXPECT_TRUE(sees("1/3"));
    EXPECT_FALSE(sees("金币"));
    EXPECT_TRUE(waitFor("金币")) << "a single reward must be shown as a card";
    ASSERT_TRUE(waitFor("点击任意处继续"));
    saveScreenshot("one");
    tap(kOutsidePopup);
    play(1);

    tap("献祭");
    ASSERT_TRUE(waitFor("众神接受了你的献祭"));
    tap(kOutsidePopup);  // closes the message early
    ASSERT_TRUE(playUntil([] { return scene<qorv::scene::reward_list::Scene>() != nullptr; }));
    play(0.6);
    saveScreenshot("several");
    tap("确定");
    ASSERT_TRUE(waitFor("2/3"));
    play(0.5);

    tap("献祭");
    ASSERT_TRUE(playUntil([] { return scene<qorv::scene::reward_list::Scene>() != nullptr; }));
    play(0.6);
    tap("确定");
    ASSERT_TRUE(waitFor("3/3"));
    play(0.5);
    saveScreenshot("done");
    EXPECT_FALSE(findNodes<ActionButton>(panel.get()).at(0)->isAvailable());
    EXPECT_EQ(Activities::instance().soulSacrificeActivity().todo_count(), 0u);
}

TEST_F(Sacrifice, RefreshesStateWhenShownAgain) {
    const auto panel = openPanel<Panel>();
    panel->removeFromParent();
    setActivities(
        "soul_sacrifice_activity { already_sacrifice_times: 3 target_sacrifice_times: 3 "
        "status: ALREADY_SACRIFICED }");
    openPopup(panel);
    EXPECT_TRUE(sees("3/3"));
    EXPECT_TRUE(sees("已完成"));
    tap("已完成");
    EXPECT_EQ(support::server().countRequests(kSacrificePath), 0u);
}

// --- Lost responses

class LostGiftResponses : public ActivityPanels {
protected:
    /// Opens a panel and claims its gift. The response is lost, so the gift must arrive with the retry.
    template <class Panel>
    void claimAfterLostResponse(const char* path, const char* button, const char* successText) {
        const auto panel = openPanel<Panel>();
        support::server().loseNextResponse(path);
        tap(button);
        ASSERT_TRUE(waitFor("重试")) << path;
        play(0.5);
        tap("重试");
        EXPECT_TRUE(waitFor(successText)) << path;
        support::server().updateTestPlayer([&](const sandbox::PlayerState& state) {
            const auto& clientPlayer = user_data::PlayerData::instance();
            EXPECT_EQ(clientPlayer.status().energy(), state.player().status().energy()) << path;
            for (const auto& item : state.player().storage().storage_item().items())
                EXPECT_EQ(itemCount(item.item_class_id()), item.quantity()) << path << " " << item.item_class_id();
            for (const auto& soul : state.player().storage().storage_hero_soul().hero_souls())
                EXPECT_EQ(clientPlayer.quantityWithTypeForClassId(pb::entity::common::SOUL, soul.hero_class_id()),
                          soul.quantity())
                    << path;
        });
        play(3);
        engine::Director::instance().popToRoot();
        play(0.3);
        panel->removeFromParent();
        play(0.1);
    }
};

TEST_F(LostGiftResponses, RetryKeepsClientInSyncWithServer) {
    setActivities(
        "soul_sacrifice_activity { status: CAN_SACRIFICE } holy_wine_drink_activity { "
        "activity_time_spans { start_hour: 0 end_hour: 24 status: CAN_DRINK } }");
    claimAfterLostResponse<holywine::HolyWinePanel>(kDrinkPath, "畅饮", "饮下圣酒");
    claimAfterLostResponse<level_gift::LevelGiftPanel>(kOpenPath, "领取", "获得");
    support::server().updateTestPlayer([](sandbox::PlayerState& state) {
        state.mutable_gifts()->set_day(sandbox::calendarDay(support::kNow));
        state.mutable_gifts()->set_sacrifices(1);  // the next sacrifice also awards souls
    });
    claimAfterLostResponse<sacrifice::SacrificePanel>(kSacrificePath, "献祭", "众神接受了你的献祭");
}

// --- Gift packages for reaching a level

class LevelGifts : public ActivityPanels {
protected:
    static constexpr unsigned kLevel1Gift = 17081, kLevel10Gift = 17083, kLevel25Gift = 17086;
    static void setLevel(unsigned level) {
        changePlayer([&](sandbox::Player& player) { player.mutable_status()->set_level(level); });
    }
};

TEST_F(LevelGifts, CanBeClaimedAtRequiredLevel) {
    setLevel(10);
    setItems({{kLevel1Gift, 0}, {kLevel10Gift, 1}});
    const auto panel = openPanel<level_gift::LevelGiftPanel>();
    saveScreenshot("gifts");
    EXPECT_TRUE(sees("已领取"));
    tap("领取");
    ASSERT_TRUE(playUntil([] { return scene<qorv::scene::reward_list::Scene>() != nullptr; }));
    play(0.6);
    EXPECT_EQ(support::server().lastRequest<PackageOpenInput>(kOpenPath).data().misc_class_id(), kLevel10Gift);
    EXPECT_EQ(itemCount(kLevel10Gift), 0u);
    tap("确定");
    play(1);
    saveScreenshot("gifts-after");
    EXPECT_FALSE(panel->view()->list().scrollToFirstTakeButton());

    // A reopened panel must keep its scroll position and show the package that the player received while it was closed.
    auto& list = panel->view()->list();
    list.tableView()->setOffset({-400, 0});
    play(0.1);
    const float oldScrollPosition = list.tableView()->offset().x;
    panel->removeFromParent();
    play(0.1);
    setLevel(30);
    setItems({{kLevel25Gift, 1}});
    openPopup(panel);
    saveScreenshot("gifts-again");
    EXPECT_EQ(list.tableView()->offset().x, oldScrollPosition);
    EXPECT_TRUE(list.scrollToFirstTakeButton());
}

TEST_F(LevelGifts, DisplayedRewardsMatchPackageContents) {
    const sandbox::Tables tables("zh");
    const auto& items = tables.get<pb::entity::game::user_data::Item::All>().items();
    const auto& packages = tables.get<pb::entity::game::config::PlayerLevelPackages>().player_level_packages();
    EXPECT_FALSE(packages.empty());
    for (const auto& package : packages) {
        const auto* const item = sandbox::find(items, &pb::entity::game::user_data::Item::Information::item_class_id,
                                               package.package_class_id());
        ASSERT_TRUE(item) << package.package_class_id();
        ASSERT_EQ(item->rewards_size(), package.rewards_size()) << item->name();
        for (int index = 0; index < item->rewards_size(); ++index)
            EXPECT_EQ(item->rewards(index).ShortDebugString(), package.rewards(index).ShortDebugString());
    }
}

TEST_F(LevelGifts, TutorialHighlightsFirstClaimablePackage) {
    setLevel(40);  // the list opens at the package for this level, far away from the first package
    setItems({{kLevel1Gift, 1}});
    const auto panel = openPanel<level_gift::LevelGiftPanelWithTutorial>();
    ASSERT_TRUE(waitFor("你已经达到这个等级。点击“领取”，打开礼包！"));
    play(0.6);
    saveScreenshot("lesson-31");
    tap(engine::Point{460, 270});
    EXPECT_TRUE(sees("你已经达到这个等级。点击“领取”，打开礼包！"))
        << "a tap outside the package must not close the tutorial message";
    tap("领取");
    play(1);
    saveScreenshot("lesson-loot");
    tap("确定");
    ASSERT_TRUE(waitFor("升级后，记得再来领取礼物。先关闭窗口吧。"));
    play(0.6);
    saveScreenshot("lesson-32");
    tap(panel->view()->exitButton()->toWorldSpace({15, 15}));
    play(1);
    EXPECT_EQ(closeReason, 0);
    EXPECT_FALSE(sees("升级后，记得再来领取礼物。先关闭窗口吧。"));
}

}  // namespace
