// Tests for the backpack: what the player can do with each kind of item, and whether the list stays up to date.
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

constexpr const char* kOpen = "UserData/PackageOpen";
constexpr const char* kUse = "UserData/ItemUse";
constexpr const char* kSell = "UserData/ItemSell";
constexpr engine::Point kBack{22, 284};

class Backpack : public Heroes {
protected:
    using Scene = scene::backpack::ManageScene;
    using Items = std::vector<std::pair<unsigned, unsigned>>;

    /// Replaces all of the player's items with `items`: pairs of class ID and quantity.
    static void setBackpackItems(const Items& items) {
        change([&](sandbox::Player& player) {
            player.mutable_storage()->clear_storage_item();
            for (const auto& [classId, quantity] : items) sandbox::giveItems(player, classId, quantity);
        });
    }
    void enter(void (*way)() = routes::toBackpack) {
        screen = nullptr;
        engine::Director::instance().replace(createNode<Screen>());
        play(0.1);
        way();
        ASSERT_TRUE(playUntil([] { return scene<Scene>() != nullptr; }));
        play(1);
    }
    /// Scrolls down until `name` is visible.
    static void scrollToText(const char* name) {
        for (int drags = 0; drags < 5 && !sees(name); ++drags) drag({200, 60}, {200, 160});
    }
    static unsigned count(unsigned item) { return user_data::PlayerData::instance().itemQuantityForClassId(item); }
    static scene::backpack::ListView& list() { return *all<scene::backpack::ListView>(scene<Scene>()).at(0); }
};

TEST_F(Backpack, ShowsAvailableActionsForEachItem) {
    setBackpackItems({{17048, 1}, {17045, 3}, {17001, 1234567890}, {17043, 2}, {17042, 5}, {17071, 4}, {17128, 1}});
    enter();
    picture("backpack");
    EXPECT_EQ(order({"战利品钱袋", "新手礼包", "金币", "英雄召集令", "扫荡令"}),
              (std::vector<std::string>{"金币", "扫荡令", "英雄召集令", "新手礼包"}));
    EXPECT_EQ(list().rowCount(), 5u) << "hidden items must not be listed";
    EXPECT_TRUE(sees("1,234,567,890"));
    engine::Node* const coins = list().tableView()->cellAt(0);
    constexpr engine::Point kSlot{10, 5};
    EXPECT_GT(engine::findShownText(coins, "1234567890")->toWorldSpace({}).x, coins->toWorldSpace(kSlot).x);
    const struct {
        unsigned row;
        bool opens, isUsed, isSold;
    } cases[] = {{0, false, false, false}, {1, false, false, true}, {2, false, true, false}, {3, true, false, false}};
    for (const auto& [row, opens, isUsed, isSold] : cases) {
        auto* const cell = list().tableView()->cellAt(row);
        EXPECT_EQ(engine::findShownText(cell, "打开") != nullptr, opens) << row;
        EXPECT_EQ(engine::findShownText(cell, "使用") != nullptr, isUsed) << row;
        EXPECT_EQ(all<engine::Button>(cell).at(0)->isEnabled(), isSold) << row;
    }
    drag({200, 60}, {200, 260});
    picture("backpack-end");
    EXPECT_TRUE(sees("沉甸甸的，里面的金币叮当作响，谁..."))
        << "the list cuts descriptions off after sixteen characters";
    tap("战利品钱袋");
    play(0.5);
    picture("backpack-detail");
    EXPECT_TRUE(sees("沉甸甸的，里面的金币叮当作响，谁也不知道它从前属于谁。"));
}

TEST_F(Backpack, OpensPacksAndChests) {
    setBackpackItems({{17010, 2}, {17013, 1}, {17014, 1}, {17016, 1}, {17017, 1}, {17045, 2}, {17049, 1}});
    enter();
    const auto open = [](const char* name) {
        scrollToText(name);
        tap(name);
        play(0.5);
        tap("打开");
    };
    open("新手礼包");
    ASSERT_TRUE(waitFor("x100"));
    play(1);
    picture("pack-one");
    EXPECT_EQ(server().lastRequest<PackageOpenInput>(kOpen).data().misc_class_id(), 17045u);
    EXPECT_EQ(count(kDiamond), 100u);
    EXPECT_EQ(count(17045), 1u);
    tap(engine::Point{30, 200});
    play(1);

    open("木宝箱");
    ASSERT_TRUE(waitFor("x500"));
    EXPECT_EQ(count(17013), 0u) << "opening a chest uses up a key";
    play(1);
    tap(engine::Point{30, 200});
    play(1);
    open("铜宝箱");
    ASSERT_TRUE(waitFor("铜钥匙不足"));
    tap("取消");
    play(0.5);
    EXPECT_EQ(count(17016), 1u);

    server().loseNextResponse(kOpen);
    open("金宝箱");
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    ASSERT_TRUE(playUntil([] { return scene<scene::reward_list::Scene>() != nullptr; }));
    play(1);
    picture("pack-three");
    EXPECT_EQ(count(17010), 1u) << "the retry must not use a second key";
    EXPECT_EQ(count(17007), 1u);
    tap("确定");
    play(1);
    EXPECT_TRUE(scene<Scene>());
    EXPECT_FALSE(sees("金宝箱"));

    open("破旧的布袋");
    play(1);
    EXPECT_EQ(count(17049), 0u);
    EXPECT_TRUE(scene<Scene>()) << "an empty pack must not open the reward list";
}

TEST_F(Backpack, UseButtonOpensMatchingScene) {
    const struct {
        unsigned item;
        std::function<bool()> isThere;
    } cases[] = {{17005, [] { return scene<scene::hero::ManageScene>() != nullptr; }},
                 {17044, [] { return scene<scene::equipment::ManageScene>() != nullptr; }}};
    for (const auto& [item, isThere] : cases) {
        setBackpackItems({{item, 3}});
        enter();
        tap("使用");
        EXPECT_TRUE(playUntil(isThere)) << item;
        play(1);
    }
    EXPECT_EQ(server().countRequests(kUse), 0u);
}

TEST_F(Backpack, ShowsNewQuantityAfterUsingExperienceBook) {
    setBackpackItems(
        {{17003, 1}, {17004, 1}, {17006, 1}, {17010, 1}, {17011, 1}, {17012, 1}, {17042, 1}, {17051, 3}, {17074, 1}});
    enter();
    scrollToText("使用");
    const float place = list().tableView()->offset().y;
    tap("使用");
    ASSERT_TRUE(playUntil([] { return scene<scene::hero::TapHeroScene>() != nullptr; }));
    play(1);
    tap(engine::Point{130, 200});
    tap(kBack);
    ASSERT_TRUE(playUntil([] { return scene<Scene>() != nullptr; }));
    play(0.5);
    EXPECT_EQ(count(17051), 2u);
    EXPECT_TRUE(engine::findShownText(list().tableView()->cellAt(7), "2"));
    EXPECT_FLOAT_EQ(list().tableView()->offset().y, place);
}

TEST_F(Backpack, ConsumablesTakeEffectImmediately) {
    setBackpackItems({{17007, 2}, {17008, 1}, {17009, 1}, {17048, 1}});
    change([](sandbox::Player& player) {
        player.mutable_status()->set_energy(10);
        player.mutable_status()->set_morale(1);
    });
    enter();
    const auto use = [](const char* name) {
        tap(name);
        play(0.5);
        tap("使用");
        play(0.3);
    };
    use("圣酒");
    EXPECT_TRUE(sees("体力恢复了"));
    EXPECT_EQ(server().lastRequest<ItemUseInput>(kUse).data().count(), 1u);
    play(3);
    use("战鼓");
    EXPECT_TRUE(sees("士气恢复了"));
    picture("used");
    EXPECT_EQ(count(17008), 0u);
    play(3);
    use("挑战令");
    EXPECT_TRUE(sees("挑战次数增加了"));
    play(3);
    EXPECT_EQ(user_data::PlayerData::instance().status().arena_left_challenge_times(), 6u);
    use("战利品钱袋");
    EXPECT_TRUE(waitFor("x1500"));
    EXPECT_EQ(count(kCoin), 1500u);
}

TEST_F(Backpack, UsingSummonItemDrawsHero) {
    setBackpackItems({{17043, 2}});
    enter();
    tap("使用");
    play(1);
    picture("drawing");
    ASSERT_TRUE(playUntil([] { return count(17043) == 1; }));
    ASSERT_TRUE(waitFor("收下"));
    play(1);
    picture("drawn");
    tap("收下");
    play(1);
    EXPECT_TRUE(engine::findShownText(list().tableView()->cellAt(0), "1"));

    server().loseNextResponse("UserData/DrawCardUseNew");
    tap("使用");
    ASSERT_TRUE(waitFor("重试"));
    play(0.5);
    tap("重试");
    EXPECT_TRUE(waitFor("收下")) << "the retry must show the hero that the first request drew";
    EXPECT_EQ(count(17043), 0u);
}

TEST_F(Backpack, SellsPartOfStackAndKeepsScrollPosition) {
    Items items{{17010, 12}};
    for (const unsigned item : {17003u, 17004u, 17006u, 17042u, 17011u, 17012u, 17013u, 17074u})
        items.push_back({item, 2});
    setBackpackItems(items);
    enter();
    drag({200, 60}, {200, 200});
    const float place = list().tableView()->offset().y;
    const engine::Point row = middle("金钥匙");
    tap(engine::Point{332, row.y - 12});
    play(0.5);
    for (int more = 0; more < 4; ++more) tap(engine::Point{311, 180});
    picture("selling");
    tap("确定");
    ASSERT_TRUE(waitFor("获得 50 金币。"));
    const auto sold = server().lastRequest<ItemSellInput>(kSell).data();
    EXPECT_EQ(sold.item_class_id(), 17010u);
    EXPECT_EQ(sold.item_count(), 5u);
    EXPECT_EQ(count(17010), 7u);
    play(2);
    EXPECT_FLOAT_EQ(list().tableView()->offset().y, place);
    tap(kBack);
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
}

TEST_F(Backpack, ShowsMessageWhenEmpty) {
    setBackpackItems({{17071, 1}});
    enter();
    EXPECT_TRUE(sees("背包是空的。"));
}

TEST_F(Backpack, TutorialLeadsNewPlayerToFirstPack) {
    setBackpackItems(
        {{17001, 10}, {17002, 10}, {17003, 1}, {17006, 1}, {17013, 1}, {17014, 1}, {17042, 1}, {17045, 1}, {17048, 1}});
    enter(routes::toBackpackGuided);
    play(1.5);
    picture("step-22");
    ASSERT_TRUE(sees("就是这里，点一下吧！"));
    const engine::Point button{392, middle("新手礼包").y - 12};
    tap(kBack);
    tap(engine::Point{120, 60});
    EXPECT_TRUE(sees("就是这里，点一下吧！")) << "the tutorial must block everything except the pack's button";
    server().setNextError(kOpen, 5, "稍后再试");
    tap(button);
    ASSERT_TRUE(waitFor("稍后再试"));
    tap("重试");
    ASSERT_TRUE(waitFor("x100"));
    play(1);
    tap(engine::Point{30, 200});
    play(1);
    EXPECT_FALSE(sees("就是这里，点一下吧！"));
    tap(kBack);
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));

    enter(routes::toBackpackGuided);
    tap(kBack);
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }))
        << "the tutorial must not block a player who can't open any pack";
}

}  // namespace
