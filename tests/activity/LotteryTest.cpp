// Tests for the card lottery: what a game costs, how the player uncovers the cards, and how many diamonds the panel
// shows during a game.
#include "Contract/Game/Activity/CardLotteryInput.pb.h"
#include "Contract/Game/Activity/CardLotteryOutput.pb.h"
#include "Entity/Game/Activity/CardLotteryData.pb.h"
#include "activity/Hub.h"
#include "scene/activity/card_lottery/CardLotteryPanel.h"

using namespace qorv;
using namespace scene::activity::card_lottery;

namespace {

constexpr const char* kPlay = "Activity/CardLottery";
constexpr const char *kAsks = "花费 20 钻石再玩一次？", *kNothing = "这次没有赢到钻石，再试试吧。";

class Lottery : public InHub {
protected:
    Lottery() { setDiamonds(1000); }
    /// Opens the card lottery for a player who has `freePlays` free games left.
    void open(unsigned freePlays) {
        support::server().changePlayer([&](sandbox::PlayerState& state) {
            state.mutable_lottery()->set_day(sandbox::calendarDay(support::kNow));
            state.mutable_lottery()->set_free_plays(freePlays);
        });
        enter();
        tap("幸运翻牌");
        play(0.6);
    }
    /// Sets the server's response to the next game. `activity` is in protobuf text format.
    static void setNextResult(const std::string& activity) {
        support::server().setNextResponse(kPlay, support::parseText<pb::contract::game::activity::CardLotteryOutput>(
                                                     "data { card_lottery_activity { " + activity + " } }"));
    }
    static std::vector<LotteryMosaic*> cards() { return all<LotteryMosaic>(scene<Scene>()); }
    static engine::Point place(unsigned card) { return cards().at(card)->toWorldSpace({31, 31}); }
    static void slide(unsigned from, unsigned to) {
        auto& touches = engine::TouchDispatcher::instance();
        touches.began(place(from));
        for (unsigned card = from; card <= to; ++card) touches.moved(place(card));
        touches.ended(place(to));
        play(0.1);
    }
    static std::string label(const char* name) {
        auto* const ui = all<CardLotteryUi>(scene<Scene>()).front();
        engine::TextLabel* found = nullptr;
        for (auto* const one : all<engine::TextLabel>(ui))
            if (one->position() == (name == std::string("free") ? engine::Point{354, 54} : engine::Point{312, 30}))
                found = one;
        return found ? found->text() : "";
    }
    static std::size_t plays() { return support::server().countRequests(kPlay); }
};

TEST_F(Lottery, HidesPrizeUntilAllCardsAreUncovered) {
    open(2);
    EXPECT_EQ(label("free"), "2");
    EXPECT_EQ(label("diamonds"), "1,000");
    picture("lottery");
    tap(engine::Point{400, 40});  // a tap outside the cards also starts the game
    EXPECT_EQ(plays(), 1u);
    EXPECT_EQ(label("free"), "1");
    EXPECT_EQ(diamonds(), 1058u) << "a player's first game always wins 58 diamonds";
    EXPECT_EQ(label("diamonds"), "1,000") << "the panel must not reveal the prize yet";
    tap(engine::Point{451, 278});
    EXPECT_EQ(all<CardLotteryUi>(scene<Scene>()).size(), 1u) << "the panel can't be closed during a game";
    slide(0, 2);
    tap(place(0));
    picture("lottery-row");
    slide(3, 8);
    EXPECT_EQ(plays(), 1u) << "no new game can start before the result is shown";
    picture("lottery-uncovered");
    play(1);
    picture("lottery-won");
    EXPECT_TRUE(sees("58") || sees("x58"));
    tap("收下");
    play(0.5);
    EXPECT_EQ(label("diamonds"), "1,058");
    play(0.5);
    EXPECT_EQ(plays(), 1u);
}

TEST_F(Lottery, AsksOnlyOnceToConfirmDiamondCost) {
    open(0);
    tap(place(4));
    ASSERT_TRUE(sees(kAsks));
    picture("lottery-asks");
    tap("取消");
    play(0.5);
    EXPECT_EQ(plays(), 0u);
    tap(place(4));
    tap("确定");
    play(0.5);
    EXPECT_EQ(plays(), 1u);
    EXPECT_EQ(label("diamonds"), "980");
    slide(0, 8);
    play(1);
    for (int i = 0; i < 10 && plays() == 1; ++i) tap(engine::Point{240, 20});
    EXPECT_FALSE(sees(kAsks));
    EXPECT_EQ(plays(), 2u);
}

TEST_F(Lottery, DeductsDiamondsOnlyForPaidGames) {
    const struct {
        unsigned freePlays;
        const char* drawn;
        const char* diamonds;
    } cases[] = {{0, "free_times: 1 diamond_amount: 0 cost: 20 cards: [diamond_5] win_amount: 0", "980"},
                 {1, "free_times: 0 diamond_amount: 0 cost: 20 win_amount: 0", "1,000"}};
    open(0);
    for (const auto& c : cases) {
        setNextResult(c.drawn);
        tap(engine::Point{400, 40});
        if (sees(kAsks)) tap("确定");
        play(0.3);
        EXPECT_EQ(label("diamonds"), c.diamonds);
        picture("lottery-few-cards");
        slide(0, 8);
        play(1);
        ASSERT_TRUE(sees(kNothing)) << "all nine cards can be uncovered, even if the server sends fewer";
        tap("确定");
        play(0.5);
    }
}

TEST_F(Lottery, OffersTopUpIfDiamondsAreInsufficient) {
    setDiamonds(19);
    open(0);
    tap(place(4));
    tap("确定");
    play(0.5);
    EXPECT_EQ(plays(), 0u);
    EXPECT_TRUE(sees("钻石不足，是否前往充值？"));
}

TEST_F(Lottery, GameCanStartAgainAfterFailedRequest) {
    open(1);
    support::server().setNextError(kPlay, 5, "洗牌失败");
    tap(place(4));
    ASSERT_TRUE(sees("洗牌失败"));
    tap("取消");
    play(0.5);
    tap(place(4));
    EXPECT_EQ(plays(), 2u);
    EXPECT_EQ(label("free"), "0");
}

TEST_F(Lottery, RetryAfterLostResponseKeepsPrize) {
    open(2);
    support::server().loseNextResponse(kPlay);
    tap(place(4));
    tap("重试");
    play(0.5);
    unsigned held = 0;
    support::server().changePlayer(
        [&](const sandbox::PlayerState& state) { held = sandbox::countItems(state.player(), kDiamond); });
    EXPECT_GE(held, 1058u) << "a player's first game always wins 58 diamonds";
    EXPECT_EQ(diamonds(), held);
}

TEST_F(Lottery, LostResponseUsesOnlyOneFreeGame) {
    unsigned count = 0;
    for (const std::string decision : {"重试", "取消"}) {
        SCOPED_TRACE(decision);
        open(1);
        support::server().loseNextResponse(kPlay);
        tap(place(4));
        tap(decision);
        play(0.5);
        // The client hasn't received the response and still offers the free game. Start it again.
        if (decision == "取消") tap(place(4));
        play(0.5);
        EXPECT_EQ(label("free"), "0");
        support::server().changePlayer(
            [&](const sandbox::PlayerState& state) { EXPECT_EQ(state.lottery().count(), ++count); });
    }
}

TEST_F(Lottery, RefreshDuringGameKeepsUncoveredCards) {
    open(1);
    tap(place(4));
    slide(0, 4);
    const auto covered = [] {
        int count = 0;
        for (auto* const card : cards())
            for (auto* const sprite : all<engine::Sprite>(card))
                count += sprite->isVisible() && sprite->position() == engine::Point{31, 31} &&
                         sprite->contentSize() == engine::Size{58, 58};
        return count;
    };
    EXPECT_EQ(covered(), 4);
    change([](sandbox::Player& player) { sandbox::giveItems(player, kDiamond, 300); });  // simulates buying diamonds
    all<CardLotteryPanel>(scene<Scene>()).front()->refresh();
    EXPECT_EQ(covered(), 4);
    EXPECT_EQ(label("diamonds"), "1,300");
}

}  // namespace
