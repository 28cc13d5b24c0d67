// Tests for the monthly card: buying it, and the diamonds that the player receives each day.
#include "activity/Hub.h"
#include "channel/Simulation.h"
#include "global_data/PlayerStorage.h"
#include "scene/activity/monthly_bonus/MonthlyBonusPanel.h"
#include "scene/town/TownScene.h"
#include "third_party_platform/AnySdkPlatformSdk.h"

using namespace qorv;
using namespace scene::activity;
using monthly_bonus::MonthlyBonusPanel;

namespace {

constexpr const char *kUsePath = "UserData/MonthlyCardUse", *kNoCardText = "还没有购买月卡",
                     *kCreditedText = "充值已到账";

class MonthlyCard : public InHub {
protected:
    MonthlyCard() {
        channel::simulation().responses.clear();
        third_party_platform::PluginChannel::getInstance()->loadPlugins();
    }
    void openPanel() {
        enter();
        tap("月卡");
        play(0.6);
    }
    static std::size_t countPayments() {
        return std::size_t(std::count(channel::simulation().calls.begin(), channel::simulation().calls.end(), "pay"));
    }
    static ActionButton* claimButton() { return findNodes<ActionButton>(findPanel<MonthlyBonusPanel>())[0]; }
    static ActionButton* buyButton() { return findNodes<ActionButton>(findPanel<MonthlyBonusPanel>())[1]; }
};

TEST_F(MonthlyCard, PurchasedCardGrantsDailyDiamonds) {
    openPanel();
    EXPECT_TRUE(sees(kNoCardText));
    EXPECT_FALSE(claimButton()->isVisible());
    saveScreenshot("card-none");
    const unsigned oldDiamonds = diamonds();
    tap("购买");
    EXPECT_EQ(channel::simulation().product["Product_Price"], "30");
    channel::reportPaymentResult(0);
    playWithoutWaiting(0.3);
    tap("确定");  // closes the message about the pending payment
    ASSERT_TRUE(waitFor(kCreditedText));
    const std::size_t oldRequestCount = support::server().countRequests(kRefreshPath);
    tap("确定");
    play(1);
    EXPECT_EQ(support::server().countRequests(kRefreshPath), oldRequestCount + 1);
    EXPECT_TRUE(sees("月卡剩余 31 天"));
    EXPECT_FALSE(buyButton()->isAvailable());
    saveScreenshot("card-bought");
    EXPECT_EQ(diamonds(), oldDiamonds + 300);
    tap("领取");
    play(1);
    EXPECT_EQ(support::server().countRequests(kUsePath), 1u);
    EXPECT_EQ(diamonds(), oldDiamonds + 400);
    saveScreenshot("card-diamonds");
    tap("收下");
    play(0.5);
    EXPECT_FALSE(claimButton()->isAvailable());
    saveScreenshot("card-taken");
}

TEST_F(MonthlyCard, PaymentIsCreditedAfterLeavingTheHub) {
    openPanel();
    tap("购买");
    routes::toTown();
    ASSERT_TRUE(playUntil([] { return scene<scene::town::Scene>(); }));
    channel::reportPaymentResult(0);
    EXPECT_TRUE(waitFor(kCreditedText));
}

TEST_F(MonthlyCard, CreditedPaymentIsReportedAgainAfterSceneChange) {
    openPanel();
    tap("购买");
    channel::reportPaymentResult(0);
    ASSERT_TRUE(waitFor(kCreditedText));
    routes::toTown();
    ASSERT_TRUE(playUntil([] { return scene<scene::town::Scene>(); }));
    play(2);
    ASSERT_TRUE(sees(kCreditedText));
    tap("确定");
    play(30);
    EXPECT_FALSE(sees(kCreditedText));
}

// The response to the player's claim is lost. Before the player retries, a payment extends the card by a month. The
// retry returns the original response, whose outdated number of days must not replace the new one.
TEST_F(MonthlyCard, LateRetryKeepsRenewedCard) {
    constexpr int kSecondsPerDay = 24 * 60 * 60;
    support::server().updateTestPlayer(
        [](sandbox::PlayerState& state) { state.set_monthly_card_until(support::kNow + 5 * kSecondsPerDay); });
    openPanel();
    tap("购买");
    channel::reportPaymentResult(0);
    playWithoutWaiting(0.3);
    tap("确定");  // closes the message about the pending payment
    support::server().loseNextResponse(kUsePath);
    tap("领取");
    ASSERT_TRUE(waitFor(kCreditedText));
    play(1);
    tap("确定");
    play(1);
    tap("重试");
    play(1);
    tap("收下");
    play(1);
    saveScreenshot("card-late");
    EXPECT_TRUE(sees("月卡剩余 36 天"));
}

TEST_F(MonthlyCard, RejectsSecondPurchaseWhilePaymentIsPending) {
    openPanel();
    tap("购买");
    channel::reportPaymentResult(0);
    playWithoutWaiting(0.3);
    tap("确定");
    tap("购买");
    EXPECT_TRUE(sees("上一张月卡正在到账，请稍候"));
    EXPECT_EQ(countPayments(), 1u);
}

TEST_F(MonthlyCard, ReopenedPanelShowsNoOldPaymentMessage) {
    openPanel();
    tap("购买");
    findPanel<monthly_bonus::MonthlyBonusUi>()->closeWithReason(0);
    play(0.6);
    channel::reportPaymentResult(0);
    ASSERT_TRUE(waitFor(kCreditedText));
    tap("确定");
    play(1);
    tap("月卡");
    play(0.6);
    EXPECT_TRUE(sees("月卡剩余 31 天"));
    EXPECT_FALSE(sees("确定"));
}

TEST_F(MonthlyCard, ButtonsAndPricesMatchCardStatus) {
    const struct {
        const char* status;
        const char* daysText;
        bool canClaim, canBuy, startsPayment;
        const char *price, *totalDiamonds;
    } cases[] = {
        {"left_days: 0 is_avaliable_today: false charge_option { pay_id: 1 price: 29.9 daily_diamond: 100 }",
         kNoCardText, false, true, true, "29.9", "3100"},
        {"left_days: 7 is_avaliable_today: true charge_option { pay_id: 1 price: 128 daily_diamond: 1000 left_days: 9 "
         "}",
         "月卡剩余 7 天", true, true, false, "128", "31000"},
        {"left_days: 8 is_avaliable_today: false", "月卡剩余 8 天", false, false, false, "0", "0"},
        {"left_days: 0 is_avaliable_today: false", kNoCardText, false, true, false, "0", "0"},
    };
    int caseIndex = 0;
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.status);
        setRefreshResponse(std::string("activity_ids: 95009 monthly_card_status { ") + testCase.status + " }");
        openPanel();
        saveScreenshot("card-" + std::to_string(caseIndex));
        EXPECT_TRUE(sees(testCase.daysText));
        EXPECT_EQ(claimButton()->isAvailable(), testCase.canClaim);
        EXPECT_EQ(buyButton()->isAvailable(), testCase.canBuy);
        const auto labels = findNodes<control::LabelAtlasWithKerning>(findPanel<MonthlyBonusPanel>());
        const auto showsNumber = [&](const char* text) {
            return std::any_of(labels.begin(), labels.end(), [&](auto* label) { return label->text() == text; });
        };
        EXPECT_TRUE(showsNumber(testCase.price));
        EXPECT_TRUE(showsNumber(testCase.totalDiamonds));
        ++caseIndex;
        const std::size_t oldPaymentCount = countPayments();
        if (testCase.canBuy) tap("购买");
        EXPECT_EQ(countPayments() - oldPaymentCount, testCase.startsPayment);
        if (!testCase.startsPayment) continue;
        channel::reportPaymentResult(1);
        play(1);
        EXPECT_FALSE(sees("充值没有成功")) << "this panel doesn't report failed payments";
    }
}

}  // namespace
