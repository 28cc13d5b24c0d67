// Tests for buying diamonds with real money: the products, the payment results, and the messages that the player sees.
#include "Contract/Game/UserData/DataSyncInput.pb.h"
#include "Contract/Game/UserData/DataSyncOutput.pb.h"
#include "Routes.h"
#include "analytics/Record.h"
#include "channel/Simulation.h"
#include "global_data/PlayerStorage.h"
#include "panel/vip/VipPanel.h"
#include "panels/Popups.h"
#include "scene/charge/ChargeScene.h"
#include "scene/town/TownScene.h"
#include "third_party_platform/AnySdkPlatformSdk.h"

using namespace qorv;
using global_data::PlayerStorage;
using pb::contract::game::user_data::DataSyncInput;
using pb::contract::game::user_data::DataSyncOutput;
using third_party_platform::PluginChannel;

namespace {

constexpr const char* kOptionsPath = "Payment/ChargeOptions";
constexpr const char* kSyncPath = "UserData/DataSync";
constexpr const char* kSubmittedText = "充值请求已提交，钻石很快就会到账。";
constexpr const char* kFailedText = "充值没有成功";
constexpr const char* kCreditedText = "充值已到账";
constexpr unsigned kMonthlyCard = 2001;
constexpr engine::Point kBackButton{22, 284}, kOutsidePopup{240, 20};

class Charge : public Popups {
protected:
    using Scene = scene::charge::Scene;

    Charge() {
        channel::simulation().responses.clear();  // disables automatic payment results: each test reports its own
        PluginChannel::getInstance()->loadPlugins();
        changePlayer([](sandbox::Player&) {});
    }
    void enter() {
        routes::pushChargeScene();
        ASSERT_TRUE(waitFor("x300"));
        play(0.5);
    }
    static std::size_t countPayments() {
        return std::size_t(std::count(channel::simulation().calls.begin(), channel::simulation().calls.end(), "pay"));
    }
    /// Sets the number of days left on the player's monthly card.
    static void setDaysLeft(unsigned days) {
        const std::int64_t expiresAt = support::kNow + days * 24 * 60 * 60;
        support::server().updateTestPlayer(
            [&](sandbox::PlayerState& state) { state.set_monthly_card_until(expiresAt); });
    }
    /// Makes the background sync return no changes, so that the client never receives the purchased diamonds.
    static void stopCreditingPayments() {
        support::server().setHandler<DataSyncInput, DataSyncOutput>(kSyncPath, [](auto&, const auto&, auto&) {});
    }
    static unsigned diamonds() { return user_data::PlayerData::instance().itemQuantityForClassId(kDiamond); }
};

TEST_F(Charge, ShowsProductsWithPricesAndBonuses) {
    setDaysLeft(3);
    enter();
    saveScreenshot("charge");
    EXPECT_TRUE(sees("月卡剩余 3 天"));
    EXPECT_TRUE(sees("首充双倍！"));
    EXPECT_TRUE(sees("29.90"));
    EXPECT_FALSE(sees("x0")) << "a product without bonus diamonds must not show a bonus";
    tap("VIP 特权");
    play(0.5);
    EXPECT_TRUE(sees("当前等级：VIP"));
    saveScreenshot("charge-vip");
}

TEST_F(Charge, ShowsPaymentResultFromChannelSdk) {
    stopCreditingPayments();
    enter();
    const struct {
        const char* name;
        int resultCode;  // from the channel SDK (the app store's payment library); 0 means that the payment succeeded
        double secondsUntilResult;
        const char* resultText;
        bool isFailureHidden = false;
    } cases[] = {{"paid", 0, 1, kSubmittedText},
                 {"paid late", 0, 100, kSubmittedText},
                 {"failed", 1, 1, kFailedText},
                 {"cancelled late", 2, 40, kFailedText},
                 {"failed, message disabled", 1, 1, nullptr, true}};
    for (const auto& [name, resultCode, secondsUntilResult, resultText, isFailureHidden] : cases) {
        SCOPED_TRACE(name);
        const bool isPaid = resultCode == 0;
        const char* const waitingText = isFailureHidden ? "请在渠道页面付款" : "正在充值……";
        if (isFailureHidden) {
            java->setResult(kUtilityClass, "getShowPaymentFailedNotification", "()I", 0);
            setJavaResult("getPaymentNotification", std::string(waitingText));
        }
        const std::size_t oldPaymentCount = countPayments();
        const std::size_t oldOrderCount = PlayerStorage::instance().queuedTransactions().size();
        const std::size_t oldRequestCount = support::server().countRequests(kOptionsPath);
        tap("29.90");
        EXPECT_EQ(countPayments(), oldPaymentCount + 1);
        EXPECT_EQ(channel::simulation().product["Product_Price"], "29")
            << "the channel SDK receives the price without decimals";
        EXPECT_TRUE(sees(waitingText));
        playWithoutWaiting(secondsUntilResult);
        tap(kOutsidePopup);
        play(0.5);
        EXPECT_EQ(sees(waitingText), secondsUntilResult < 30)
            << "a tap closes the waiting message only after 30 seconds";
        channel::reportPaymentResult(resultCode);
        const bool isShownTooEarly = resultText && sees(resultText);
        EXPECT_FALSE(isShownTooEarly) << "the result must not be shown during the channel SDK's callback";
        playWithoutWaiting(0.5);
        EXPECT_FALSE(sees(waitingText));
        EXPECT_EQ(resultText && sees(resultText), resultText != nullptr);
        EXPECT_EQ(sees(kSubmittedText) || sees(kFailedText), resultText != nullptr);
        EXPECT_EQ(PlayerStorage::instance().queuedTransactions().size(), oldOrderCount + isPaid);
        if (isPaid) saveScreenshot("charge-requested");
        if (isPaid) tap("确定");
        play(3);
        EXPECT_EQ(support::server().countRequests(kOptionsPath), oldRequestCount + isPaid)
            << "only a successful payment reloads the products";
    }
}

TEST_F(Charge, FailsImmediatelyWithoutPaymentPlugin) {
    PluginChannel::getInstance()->unloadPlugins();
    enter();
    tap("29.90");
    EXPECT_TRUE(waitFor(kFailedText));
    EXPECT_EQ(countPayments(), 0u);
}

TEST_F(Charge, RejectsEarlyRenewalOfMonthlyCard) {
    stopCreditingPayments();
    const struct {
        const char* name;
        unsigned daysLeft;
        bool isPaymentPending;
        const char* refusalText;
    } cases[] = {{"seven days left", 7, false, nullptr},
                 {"eight days left", 8, false, "月卡剩余不超过 7 天时，才能再次购买。"},
                 {"payment pending", 0, true, "上一张月卡正在到账，请稍候"}};
    for (const auto& [name, daysLeft, isPaymentPending, refusalText] : cases) {
        SCOPED_TRACE(name);
        setDaysLeft(daysLeft);
        enter();
        if (isPaymentPending) PlayerStorage::instance().addOrderForProduct("1-1-2001", kMonthlyCard, "");
        const std::size_t oldPaymentCount = countPayments();
        tap("30.00");
        play(0.3);
        EXPECT_EQ(countPayments() - oldPaymentCount, refusalText ? 0u : 1u);
        EXPECT_EQ(refusalText && sees(refusalText), refusalText != nullptr);
        saveScreenshot(refusalText ? "charge-refused" : "charging");
        if (refusalText)
            tap(kOutsidePopup);
        else
            channel::reportPaymentResult(1);
        play(4);
        tap(kBackButton);
        ASSERT_TRUE(playUntil([this] { return scene<Screen>() == screen.get(); }));
    }
}

TEST_F(Charge, ReportsEachCreditedOrderInAnyScene) {
    enter();
    constexpr unsigned kProductDiamonds = 330, kCardDiamonds = 300;
    const unsigned oldDiamonds = diamonds();
    for (int payment = 0; payment < 2; ++payment) {
        tap("29.90");
        channel::reportPaymentResult(0);
        playWithoutWaiting(0.3);
        tap("确定");
    }
    ASSERT_TRUE(waitFor(kCreditedText));
    saveScreenshot("charge-credited");
    EXPECT_EQ(diamonds(), oldDiamonds + 2 * kProductDiamonds);
    EXPECT_EQ(user_data::PlayerData::instance().status().vip_level(), 3u);
    const std::size_t oldRequestCount = support::server().countRequests(kOptionsPath);
    tap("确定");
    play(0.3);
    EXPECT_TRUE(sees(kCreditedText)) << "each credited order has its own message";
    EXPECT_EQ(support::server().countRequests(kOptionsPath), oldRequestCount);
    tap("确定");
    play(0.5);
    EXPECT_FALSE(sees(kCreditedText));
    EXPECT_EQ(support::server().countRequests(kOptionsPath), oldRequestCount + 1)
        << "the products are reloaded once, after the last message is closed";

    // The payment result arrives after the player has left the scene.
    tap("30.00");
    playWithoutWaiting(31);
    tap(kOutsidePopup);
    play(0.5);
    tap(kBackButton);
    ASSERT_TRUE(playUntil([this] { return scene<Screen>() == screen.get(); }));
    channel::reportPaymentResult(0);
    play(1);
    EXPECT_EQ(diamonds(), oldDiamonds + 2 * kProductDiamonds);
    screen = nullptr;
    routes::toTown();
    ASSERT_TRUE(waitFor(kCreditedText));
    EXPECT_EQ(diamonds(), oldDiamonds + 2 * kProductDiamonds + kCardDiamonds);
    play(0.5);
    tap("确定");
    play(1);
    EXPECT_FALSE(sees(kCreditedText));
}

TEST_F(Charge, CreditedMessageReplacesPendingMessage) {
    enter();
    tap("29.90");
    channel::reportPaymentResult(0);
    playWithoutWaiting(0.3);
    EXPECT_TRUE(sees(kSubmittedText));
    const std::size_t oldRequestCount = support::server().countRequests(kOptionsPath);
    ASSERT_TRUE(waitFor(kCreditedText));
    play(0.5);
    EXPECT_FALSE(sees(kSubmittedText));
    saveScreenshot("charge-credited-meanwhile");
    tap("确定");
    play(0.5);
    EXPECT_FALSE(sees("确定"));
    EXPECT_EQ(support::server().countRequests(kOptionsPath), oldRequestCount + 1);
}

TEST_F(Charge, CreditsOnlyPaidOrdersForSameProduct) {
    enter();
    const struct {
        const char* price;
        bool isSecondPaid;
        unsigned creditedDiamonds;
    } cases[] = {{"29.90", false, 330}, {"30.00", true, 600}};
    auto& simulation = channel::simulation();
    for (const auto& [price, isSecondPaid, creditedDiamonds] : cases) {
        SCOPED_TRACE(price);
        const unsigned oldDiamonds = diamonds();
        std::vector<std::string> orders;
        for (int payment = 0; payment < 2; ++payment) {
            tap(price);
            orders.push_back(simulation.order);
            // No payment result arrives. After 30 seconds, the player can close the waiting message with a tap.
            playWithoutWaiting(31);
            tap(kOutsidePopup);
            play(0.5);
        }
        ASSERT_NE(orders[0], orders[1]);
        constexpr int kPaid = 0, kCancelled = 2;
        channel::reportPaymentResult(isSecondPaid ? kPaid : kCancelled);
        simulation.order = orders[0];
        channel::reportPaymentResult(kPaid);
        ASSERT_TRUE(waitFor(kCreditedText));
        EXPECT_EQ(diamonds(), oldDiamonds + creditedDiamonds);
        for (play(0.5); sees(kCreditedText); play(1)) tap("确定");
        EXPECT_TRUE(playUntil([] { return PlayerStorage::instance().queuedTransactions().empty(); }));
    }
}

TEST_F(Charge, FirstTopUpRewardsSurviveLostResponse) {
    enter();
    tap("29.90");
    support::server().loseNextResponse(kSyncPath);
    channel::reportPaymentResult(0);
    playWithoutWaiting(0.3);
    tap("确定");
    tap("VIP 特权");
    ASSERT_TRUE(waitFor(kCreditedText));
    play(1.5);
    EXPECT_TRUE(engine::findVisibleLabel(findNodes<panel::vip::VipUi>(scene<Scene>()).at(0), "300"))
        << "the open VIP popup must show the 300 diamonds that are missing for VIP 3";
    sandbox::Player playerOnServer;
    support::server().updateTestPlayer([&](sandbox::PlayerState& state) { playerOnServer = state.player(); });
    const auto& player = user_data::PlayerData::instance();
    EXPECT_EQ(diamonds(), 380u);
    EXPECT_EQ(player.status().vip_level(), playerOnServer.status().vip_level());
    EXPECT_FALSE(player.status().is_first_time_charge());
    EXPECT_EQ(player.heroes().size(), std::size_t(playerOnServer.storage().storage_hero().heroes_size()));
    EXPECT_EQ(player.acquiredSkills().size(),
              std::size_t(playerOnServer.storage().storage_skill().acquired_skills_size()));
    EXPECT_EQ(player.itemQuantityForClassId(17043), 3u);
}

TEST_F(Charge, CancelAfterFailedProductRequestLeavesScene) {
    support::server().setNextError(kOptionsPath, 5, "暂停充值");
    routes::pushChargeScene();
    ASSERT_TRUE(waitFor("暂停充值"));
    support::server().setNextError(kOptionsPath, 5, "暂停充值");
    tap("重试");
    ASSERT_TRUE(waitFor("暂停充值"));
    tap("取消");
    EXPECT_TRUE(playUntil([this] { return scene<Screen>() == screen.get(); }));
}

}  // namespace
