// Tests for the arena: opponents, rankings, rewards, the shop and the tutorial. Also tests finding and adding friends.
#include "Routes.h"
#include "heroes/Heroes.h"
#include "scene/arena/ArenaScene.h"
#include "scene/battle/BattleScene.h"
#include "scene/battle_result/ResultScene.h"
#include "scene/charge/ChargeScene.h"
#include "scene/formation_preview/PreviewScene.h"
#include "scene/friendship/AddFriendScene.h"
#include "scene/friendship/FriendshipScene.h"
#include "scene/town/TownScene.h"

using namespace qorv;
using Arena = scene::arena::Scene;
using Result = scene::battle_result::Scene;
using user_data::PlayerData;

namespace {

constexpr engine::Point kBackButton{22, 284}, kCloseButton{429, 284}, kTopTab{123, 249}, kShopTab{193, 249},
    kFirstProductButton{388, 185}, kSecondProductButton{388, 127};

class InArena : public Heroes {
protected:
    InArena() {
        changePlayer([this](sandbox::Player& player) {
            for (auto& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
                sandbox::levelUpHero(hero, *tables, 40);
            player.mutable_status()->set_morale(10);
            player.mutable_status()->set_arena_left_challenge_times(10);
        });
    }
    template <class Scene = Arena>
    void enter(const std::function<void()>& openScene = routes::toArena) {
        openFromEmptyScene(openScene);
        waitForScene<Scene>();
    }
    /// Waits until the battle has ended, closes its result and the rewards, and returns to the arena.
    void leaveBattle() {
        ASSERT_TRUE(playUntil([] { return scene<Result>() != nullptr; }));
        ASSERT_TRUE(playUntil([] {
            for (const char* const button : {"收下", "跳过", "继续"})
                if (sees(button)) {
                    tap(button);
                    return false;
                }
            return scene<Arena>() != nullptr;
        }));
        play(1);
    }
};

TEST_F(InArena, WinnerTakesOpponentsRank) {
    enter();
    saveScreenshot("rivals");
    EXPECT_TRUE(sees("61"));
    tap("挑战");
    waitForScene<scene::battle::Scene>();
    leaveBattle();
    tap("奖励");
    play(1);
    EXPECT_FALSE(sees("你现在第 61 名"));
    tap(kCloseButton);
    play(0.6);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kArenaScore), 80u)
        << "a victory adds 20 points to the initial 60";
    tap(kBackButton);
    waitForScene<scene::town::Scene>();
}

TEST_F(InArena, LongRankDoesNotOverlapPortrait) {
    const engine::Ref<scene::arena::PlayerListItemLayer> row(scene::arena::PlayerListItemLayer::load());
    screen->addChild(row.get());
    constexpr engine::Point kPortrait{46, 5};
    for (const char* const rank : {"4", "1234567", "12345"}) {
        scene::arena::ArenaRankRecord record;
        record.set_rank(unsigned(std::stoul(rank)));
        constexpr bool kHasRewardButton = false;
        row->setRecord(record, scene::arena::kAward, kHasRewardButton);
        const auto* const label = engine::findVisibleLabel(row.get(), rank);
        ASSERT_TRUE(label) << rank;
        EXPECT_LT(label->toWorldSpace({label->contentSize().width, 0}).x, row->toWorldSpace(kPortrait).x) << rank;
    }
    play(0.1);
    saveScreenshot("far-rank");
}

TEST_F(InArena, KeepsTabAndScrollPositionAfterFormationPreview) {
    enter();
    tap("十强");
    play(1);
    saveScreenshot("top");
    EXPECT_TRUE(sees("埃阿斯"));
    drag({200, 80}, {200, 200});
    EXPECT_FALSE(sees("埃阿斯"));
    tap("阵容");
    waitForScene<scene::formation_preview::Scene>();
    tap(kBackButton);
    waitForScene<Arena>();
    EXPECT_FALSE(sees("埃阿斯"));
    EXPECT_FALSE(sees("刷新")) << "only the first tab has a refresh button";
    constexpr engine::Point kOwnRankTab{53, 249};
    tap(kOwnRankTab);
    play(1);
    tap("刷新");
    play(1.5);
    EXPECT_TRUE(sees("刷新")) << "the other tab is only restored once";
    drag({200, 80}, {200, 0});
    tap(kBackButton);
    waitForScene<scene::town::Scene>();
    enter();
    EXPECT_TRUE(sees("刷新"));
}

TEST_F(InArena, ShopSellsItemsForArenaScore) {
    enter();
    tap("商店");
    play(1);
    saveScreenshot("shop");
    tap(kFirstProductButton);
    play(0.6);
    saveScreenshot("purchase");
    tap("确定");
    play(1);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kArenaScore), 20u);
    EXPECT_TRUE(sees("已售罄"));
    tap(kSecondProductButton);
    EXPECT_TRUE(sees("竞技积分不足"));
    tap("确定");
    play(0.5);
    EXPECT_TRUE(scene<Arena>());
}

TEST_F(InArena, ReturnsToShopTabAfterTopUp) {
    changePlayer([](sandbox::Player& player) {
        player.mutable_status()->set_morale(76);
        player.mutable_status()->set_max_morale(99);
    });
    enter();
    EXPECT_TRUE(sees("76"));
    tap("商店");
    play(1);
    routes::pushChargeScene();
    waitForScene<scene::charge::Scene>();
    PlayerData::instance().updateData(PlayerData::instance().morale().interval_);
    tap(kBackButton);
    waitForScene<Arena>();
    saveScreenshot("shop-again");
    EXPECT_TRUE(sees("购买")) << "the shop tab must still be selected";
    EXPECT_FALSE(sees("每小时积分")) << "the list of opponents must be hidden";
    EXPECT_TRUE(sees("77")) << "the arena must show the morale that was recovered in the meantime";
}

TEST_F(InArena, ListsRankRewardsAndPlayersReward) {
    enter();
    tap("奖励");
    play(1);
    saveScreenshot("rules");
    EXPECT_TRUE(sees("x 20,000"));
    tap("我的奖励");
    play(1);
    saveScreenshot("yours");
    EXPECT_TRUE(sees("金币"));
    tap(kCloseButton);
    play(0.6);
    EXPECT_FALSE(sees("我的奖励"));
}

TEST_F(InArena, TutorialLeadsFromChallengeToShopPurchase) {
    enter(routes::toArenaTutorial);
    ASSERT_TRUE(waitFor("点击这位对手旁"));
    saveScreenshot("lesson-challenge");
    tap(kTopTab);
    EXPECT_TRUE(sees("刷新")) << "the tutorial must block everything except the challenge button";
    const auto rows = findNodes<scene::arena::PlayerListItemLayer>(scene<Arena>());
    const auto challengeableRow =
        std::find_if(rows.begin(), rows.end(), [](auto* row) { return row->canBeChallenged(); });
    ASSERT_NE(challengeableRow, rows.end());
    tap((*challengeableRow)->button()->toWorldSpace({42, 15}));
    waitForScene<scene::battle::Scene>();
    leaveBattle();
    ASSERT_TRUE(waitFor("打开商店看看"));
    saveScreenshot("lesson-shop");
    tap(kShopTab);
    ASSERT_TRUE(waitFor("用积分兑换这件商品吧"));
    saveScreenshot("lesson-goods");
    tap(kFirstProductButton);
    ASSERT_TRUE(waitFor("确认购买"));
    saveScreenshot("lesson-confirm");
    tap("确定");
    ASSERT_TRUE(waitFor("继续攀登吧"));
    saveScreenshot("lesson-end");
    constexpr engine::Point kScreenCenter{240, 160};
    tap(kScreenCenter);
    play(0.5);
    EXPECT_FALSE(sees("继续攀登吧"));
    tap(kBackButton);
    waitForScene<scene::town::Scene>();
}

TEST_F(InArena, TutorialDoesNotBlockPlayerWithoutMorale) {
    changePlayer([](sandbox::Player& player) { player.mutable_status()->set_morale(0); });
    enter(routes::toArenaTutorial);
    ASSERT_TRUE(waitFor("点击这位对手旁"));
    tap("挑战");
    EXPECT_TRUE(sees("士气不足"));
    tap("取消");
    play(1);
    tap(kBackButton);
    waitForScene<scene::town::Scene>();
}

TEST_F(InArena, FriendSearchSuggestsPlayersAtAnyLevel) {
    for (const unsigned level : {1u, 60u, 100u}) {
        changePlayer([&](sandbox::Player& player) { player.mutable_status()->set_level(level); });
        enter<scene::friendship::AddFriendScene>(routes::pushAddFriend);
        EXPECT_TRUE(sees("邀请")) << level;
    }
}

TEST_F(InArena, InvitedPlayerBecomesFriendAfterAccepting) {
    enter<scene::friendship::Scene>(routes::toFriends);
    play(3);  // wait until the message about the empty friends list has disappeared
    tap("添加");
    waitForScene<scene::friendship::AddFriendScene>();
    saveScreenshot("find");
    EXPECT_TRUE(sees("20")) << "the search suggests players of the same level";
    tap("邀请");
    play(0.5);
    saveScreenshot("invited");
    EXPECT_TRUE(sees("已发出邀请"));
    EXPECT_TRUE(sees("等待对方同意"));
    play(3);
    tap(kBackButton);
    waitForScene<scene::friendship::Scene>();
    EXPECT_TRUE(sees("等待对方同意"));
    support::server().updateWorld([](sandbox::World& world) { world.now = [now = world.now()] { return now + 60; }; });
    tap(kBackButton);
    waitForScene<scene::town::Scene>();
    enter<scene::friendship::Scene>(routes::toFriends);
    EXPECT_FALSE(sees("等待对方同意")) << "the invited player has accepted in the meantime";
    EXPECT_TRUE(sees("留言"));
}

}  // namespace
