// Tests for recruiting heroes through lottery draws: the shop's card for each type of draw, and the popup that shows
// the result.
#include "Contract/Game/Server/BarPolicyInput.pb.h"
#include "Contract/Game/Server/BarPolicyOutput.pb.h"
#include "Contract/Game/UserData/HeroDrawInput.pb.h"
#include "Contract/Game/UserData/HeroDrawNewOutput.pb.h"
#include "Entity/Game/UserData/HeroDrawData.pb.h"
#include "scene/reward_list/RewardListScene.h"
#include "scene/town/TownScene.h"
#include "shop/Shop.h"

using namespace qorv;
using namespace scene::shop;
using pb::contract::game::user_data::HeroDrawInput;

namespace {

constexpr const char* kPoliciesPath = "UserData/BarPolicy";
constexpr const char* kDrawPath = "UserData/HeroDrawNew";

class Draw : public InShop {
protected:
    static constexpr engine::Point kBackButton{22, 284};
    static constexpr engine::Point kWarriorCard{72, 26}, kEliteCard{184, 26}, kKingCard{296, 26},
        kTenDrawsCard{408, 26};

    static unsigned diamonds() { return user_data::PlayerData::instance().itemQuantityForClassId(kDiamond); }
    static int lastDrawType() { return support::server().lastRequest<HeroDrawInput>(kDrawPath).data().type(); }
    static bool isDrawing() { return !findNodes<DrawingCardUi>(scene<Scene>()).empty(); }
};

TEST_F(Draw, FirstDrawIsFreeThenCountdownStarts) {
    setCoinsAndDiamonds(0, 30);
    enter();
    saveScreenshot("cards");
    EXPECT_TRUE(sees("免费"));
    tap(kWarriorCard);
    play(0.7);
    saveScreenshot("drawing");
    ASSERT_TRUE(waitFor("查看英雄"));
    play(1);
    saveScreenshot("drawn");
    EXPECT_EQ(diamonds(), 30u);
    tap("收下");
    play(1);
    saveScreenshot("cards-after");
    EXPECT_TRUE(sees("后免费"));

    tap(kWarriorCard);  // not free yet, so this draw costs diamonds
    ASSERT_TRUE(waitFor("收下"));
    play(1);
    tap("收下");
    play(1);
    EXPECT_EQ(diamonds(), 10u);
    EXPECT_TRUE(sees("10"));
    tap(kWarriorCard);
    EXPECT_TRUE(sees("钻石不足"));
    EXPECT_EQ(support::server().countRequests(kDrawPath), 2u);
}

TEST_F(Draw, ChargesPriceShownOnCard) {
    const struct {
        const char* policy;
        unsigned diamonds;
        const char* cardText;
        bool startsDraw;
        double secondsBeforeTap = 0.5;
    } cases[] = {
        {"draw_type: WARRIOR left_times: 2 limit_times: 3 left_seconds: 0 cost: 88", 0, "免费", true},
        {"draw_type: WARRIOR left_times: 0 limit_times: 3 left_seconds: 0 cost: 88", 87, "免费次数已用完", false},
        {"draw_type: WARRIOR left_times: 0 limit_times: 3 left_seconds: 0 cost: 88", 88, "88", true},
        {"draw_type: WARRIOR left_times: 1 limit_times: 3 left_seconds: 3725 cost: 88", 87, "01:02:0", false},
        {"draw_type: WARRIOR left_times: 0 limit_times: 3 left_seconds: 2 cost: 88", 87, "免费次数已用完", false, 4},
        // The response only contains the price of the elite card, so a tap on the warrior card has no effect.
        {"draw_type: ELITE left_times: 1 limit_times: 3 left_seconds: 0 cost: 88", 1000, "免费", false},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.policy);
        setCoinsAndDiamonds(0, testCase.diamonds);
        support::server()
            .setHandler<pb::contract::game::server::BarPolicyInput, pb::contract::game::server::BarPolicyOutput>(
                kPoliciesPath, [policy = testCase.policy](sandbox::CallContext&, const auto&, auto& output) {
                    *output.mutable_data()->add_policy_data() =
                        support::parseText<pb::entity::game::server::BarPolicy>(policy);
                });
        screen = nullptr;
        engine::Director::instance().replace(createNode<Scene>(scene::Ident::kTown, kHeroCards));
        play(testCase.secondsBeforeTap);
        EXPECT_TRUE(sees(testCase.cardText));
        const auto caseIndex = &testCase - cases;
        saveScreenshot("card-" + std::to_string(caseIndex));
        // This test only checks whether the client requests a draw, so the server refuses it.
        support::server().setNextError(kDrawPath, 9, "服务器正忙");
        tap(kWarriorCard);
        play(3);
        EXPECT_EQ(sees("服务器正忙"), testCase.startsDraw);
    }
}

TEST_F(Draw, OlderPricesDoNotReplaceThoseOfDraw) {
    setCoinsAndDiamonds(0, 1000);
    enter();
    support::server().holdRequests(kPoliciesPath);
    constexpr int kSecondsPerDay = 24 * 60 * 60;
    support::setDeviceClock(support::kNow + kSecondsPerDay);  // reloads the prices
    playWithoutWaiting(1.5);
    tapInstantly(kWarriorCard);
    playWithoutWaiting(0.5);
    support::server().releaseRequests(kPoliciesPath);
    ASSERT_TRUE(waitFor("收下"));
    play(1);
    tap("收下");
    play(1);
    EXPECT_TRUE(sees("后免费"));
}

TEST_F(Draw, CountdownContinuesBehindAnotherScene) {
    setCoinsAndDiamonds(0, 0);
    enter();
    tap(kWarriorCard);
    ASSERT_TRUE(waitFor("收下"));
    play(1);
    tap("收下");
    play(1);
    EXPECT_TRUE(sees("后免费"));
    engine::Director::instance().push(createNode<Screen>());
    for (int second = 0; second < 600; ++second) engine::Director::instance().step(1);
    engine::Director::instance().pop();
    play(1);
    EXPECT_FALSE(sees("后免费"));
    saveScreenshot("free-again");
}

TEST_F(Draw, TenDrawsOpenRewardList) {
    setCoinsAndDiamonds(0, 2520);
    enter();
    tap(kTenDrawsCard);
    ASSERT_TRUE(playUntil([] { return scene<qorv::scene::reward_list::Scene>() != nullptr; }));
    play(0.6);
    saveScreenshot("ten");
    EXPECT_EQ(lastDrawType(), pb::entity::game::user_data::TEN);
    tap("确定");
    play(1);
    ASSERT_TRUE(scene<Scene>());
    EXPECT_EQ(diamonds(), 0u);
    saveScreenshot("after-ten");
}

TEST_F(Draw, WaitsForAnimationAndServerResponse) {
    enter();
    support::server().holdRequests(kDrawPath);
    tapInstantly(kWarriorCard);
    tapInstantly(kEliteCard);
    playWithoutWaiting(1);
    EXPECT_FALSE(sees("正在召集英雄……")) << "the card animation is still running";
    playWithoutWaiting(2);
    EXPECT_TRUE(sees("正在召集英雄……"));
    support::server().setNextError(kDrawPath, 9, "服务器正忙");
    support::server().releaseRequests(kDrawPath);
    ASSERT_TRUE(waitFor("服务器正忙"));
    EXPECT_EQ(support::server().countRequests(kDrawPath), 1u) << "a touch on a second card must not start another draw";
    tap("取消");
    play(1);
    EXPECT_FALSE(isDrawing());
    EXPECT_TRUE(sees("免费")) << "a refused draw doesn't use up the free draw";
}

// The first draw is free, but its request fails. The retry must not draw a second hero, which would cost 280 diamonds.
TEST_F(Draw, RetryAfterLostResponseDrawsOnce) {
    for (const bool isResponseLost : {true, false}) {  // false: the request fails before the server handles it
        for (const std::string button : {"重试", "取消"}) {
            SCOPED_TRACE(button + (isResponseLost ? " after a lost response" : " after a lost request"));
            support::server().updateTestPlayer([](sandbox::PlayerState& state) { state.clear_hero_draws(); });
            setCoinsAndDiamonds(0, 1000);
            enter();
            if (isResponseLost)
                support::server().loseNextResponse(kDrawPath);
            else
                support::server().cutNextResponse(kDrawPath);
            tap(kKingCard);
            ASSERT_TRUE(waitFor("重试"));
            play(0.5);
            tap(button);
            play(1);
            // If the draw was cancelled before the server handled it, draw again. The new draw must still be free.
            if (button == "取消" && !isResponseLost) tap(kKingCard);
            ASSERT_TRUE(waitFor("收下"));
            EXPECT_EQ(diamonds(), 1000u);
            support::server().updateTestPlayer([](const sandbox::PlayerState& state) {
                EXPECT_EQ(sandbox::countItems(state.player(), kDiamond), 1000u);
                EXPECT_EQ(state.hero_draws().count(), 1u);
            });
            const auto price = findNodes<DrawCardPanel>(scene<Scene>())
                                   .front()
                                   ->currentPriceForDraw(pb::entity::game::user_data::KING);
            EXPECT_EQ(price, 280u) << "the card shows the price of the next draw";
        }
    }
}

TEST_F(Draw, RequiresLoginIfItsOutcomeIsUnknown) {
    setCoinsAndDiamonds(0, 10000);
    enter();
    // Lose the responses to the draw and to its cancellation.
    for (int i = 0; i < 2; ++i) support::server().loseNextResponse(kDrawPath);
    tap(kTenDrawsCard);
    cancelFailedCall();
    ASSERT_TRUE(scene<Scene>());
    tap(kTenDrawsCard);
    EXPECT_TRUE(waitFor("登录"));
    EXPECT_EQ(support::server().countRequests(kDrawPath), 2u);
}

// The server refuses the repeated draw, for example because it is restarting. The player must still receive the heroes
// from the first draw.
TEST_F(Draw, ChargesOnceAlthoughRetryIsRefused) {
    setCoinsAndDiamonds(0, 10000);
    enter();
    support::server().loseNextResponse(kDrawPath);
    tap(kTenDrawsCard);
    ASSERT_TRUE(waitFor("重试"));
    play(0.5);
    support::server().setNextError(kDrawPath, 9, "服务器正忙");
    tap("重试");
    ASSERT_TRUE(waitFor("服务器正忙"));
    cancelFailedCall();
    ASSERT_TRUE(playUntil([] { return scene<scene::reward_list::Scene>() != nullptr; }));
    EXPECT_EQ(diamonds(), 10000u - 2520);
}

TEST_F(Draw, TapOnPortraitShowsHeroDetails) {
    enter();
    constexpr engine::Point kPortrait{384, 175};
    tap(kPortrait);
    play(0.6);
    saveScreenshot("hero-of-ten");
    EXPECT_EQ(findNodes<panel::gallery::HeroDetailUi>(scene<Scene>()).size(), 1u);
}

TEST_F(Draw, ReturnsToTownIfCardsFailToLoad) {
    support::server().setNextError(kPoliciesPath, 9, "服务器正忙");
    enter();
    tap("取消");
    EXPECT_TRUE(playUntil([] { return scene<qorv::scene::town::Scene>() != nullptr; }));
}

TEST_F(Draw, TutorialDrawIsFreeOnEveryCard) {
    setCoinsAndDiamonds(0, 0);
    enter<SceneWithTutorial>();
    ASSERT_TRUE(waitFor("这一次不花钻石"));
    play(0.5);
    saveScreenshot("lesson-18");
    tap("充值");
    play(0.3);
    EXPECT_TRUE(scene<SceneWithTutorial>());
    support::server().loseNextResponse(kDrawPath);  // the retry must succeed, although this draw is only possible once
    tap(kKingCard);
    ASSERT_TRUE(waitFor("重试"));
    play(0.5);
    tap("重试");
    ASSERT_TRUE(waitFor("一位英雄响应了你的召集"));
    play(0.5);
    saveScreenshot("lesson-19");
    EXPECT_EQ(lastDrawType(), pb::entity::game::user_data::NEWBIE);
    tap("收下");
    ASSERT_TRUE(waitFor("新伙伴在等你的命令"));
    play(0.5);
    saveScreenshot("lesson-20");
    const engine::Weak<SceneWithTutorial> shop = scene<SceneWithTutorial>();
    tap(kBackButton);
    EXPECT_TRUE(waitFor("让新伙伴上阵"));
    EXPECT_FALSE(shop.lock()) << "the shop scene must be released after the player leaves it";
}

TEST_F(Draw, TutorialEndsIfDrawReturnsNoHero) {
    enter<SceneWithTutorial>();
    ASSERT_TRUE(waitFor("这一次不花钻石"));
    play(0.5);
    support::server().setNextResponse(kDrawPath, pb::contract::game::user_data::HeroDrawNewOutput());
    tap(kEliteCard);
    ASSERT_TRUE(playUntil([] { return !isDrawing(); }));
    play(1);
    EXPECT_FALSE(sees("这一次不花钻石"));
    tap(kBackButton);
    EXPECT_TRUE(playUntil([] { return scene<qorv::scene::town::Scene>() != nullptr; }));
}

TEST_F(Draw, SummonsItemDrawsHero) {
    constexpr unsigned kRecruitToken = 17043;
    changePlayer([](sandbox::Player& player) { sandbox::giveItems(player, kRecruitToken, 1); });
    const engine::Ref<DrawingCardPanel> panel = createNode<DrawingCardPanel>();
    panel->useItem(kRecruitToken);
    startOpeningPopup(panel);
    ASSERT_TRUE(playUntil([this] { return closeReason == DrawingCardPanel::kFinished; }));
    EXPECT_EQ(panel->loots()->size(), 1);
    EXPECT_FALSE(panel->barPolicyData());
    EXPECT_EQ(user_data::PlayerData::instance().itemQuantityForClassId(kRecruitToken), 0u);
}

}  // namespace
