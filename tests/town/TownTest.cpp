// Tests for the town: what it shows, and which scenes its buttons open.
#include "town/Town.h"

#include "Routes.h"
#include "engine/Scheduler.h"
#include "sandbox/Inventory.h"
#include "scene/campaign/CampaignScene.h"
#include "third_party_platform/PlatformSdk.h"
#include "user_data/OnlineRewardData.h"

using namespace qorv;

namespace {

class Town : public InTown {};

TEST_F(Town, ButtonsOpenTheirScenes) {
    enterTown();
    saveScreenshot("town");
    using qorv::scene::GameScene;
    using qorv::scene::Ident;
    for (const auto& [buttonText, sceneIdent] : {std::pair{"装备", Ident::kEquipmentManage},
                                                 {"技能", Ident::kSkillManage},
                                                 {"魂星", Ident::kSoulStar},
                                                 {"商店", Ident::kShop},
                                                 {"活动", Ident::kActivity},
                                                 {"竞技场", Ident::kArena},
                                                 {"阵容", Ident::kFormation}}) {
        enterTown();
        tap(buttonText);
        const Ident expectedIdent = sceneIdent;
        EXPECT_TRUE(playUntil([&] { return scene<GameScene>() && scene<GameScene>()->ident() == expectedIdent; }))
            << buttonText;
    }
    enterTown();
    tap("战役");
    play(0.4);
    saveScreenshot("town-battles");
    tap("穿过迷雾的远征");
    EXPECT_TRUE(playUntil([] { return scene<scene::campaign::Scene>() != nullptr; }));
}

TEST_F(Town, LockedButtonShowsRequiredLevel) {
    enterTown(1);
    saveScreenshot("town-new");
    tap("装备");
    EXPECT_TRUE(sees("2")) << "the required level";
    EXPECT_TRUE(staysInTown());
    play(3);
    tap("竞技场");
    EXPECT_TRUE(sees("8"));
    EXPECT_TRUE(staysInTown());
    const auto mapButtons = findNodes<scene::town::WorldMapButton>(scene<scene::town::Scene>());
    EXPECT_EQ(mapButtons.at(scene::town::kArenaButton)->mode(), control::NavigateButton::kLocked);
    play(3);
    tap("战役");
    play(0.4);
    saveScreenshot("town-battles-locked");
    tap("血战");
    play(0.4);
    EXPECT_TRUE(sees("开启等级")) << "a locked battle mode must not react to taps";
}

TEST_F(Town, DraggingButtonBarOpensNoScene) {
    enterTown();
    auto& touches = engine::TouchDispatcher::instance();
    const engine::Point backpackButton = centerOfText("背包");
    touches.beginTouch(backpackButton);
    touches.moveTouch({backpackButton.x, backpackButton.y + 60});
    touches.endTouch({backpackButton.x, backpackButton.y + 60});
    EXPECT_TRUE(staysInTown()) << "the touch ended above the button bar";

    EXPECT_FALSE(sees("设置"));
    touches.beginTouch(backpackButton);
    for (int i = 1; i <= 10; ++i) {
        play(0.02);
        touches.moveTouch({backpackButton.x - 20 * float(i), backpackButton.y});
    }
    touches.endTouch({backpackButton.x - 200, backpackButton.y});
    play(1);
    EXPECT_TRUE(staysInTown()) << "the drag must only scroll the button bar";
    EXPECT_TRUE(sees("设置"));
}

TEST_F(Town, BackKeyOpensOnlyOneExitDialog) {
    enterTown();
    auto& touches = engine::TouchDispatcher::instance();
    touches.pressBackKey();
    touches.pressBackKey();
    play(0.4);
    tap("取消");
    play(0.3);
    EXPECT_FALSE(sees("标题画面"));
    touches.pressBackKey();
    play(0.4);
    EXPECT_TRUE(sees("标题画面"));

    engine::Director::instance().push(createNode<Screen>());
    play(0.4);
    engine::Director::instance().pop();
    play(0.4);
    EXPECT_FALSE(sees("标题画面")) << "leaving the town must close the exit dialog";
    touches.pressBackKey();
    play(0.4);
    EXPECT_TRUE(sees("标题画面"));
}

TEST_F(Town, BloodBattleShowsDescriptionOnlyIfUnlocked) {
    for (const unsigned level : {1u, 30u}) {
        enterTown(level);
        tap("战役");
        play(0.4);
        EXPECT_EQ(sees("开启等级"), level == 1);
        EXPECT_EQ(sees("每日天梯"), level == 30);
    }
}

TEST_F(Town, ShowsCountsAndCountdownFromServer) {
    updatePlayerState([](auto& state) {
        state.set_daily_task_bonus_count(88);
        state.mutable_online_reward()->set_total_second(600);
        state.mutable_online_reward()->set_left_times(2);
        state.mutable_online_reward()->set_ready_at(support::kNow + 3725);
    });
    enterTown();
    play(1);
    saveScreenshot("town-calling");
    EXPECT_TRUE(sees("88"));
    EXPECT_TRUE(sees("9")) << "the number of activities with a pending action";
    EXPECT_TRUE(sees("01:0"));
}

TEST_F(Town, SendsNoClaimWithoutRemainingRewards) {
    enterTown();
    play(1);
    user_data::OnlineRewardData::instance().setRemainingSecond(0, 0, 0);
    play(1.5);
    tap(engine::Point{450, 230});
    EXPECT_EQ(support::server().countRequests("UserData/OnlineRewardGet"), 0u);
}

TEST_F(Town, LargestAmountsFitInEveryScene) {
    updatePlayerState([](auto& state) {
        for (const unsigned currency : {sandbox::kCoin, sandbox::kDiamond, sandbox::kRefiningTear}) {
            sandbox::Player& owner = *state.mutable_player();
            sandbox::giveItems(owner, currency, 1234567890 - sandbox::countItems(owner, currency));
        }
    });
    enterTown();
    const struct {
        std::function<void()> openScene;
        unsigned currencyCount;
    } scenes[] = {{routes::toEquipment, 3},
                  {routes::toSkills, 2},
                  {routes::toBackpack, 1},
                  {[] { routes::toHeroes(kHeroes); }, 2},
                  {[] { routes::toShop(scene::Ident::kTown); }, 2}};
    for (std::size_t i = 0; i < std::size(scenes); ++i) {
        openFromEmptyScene(scenes[i].openScene);
        play(1.5);
        saveScreenshot("purse-" + std::to_string(i));
        std::vector<engine::Rect> amounts;
        for (const auto* const label : findNodes<engine::TextLabel>(engine::Director::instance().runningScene()))
            if (label->text() == "1,234,567,890")
                amounts.push_back({label->toWorldSpace({0, 0}), label->contentSize()});
        EXPECT_EQ(amounts.size(), scenes[i].currencyCount) << i;
        for (const engine::Rect& amount : amounts) {
            const float rightEdge = amount.origin.x + amount.size.width;
            EXPECT_LE(rightEdge, 480) << i;
            for (const engine::Rect& otherAmount : amounts) {
                const bool isBeside =
                    otherAmount.origin.x > amount.origin.x && std::abs(otherAmount.origin.y - amount.origin.y) < 8;
                if (isBeside) {
                    EXPECT_GT(otherAmount.origin.x, rightEdge + 10)
                        << i << ": the currency icon must fit between the amounts";
                }
            }
        }
    }
}

TEST_F(Town, RepeatedVisitsLeaveNoNodesBehind) {
    enterTown();
    const auto countNodes = [] {
        std::size_t count = 0;
        const std::function<void(engine::Node*)> addToCount = [&](engine::Node* node) {
            ++count;
            for (engine::Node* const child : node->children()) addToCount(child);
        };
        addToCount(engine::Director::instance().runningScene());
        return count;
    };
    const std::size_t nodesAfterFirstVisit = countNodes();
    for (int visit = 0; visit < 3; ++visit) enterTown();
    EXPECT_EQ(countNodes(), nodesAfterFirstVisit);
}

}  // namespace
