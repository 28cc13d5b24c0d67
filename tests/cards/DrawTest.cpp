// Tests for the reward cards that the player draws after winning a battle.
#include "Contract/Game/BattleData/LevelBonusDrawInput.pb.h"
#include "Contract/Game/BattleData/LevelBonusDrawOutput.pb.h"
#include "Entity/Game/BattleData/Replay.pb.h"
#include "engine/Audio.h"
#include "panels/Popups.h"
#include "scene/battle_result/ResultScene.h"
#include "scene/town/TownScene.h"
#include "user_data/ReplayData.h"

using namespace qorv;
using pb::contract::game::battle_data::LevelBonusDrawInput;
using pb::contract::game::battle_data::LevelBonusDrawOutput;
using pb::entity::common::Looted;
using support::server;
using user_data::PlayerData;
using user_data::ReplayData;

namespace {

constexpr const char* kDrawPath = "Battle/LevelBonusDraw";
constexpr engine::Point kFirstCard{78, 204}, kSecondCard{186, 204}, kEighthCard{402, 82};

class RewardCards : public Popups {
protected:
    RewardCards() {
        setDiamonds(70);
        server().setHandler<LevelBonusDrawInput, LevelBonusDrawOutput>(
            kDrawPath, [this](sandbox::CallContext& context, const auto& input, auto& output) {
                static constexpr unsigned kPrices[] = {0, 20, 50};
                EXPECT_EQ(input.data().batch_no(), "batch-1");
                EXPECT_TRUE(sandbox::removeItems(*context.player, sandbox::kDiamond, kPrices[drawCount]));
                Looted& reward = *output.mutable_data()->add_lottery_items();
                reward = parseReward(kDrawnRewards[drawCount]);
                ++drawCount;
                sandbox::giveReward(*context.player, context.world.tables, reward);
            });

        battle = std::make_shared<ReplayData>(
            ReplayData::kCampaign, std::make_shared<ReplayData::Replay>(support::parseText<ReplayData::Replay>(
                                       "result { title: VICTORY_L coin: 1200 }")));
        battle->lotteryItems = std::make_shared<google::protobuf::RepeatedPtrField<Looted>>();
        for (const char* const text : kPossibleRewards) *battle->lotteryItems->Add() = parseReward(text);
        battle->lotteryBatchNo = "batch-1";
    }
    static Looted parseReward(const char* text) { return support::parseText<Looted>(text); }
    static void setDiamonds(unsigned count) {
        changePlayer([&](sandbox::Player& player) {
            (void)sandbox::removeItems(player, sandbox::kDiamond, sandbox::countItems(player, sandbox::kDiamond));
            sandbox::giveItems(player, sandbox::kDiamond, count);
        });
    }
    static unsigned diamonds() { return PlayerData::instance().itemQuantityForClassId(kDiamond); }

    void enter() {
        result = createNode<scene::battle_result::Scene>(scene::Ident::kTown, battle);
        ASSERT_TRUE(result);
        engine::Director::instance().replace(result.get());
        screen = nullptr;
        ASSERT_TRUE(waitFor("胜利奖励"));
        play(0.5);
    }
    /// Opens the battle result and waits until the cards are shuffled and can be drawn.
    void enterAndWaitForShuffle() {
        enter();
        ASSERT_TRUE(waitFor("免费"));
        play(0.6);
    }
    static void drawAndWait(engine::Point card) {
        tap(card);
        ASSERT_TRUE(waitFor("获得"));
        play(0.6);
    }
    std::size_t countDrawRequests() const { return server().countRequests(kDrawPath); }

    static constexpr const char* kPossibleRewards[] = {
        "looted_type: HERO item_class_id: 1010 quantity: 1",
        "looted_type: SOUL item_class_id: 1008 quantity: 20",
        "looted_type: EQUIPMENT item_class_id: 2006 quantity: 1",
        "looted_type: ITEM item_class_id: 17007 quantity: 2",
        "looted_type: SKILL item_class_id: 4009 quantity: 1",
        "looted_type: SKILL_FRAGMENT item_class_id: 4012 quantity: 4",
        "looted_type: EQUIPMENT_FRAGMENT item_class_id: 2007 quantity: 6",
        "looted_type: ITEM item_class_id: 17008 quantity: 1",
    };
    static constexpr const char* kDrawnRewards[] = {"looted_type: SOUL item_class_id: 1010 quantity: 5",
                                                    "looted_type: ITEM item_class_id: 17007 quantity: 2",
                                                    "looted_type: ITEM item_class_id: 17008 quantity: 1"};
    unsigned drawCount = 0;
    std::shared_ptr<ReplayData> battle;
    engine::Ref<scene::battle_result::Scene> result;
};

TEST_F(RewardCards, ChargesDiamondsAfterFirstFreeCard) {
    enter();
    saveScreenshot("draw-1-open");
    EXPECT_TRUE(sees("月影"));
    tap(kFirstCard);  // ignored: the cards aren't shuffled yet
    ASSERT_TRUE(waitFor("免费"));
    tap(kFirstCard);  // ignored: the cards are still moving
    play(0.6);
    saveScreenshot("draw-2-free");
    EXPECT_FALSE(sees("离开"));
    EXPECT_EQ(countDrawRequests(), 0u);

    tapInstantly(kSecondCard);
    tapInstantly(kFirstCard);
    tapInstantly(kSecondCard);
    play(0.2);
    saveScreenshot("draw-3-turning");
    tapInstantly(kFirstCard);
    ASSERT_TRUE(waitFor("继续抽取"));
    play(0.6);
    saveScreenshot("draw-4-received");
    EXPECT_EQ(countDrawRequests(), 1u);
    EXPECT_EQ(diamonds(), 70u);

    tap("继续抽取");
    ASSERT_TRUE(waitFor("20"));
    play(0.5);
    saveScreenshot("draw-5-prices");
    EXPECT_TRUE(sees("x5"));
    tap(kSecondCard);  // ignored: this card is already drawn
    EXPECT_EQ(countDrawRequests(), 1u);
    drawAndWait(kFirstCard);
    EXPECT_EQ(diamonds(), 50u);
    tap("继续抽取");
    play(0.5);
    EXPECT_TRUE(sees("50"));

    drawAndWait(kEighthCard);
    saveScreenshot("draw-6-last");
    EXPECT_FALSE(sees("继续抽取"));
    EXPECT_EQ(diamonds(), 0u);
    tap("离开");
    play(1);
    EXPECT_TRUE(battle->resultsShown);
    EXPECT_FALSE(sees("胜利奖励"));
    tap("继续");
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
    EXPECT_EQ(countDrawRequests(), 3u);
}

// The player leaves between two draws to buy diamonds and then continues with the same cards.
TEST_F(RewardCards, KeepsDrawnCardsAfterTopUp) {
    setDiamonds(19);
    enterAndWaitForShuffle();
    drawAndWait(kFirstCard);
    tap("继续抽取");
    play(0.5);
    tap(kSecondCard);
    saveScreenshot("draw-poor");
    ASSERT_TRUE(sees("取消") || sees("放弃"));
    EXPECT_EQ(countDrawRequests(), 1u);
    const char* const cancelButton = sees("取消") ? "取消" : "放弃";
    tap(cancelButton);
    play(0.5);

    engine::Director::instance().push(createNode<Screen>());
    play(0.5);
    setDiamonds(100);
    engine::Director::instance().pop();
    play(0.1);
    saveScreenshot("draw-back");
    EXPECT_TRUE(sees("20")) << "the undrawn cards must still show their price";
    EXPECT_TRUE(sees("离开"));
    EXPECT_FALSE(battle->resultsShown);
    drawAndWait(kSecondCard);
    EXPECT_EQ(diamonds(), 80u);
    EXPECT_EQ(countDrawRequests(), 2u);
}

TEST_F(RewardCards, FailedDrawCanBeRetriedOrCancelled) {
    enterAndWaitForShuffle();
    server().setNextError(kDrawPath, 9, "服务器正忙");
    server().setNextError(kDrawPath, 9, "服务器正忙");
    tap(kFirstCard);
    ASSERT_TRUE(waitFor("服务器正忙"));
    tap("重试");
    ASSERT_TRUE(waitFor("服务器正忙"));
    EXPECT_EQ(countDrawRequests(), 2u);
    tap("取消");
    play(0.5);
    EXPECT_TRUE(sees("免费"));
    drawAndWait(kFirstCard);  // after cancelling, the player can draw again
    tap("继续抽取");
    play(0.5);
    server().setNextResponse(
        kDrawPath, support::parseText<LevelBonusDrawOutput>("contact { code: 0 } data { result: EXHAUSTED }"));
    tap(kSecondCard);
    EXPECT_TRUE(waitFor("奖励已经抽完了。"));
    play(3);
    tap("离开");
    play(1);
    EXPECT_TRUE(battle->resultsShown);
}

TEST_F(RewardCards, PlayerCanLeaveAfterCancelledFirstDraw) {
    battle->lotteryItems->DeleteSubrange(3, 5);  // leaves only three possible rewards for the eight cards
    enterAndWaitForShuffle();
    server().setNextError(kDrawPath, 9, "服务器正忙");
    tap(kEighthCard);
    ASSERT_TRUE(waitFor("服务器正忙"));
    tap("取消");
    play(0.5);
    tap("离开");
    play(1);
    EXPECT_TRUE(battle->resultsShown);
    EXPECT_EQ(battle->drawCount, 0u);
}

}  // namespace
