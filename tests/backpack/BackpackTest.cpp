// Tests for the backpack: the actions available for each kind of item, and list updates.
#include "Contract/Game/UserData/ItemSellInput.pb.h"
#include "Contract/Game/UserData/ItemUseInput.pb.h"
#include "Contract/Game/UserData/ItemUseOutput.pb.h"
#include "Contract/Game/UserData/PackageOpenInput.pb.h"
#include "Routes.h"
#include "heroes/Heroes.h"
#include "scene/backpack/BackpackScene.h"
#include "scene/equipment/ManageScene.h"
#include "scene/hero/ManageScene.h"
#include "scene/hero/TapHeroScene.h"
#include "scene/reward_list/RewardListScene.h"
#include "scene/town/TownScene.h"

using namespace qorv;
using pb::contract::game::user_data::ItemSellInput;
using pb::contract::game::user_data::ItemUseInput;
using pb::contract::game::user_data::PackageOpenInput;
using support::server;

namespace {

constexpr const char* kOpenPath = "UserData/PackageOpen";
constexpr const char* kUsePath = "UserData/ItemUse";
constexpr const char* kSellPath = "UserData/ItemSell";
constexpr engine::Point kBackButton{22, 284}, kOutsidePopup{30, 200};
constexpr unsigned kGoldenKey = 17010, kWoodenKey = 17013, kGoldenChest = 17014, kBronzeChest = 17016,
                   kWoodenChest = 17017, kRecruitToken = 17043, kWhetstone = 17044, kStarterPack = 17045,
                   kPurse = 17048, kEmptyPack = 17049, kExperienceBook = 17051;

class Backpack : public Heroes {
protected:
    using Scene = scene::backpack::ManageScene;
    using Items = std::vector<std::pair<unsigned, unsigned>>;

    /// Replaces all of the player's items with `items`: pairs of class ID and quantity.
    static void setBackpackItems(const Items& items) {
        changePlayer([&](sandbox::Player& player) {
            player.mutable_storage()->clear_storage_item();
            for (const auto& [classId, quantity] : items) sandbox::giveItems(player, classId, quantity);
        });
    }
    void enter(void (*openScene)() = routes::toBackpack) {
        screen = nullptr;
        engine::Director::instance().replace(createNode<Screen>());
        play(0.1);
        openScene();
        ASSERT_TRUE(playUntil([] { return scene<Scene>() != nullptr; }));
        play(1);
    }
    /// Scrolls down until `name` is visible.
    static void scrollToText(const char* name) {
        for (int dragCount = 0; dragCount < 5 && !sees(name); ++dragCount) drag({200, 60}, {200, 160});
    }
    static unsigned itemCount(unsigned itemClassId) {
        return user_data::PlayerData::instance().itemQuantityForClassId(itemClassId);
    }
    static scene::backpack::ListView& list() { return *findNodes<scene::backpack::ListView>(scene<Scene>()).at(0); }
};

TEST_F(Backpack, ShowsAvailableActionsForEachItem) {
    setBackpackItems({{kPurse, 1},
                      {kStarterPack, 3},
                      {kCoin, 1234567890},
                      {kRecruitToken, 2},
                      {kSweepToken, 5},
                      {kArenaScore, 4},
                      {kJasper, 1}});
    enter();
    saveScreenshot("backpack");
    EXPECT_EQ(visibleTextsFromTop({"战利品钱袋", "新手礼包", "金币", "英雄召集令", "扫荡令"}),
              (std::vector<std::string>{"金币", "扫荡令", "英雄召集令", "新手礼包"}));
    EXPECT_EQ(list().rowCount(), 5u) << "hidden items must not be listed";
    EXPECT_TRUE(sees("1,234,567,890"));
    engine::Node* const coinsRow = list().tableView()->cellAt(0);
    constexpr engine::Point kSlotCorner{10, 5};
    EXPECT_GT(engine::findVisibleLabel(coinsRow, "1234567890")->toWorldSpace({}).x,
              coinsRow->toWorldSpace(kSlotCorner).x);
    const struct {
        unsigned row;
        bool canOpen, canUse, canSell;
    } cases[] = {{0, false, false, false}, {1, false, false, true}, {2, false, true, false}, {3, true, false, false}};
    for (const auto& [row, canOpen, canUse, canSell] : cases) {
        auto* const cell = list().tableView()->cellAt(row);
        EXPECT_EQ(engine::findVisibleLabel(cell, "打开") != nullptr, canOpen) << row;
        EXPECT_EQ(engine::findVisibleLabel(cell, "使用") != nullptr, canUse) << row;
        EXPECT_EQ(findNodes<engine::Button>(cell).at(0)->isEnabled(), canSell) << row;
    }
    drag({200, 60}, {200, 260});
    saveScreenshot("backpack-end");
    EXPECT_TRUE(sees("沉甸甸的，里面的金币叮当作响，谁..."))
        << "the list cuts descriptions off after sixteen characters";
    tap("战利品钱袋");
    play(0.5);
    saveScreenshot("backpack-detail");
    EXPECT_TRUE(sees("沉甸甸的，里面的金币叮当作响，谁也不知道它从前属于谁。"));
}

TEST_F(Backpack, OpensPacksAndChests) {
    setBackpackItems({{kGoldenKey, 2},
                      {kWoodenKey, 1},
                      {kGoldenChest, 1},
                      {kBronzeChest, 1},
                      {kWoodenChest, 1},
                      {kStarterPack, 2},
                      {kEmptyPack, 1}});
    enter();
    const auto openItem = [](const char* name) {
        scrollToText(name);
        tap(name);
        play(0.5);
        tap("打开");
    };
    openItem("新手礼包");
    ASSERT_TRUE(waitFor("x100"));
    play(1);
    saveScreenshot("pack-one");
    EXPECT_EQ(server().lastRequest<PackageOpenInput>(kOpenPath).data().misc_class_id(), kStarterPack);
    EXPECT_EQ(itemCount(kDiamond), 100u);
    EXPECT_EQ(itemCount(kStarterPack), 1u);
    tap(kOutsidePopup);
    play(1);

    openItem("木宝箱");
    ASSERT_TRUE(waitFor("x500"));
    EXPECT_EQ(itemCount(kWoodenKey), 0u) << "opening a chest uses up a key";
    play(1);
    tap(kOutsidePopup);
    play(1);
    openItem("铜宝箱");
    ASSERT_TRUE(waitFor("铜钥匙不足"));
    tap("取消");
    play(0.5);
    EXPECT_EQ(itemCount(kBronzeChest), 1u);

    server().loseNextResponse(kOpenPath);
    openItem("金宝箱");
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    ASSERT_TRUE(playUntil([] { return scene<scene::reward_list::Scene>() != nullptr; }));
    play(1);
    saveScreenshot("pack-three");
    EXPECT_EQ(itemCount(kGoldenKey), 1u) << "the retry must not use a second key";
    EXPECT_EQ(itemCount(kEnergyRecovery), 1u);
    tap("确定");
    play(1);
    EXPECT_TRUE(scene<Scene>());
    EXPECT_FALSE(sees("金宝箱"));

    openItem("破旧的布袋");
    play(1);
    EXPECT_EQ(itemCount(kEmptyPack), 0u);
    EXPECT_TRUE(scene<Scene>()) << "an empty pack must not open the reward list";
}

TEST_F(Backpack, UseButtonOpensMatchingScene) {
    const struct {
        unsigned itemClassId;
        std::function<bool()> isSceneOpen;
    } cases[] = {{kTrainPotion, [] { return scene<scene::hero::ManageScene>() != nullptr; }},
                 {kWhetstone, [] { return scene<scene::equipment::ManageScene>() != nullptr; }}};
    for (const auto& [itemClassId, isSceneOpen] : cases) {
        setBackpackItems({{itemClassId, 3}});
        enter();
        tap("使用");
        EXPECT_TRUE(playUntil(isSceneOpen)) << itemClassId;
        play(1);
    }
    EXPECT_EQ(server().countRequests(kUsePath), 0u);
}

TEST_F(Backpack, ShowsNewQuantityAfterUsingExperienceBook) {
    setBackpackItems({{17003, 1},
                      {17004, 1},
                      {17006, 1},
                      {17010, 1},
                      {17011, 1},
                      {17012, 1},
                      {17042, 1},
                      {kExperienceBook, 3},
                      {17074, 1}});
    enter();
    scrollToText("使用");
    const float oldScrollPosition = list().tableView()->offset().y;
    tap("使用");
    ASSERT_TRUE(playUntil([] { return scene<scene::hero::TapHeroScene>() != nullptr; }));
    play(1);
    constexpr engine::Point kFirstHero{130, 200};
    tap(kFirstHero);  // gives one experience book to this hero
    tap(kBackButton);
    ASSERT_TRUE(playUntil([] { return scene<Scene>() != nullptr; }));
    play(0.5);
    EXPECT_EQ(itemCount(kExperienceBook), 2u);
    EXPECT_TRUE(engine::findVisibleLabel(list().tableView()->cellAt(7), "2"));
    EXPECT_FLOAT_EQ(list().tableView()->offset().y, oldScrollPosition);
}

TEST_F(Backpack, ConsumablesTakeEffectImmediately) {
    setBackpackItems({{kEnergyRecovery, 2}, {kMoraleRecovery, 1}, {kExtraChallenge, 1}, {kPurse, 1}});
    changePlayer([](sandbox::Player& player) {
        player.mutable_status()->set_energy(10);
        player.mutable_status()->set_morale(1);
    });
    enter();
    const auto useItem = [](const char* name) {
        tap(name);
        play(0.5);
        tap("使用");
        play(0.3);
    };
    useItem("圣酒");
    EXPECT_TRUE(sees("体力恢复了"));
    EXPECT_EQ(server().lastRequest<ItemUseInput>(kUsePath).data().count(), 1u);
    play(3);
    useItem("战鼓");
    EXPECT_TRUE(sees("士气恢复了"));
    saveScreenshot("used");
    EXPECT_EQ(itemCount(kMoraleRecovery), 0u);
    play(3);
    useItem("挑战令");
    EXPECT_TRUE(sees("挑战次数增加了"));
    play(3);
    EXPECT_EQ(user_data::PlayerData::instance().status().arena_left_challenge_times(), 6u);
    useItem("战利品钱袋");
    EXPECT_TRUE(waitFor("x1500"));
    EXPECT_EQ(itemCount(kCoin), 1500u);
}

TEST_F(Backpack, UsingSummonItemDrawsHero) {
    setBackpackItems({{kRecruitToken, 2}});
    enter();
    tap("使用");
    play(1);
    saveScreenshot("drawing");
    ASSERT_TRUE(playUntil([] { return itemCount(kRecruitToken) == 1; }));
    ASSERT_TRUE(waitFor("收下"));
    play(1);
    saveScreenshot("drawn");
    tap("收下");
    play(1);
    EXPECT_TRUE(engine::findVisibleLabel(list().tableView()->cellAt(0), "1"));

    server().loseNextResponse("UserData/DrawCardUseNew");
    tap("使用");
    ASSERT_TRUE(waitFor("重试"));
    play(0.5);
    tap("重试");
    EXPECT_TRUE(waitFor("收下")) << "the retry must show the hero that the first request drew";
    EXPECT_EQ(itemCount(kRecruitToken), 0u);
}

TEST_F(Backpack, SellsPartOfStackAndKeepsScrollPosition) {
    Items items{{kGoldenKey, 12}};
    // Add more items, so that the list can be scrolled.
    for (const unsigned itemClassId : {17003u, 17004u, 17006u, 17042u, 17011u, 17012u, 17013u, 17074u})
        items.push_back({itemClassId, 2});
    setBackpackItems(items);
    enter();
    drag({200, 60}, {200, 200});
    const float oldScrollPosition = list().tableView()->offset().y;
    const engine::Point sellButton{332, centerOfText("金钥匙").y - 12};
    tap(sellButton);
    play(0.5);
    constexpr engine::Point kPlusButton{311, 180};
    for (int i = 0; i < 4; ++i) tap(kPlusButton);  // increases the quantity from 1 to 5
    saveScreenshot("selling");
    tap("确定");
    ASSERT_TRUE(waitFor("获得 50 金币。"));
    const auto saleData = server().lastRequest<ItemSellInput>(kSellPath).data();
    EXPECT_EQ(saleData.item_class_id(), kGoldenKey);
    EXPECT_EQ(saleData.item_count(), 5u);
    EXPECT_EQ(itemCount(kGoldenKey), 7u);
    play(2);
    EXPECT_FLOAT_EQ(list().tableView()->offset().y, oldScrollPosition);
    tap(kBackButton);
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
}

TEST_F(Backpack, ShowsMessageWhenEmpty) {
    setBackpackItems({{kArenaScore, 1}});
    enter();
    EXPECT_TRUE(sees("背包是空的。"));
}

TEST_F(Backpack, TutorialLeadsNewPlayerToFirstPack) {
    setBackpackItems({{17001, 10},
                      {17002, 10},
                      {17003, 1},
                      {17006, 1},
                      {17013, 1},
                      {17014, 1},
                      {17042, 1},
                      {kStarterPack, 1},
                      {17048, 1}});
    enter(routes::toBackpackTutorial);
    play(1.5);
    saveScreenshot("step-22");
    ASSERT_TRUE(sees("就是这里，点一下吧！"));
    const engine::Point openButton{392, centerOfText("新手礼包").y - 12};
    tap(kBackButton);
    constexpr engine::Point kOtherRow{120, 60};
    tap(kOtherRow);
    EXPECT_TRUE(sees("就是这里，点一下吧！")) << "the tutorial must block everything except the pack's button";
    server().setNextError(kOpenPath, 5, "稍后再试");
    tap(openButton);
    ASSERT_TRUE(waitFor("稍后再试"));
    tap("重试");
    ASSERT_TRUE(waitFor("x100"));
    play(1);
    tap(kOutsidePopup);
    play(1);
    EXPECT_FALSE(sees("就是这里，点一下吧！"));
    tap(kBackButton);
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));

    enter(routes::toBackpackTutorial);
    tap(kBackButton);
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }))
        << "the tutorial must not block a player who can't open any pack";
}

}  // namespace
