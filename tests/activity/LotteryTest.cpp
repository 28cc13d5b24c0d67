// Tests for the card lottery: the price of a game, uncovering the cards, and the diamond balance displayed during a
// game.
#include "Contract/Game/Activity/CardLotteryInput.pb.h"
#include "Contract/Game/Activity/CardLotteryOutput.pb.h"
#include "Entity/Game/Activity/CardLotteryData.pb.h"
#include "activity/Hub.h"
#include "scene/activity/card_lottery/CardLotteryPanel.h"

using namespace qorv;
using namespace scene::activity::card_lottery;

namespace {

constexpr const char* kPlayPath = "Activity/CardLottery";
constexpr const char *kPriceQuestion = "花费 20 钻石再玩一次？", *kNoPrizeText = "这次没有赢到钻石，再试试吧。";

class Lottery : public InHub {
protected:
    static constexpr engine::Point kOutsideCards{400, 40}, kOutsidePanel{240, 20}, kCloseButton{451, 278};

    Lottery() { setDiamonds(1000); }
    /// Opens the card lottery for a player with `freePlays` free games left.
    void openWithFreePlays(unsigned freePlays) {
        support::server().updateTestPlayer([&](sandbox::PlayerState& state) {
            state.mutable_lottery()->set_day(sandbox::calendarDay(support::kNow));
            state.mutable_lottery()->set_free_plays(freePlays);
        });
        enter();
        tap("幸运翻牌");
        play(0.6);
    }
    /// Sets the server's response to the next game. `activity` is in protobuf text format.
    static void setNextResult(const std::string& activity) {
        support::server().setNextResponse(kPlayPath,
                                          support::parseText<pb::contract::game::activity::CardLotteryOutput>(
                                              "data { card_lottery_activity { " + activity + " } }"));
    }
    static std::vector<LotteryMosaic*> cards() { return findNodes<LotteryMosaic>(scene<Scene>()); }
    static engine::Point positionOfCard(unsigned cardIndex) { return cards().at(cardIndex)->toWorldSpace({31, 31}); }
    static void slideOverCards(unsigned firstCard, unsigned lastCard) {
        auto& touches = engine::TouchDispatcher::instance();
        touches.beginTouch(positionOfCard(firstCard));
        for (unsigned cardIndex = firstCard; cardIndex <= lastCard; ++cardIndex)
            touches.moveTouch(positionOfCard(cardIndex));
        touches.endTouch(positionOfCard(lastCard));
        play(0.1);
    }
    /// Returns the text of the label at this position in the panel.
    static std::string textAt(engine::Point position) {
        std::string text;
        for (const auto* const label : findNodes<engine::TextLabel>(findNodes<CardLotteryUi>(scene<Scene>()).front()))
            if (label->position() == position) text = label->text();
        return text;
    }
    static std::string displayedFreePlays() { return textAt({354, 54}); }
    static std::string displayedDiamonds() { return textAt({312, 30}); }
    static std::size_t countPlays() { return support::server().countRequests(kPlayPath); }
};

TEST_F(Lottery, HidesPrizeUntilAllCardsAreUncovered) {
    openWithFreePlays(2);
    EXPECT_EQ(displayedFreePlays(), "2");
    EXPECT_EQ(displayedDiamonds(), "1,000");
    saveScreenshot("lottery");
    tap(kOutsideCards);  // a tap next to the cards also starts the game
    EXPECT_EQ(countPlays(), 1u);
    EXPECT_EQ(displayedFreePlays(), "1");
    EXPECT_EQ(diamonds(), 1058u) << "a player's first game always wins 58 diamonds";
    EXPECT_EQ(displayedDiamonds(), "1,000") << "the panel must not reveal the prize yet";
    tap(kCloseButton);
    EXPECT_EQ(findNodes<CardLotteryUi>(scene<Scene>()).size(), 1u) << "the panel can't be closed during a game";
    slideOverCards(0, 2);
    tap(positionOfCard(0));
    saveScreenshot("lottery-row");
    slideOverCards(3, 8);
    EXPECT_EQ(countPlays(), 1u) << "no new game can start before the result is shown";
    saveScreenshot("lottery-uncovered");
    play(1);
    saveScreenshot("lottery-won");
    EXPECT_TRUE(sees("58") || sees("x58"));
    tap("收下");
    play(0.5);
    EXPECT_EQ(displayedDiamonds(), "1,058");
    play(0.5);
    EXPECT_EQ(countPlays(), 1u);
}

TEST_F(Lottery, AsksOnlyOnceToConfirmDiamondCost) {
    openWithFreePlays(0);
    tap(positionOfCard(4));
    ASSERT_TRUE(sees(kPriceQuestion));
    saveScreenshot("lottery-asks");
    tap("取消");
    play(0.5);
    EXPECT_EQ(countPlays(), 0u);
    tap(positionOfCard(4));
    tap("确定");
    play(0.5);
    EXPECT_EQ(countPlays(), 1u);
    EXPECT_EQ(displayedDiamonds(), "980");
    slideOverCards(0, 8);
    play(1);
    // The taps close the result, then start the next game.
    for (int i = 0; i < 10 && countPlays() == 1; ++i) tap(kOutsidePanel);
    EXPECT_FALSE(sees(kPriceQuestion));
    EXPECT_EQ(countPlays(), 2u);
}

TEST_F(Lottery, AsksAgainAfterCancelledGame) {
    openWithFreePlays(0);
    tap(kOutsideCards);
    support::server().setNextError(kPlayPath, 9, "服务器正忙");
    tap("确定");
    cancelFailedCall();
    tap(kOutsideCards);
    EXPECT_TRUE(sees(kPriceQuestion));
    EXPECT_EQ(countPlays(), 1u) << "only the refused game";
}

TEST_F(Lottery, AllCardsCanBeUncoveredIfServerSendsFewer) {
    openWithFreePlays(1);
    for (const char* const activity : {"free_times: 1 diamond_amount: 0 cost: 20 cards: [diamond_5] win_amount: 0",
                                       "free_times: 0 diamond_amount: 0 cost: 20 win_amount: 0"}) {
        setNextResult(activity);
        tap(kOutsideCards);
        play(0.3);
        saveScreenshot("lottery-few-cards");
        slideOverCards(0, 8);
        play(1);
        ASSERT_TRUE(sees(kNoPrizeText));
        tap("确定");
        play(0.5);
    }
}

TEST_F(Lottery, OffersTopUpIfDiamondsAreInsufficient) {
    setDiamonds(19);
    openWithFreePlays(0);
    tap(positionOfCard(4));
    tap("确定");
    play(0.5);
    EXPECT_EQ(countPlays(), 0u);
    EXPECT_TRUE(sees("钻石不足，是否前往充值？"));
}

TEST_F(Lottery, GameCanStartAgainAfterFailedRequest) {
    openWithFreePlays(1);
    support::server().setNextError(kPlayPath, 5, "洗牌失败");
    tap(positionOfCard(4));
    ASSERT_TRUE(sees("洗牌失败"));
    tap("取消");
    play(0.5);
    tap(positionOfCard(4));
    EXPECT_EQ(countPlays(), 2u);
    EXPECT_EQ(displayedFreePlays(), "0");
}

TEST_F(Lottery, RetryAfterLostResponseKeepsPrize) {
    openWithFreePlays(2);
    support::server().loseNextResponse(kPlayPath);
    tap(positionOfCard(4));
    tap("重试");
    play(0.5);
    unsigned diamondsOnServer = 0;
    support::server().updateTestPlayer(
        [&](const sandbox::PlayerState& state) { diamondsOnServer = sandbox::countItems(state.player(), kDiamond); });
    EXPECT_GE(diamondsOnServer, 1058u) << "a player's first game always wins 58 diamonds";
    EXPECT_EQ(diamonds(), diamondsOnServer);
}

TEST_F(Lottery, LostResponseUsesOnlyOneFreeGame) {
    unsigned expectedPlays = 0;
    for (const std::string button : {"重试", "取消"}) {
        SCOPED_TRACE(button);
        openWithFreePlays(1);
        support::server().loseNextResponse(kPlayPath);
        tap(positionOfCard(4));
        tap(button);
        play(0.5);
        EXPECT_EQ(displayedFreePlays(), "0");
        ++expectedPlays;
        support::server().updateTestPlayer(
            [&](const sandbox::PlayerState& state) { EXPECT_EQ(state.lottery().count(), expectedPlays); });
    }
}

TEST_F(Lottery, RefreshDuringGameKeepsUncoveredCards) {
    openWithFreePlays(1);
    tap(positionOfCard(4));
    slideOverCards(0, 4);
    // Identifies a card's cover by its position and size.
    const auto isCover = [](const engine::Sprite& sprite) {
        return sprite.isVisible() && sprite.position() == engine::Point{31, 31} &&
               sprite.contentSize() == engine::Size{58, 58};
    };
    const auto countCoveredCards = [&] {
        int count = 0;
        for (auto* const card : cards())
            for (auto* const sprite : findNodes<engine::Sprite>(card))
                if (isCover(*sprite)) ++count;
        return count;
    };
    EXPECT_EQ(countCoveredCards(), 4);
    changePlayer(
        [](sandbox::Player& player) { sandbox::giveItems(player, kDiamond, 300); });  // simulates buying diamonds
    findNodes<CardLotteryPanel>(scene<Scene>()).front()->refresh();
    EXPECT_EQ(countCoveredCards(), 4);
    EXPECT_EQ(displayedDiamonds(), "1,300");
}

}  // namespace
