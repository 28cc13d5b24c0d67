// Tests for buying diamonds with real money: the products, the payment results, and the messages that the player sees.
#include "Contract/Game/UserData/DataSyncInput.pb.h"
#include "Contract/Game/UserData/DataSyncOutput.pb.h"
#include "Routes.h"
#include "analytics/Record.h"
#include "channel/Script.h"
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

constexpr const char* kOptions = "Payment/ChargeOptions";
constexpr const char* kSync = "UserData/DataSync";
constexpr const char* kRequested = "充值请求已提交，钻石很快就会到账。";
constexpr const char* kFailed = "充值没有成功";
constexpr const char* kCredited = "充值已到账";
constexpr unsigned kCard = 2001;

class Charge : public Popups {
protected:
    using Scene = scene::charge::Scene;

    Charge() {
        channel::script().answers.clear();  // disables automatic payment results: each test reports its own
        PluginChannel::getInstance()->loadPlugins();
        change([](sandbox::Player&) {});
    }
    void enter() {
        routes::pushCharge();
        ASSERT_TRUE(waitFor("x300"));
        play(0.5);
    }
    static std::size_t payments() {
        return std::size_t(std::count(channel::script().calls.begin(), channel::script().calls.end(), "pay"));
    }
    /// Sets the number of days that are left on the player's monthly card.
    static void setDaysLeft(unsigned days) {
        const std::int64_t until = support::kNow + days * 24 * 60 * 60;
        support::server().changePlayer([&](sandbox::PlayerState& state) { state.set_monthly_card_until(until); });
    }
    /// Makes the background sync return no changes, so that the client never receives the purchased diamonds.
    static void stopCredits() {
        support::server().setHandler<DataSyncInput, DataSyncOutput>(kSync, [](auto&, const auto&, auto&) {});
    }
    static unsigned diamonds() { return user_data::PlayerData::instance().itemQuantityForClassId(kDiamond); }
};

TEST_F(Charge, ShowsProductsWithPricesAndBonuses) {
    setDaysLeft(3);
    enter();
    picture("charge");
    EXPECT_TRUE(sees("月卡剩余 3 天"));
    EXPECT_TRUE(sees("首充双倍！"));
    EXPECT_TRUE(sees("29.90"));
    EXPECT_FALSE(sees("x0")) << "a product without bonus diamonds must not show a bonus";
    tap("VIP 特权");
    play(0.5);
    EXPECT_TRUE(sees("当前等级：VIP"));
    picture("charge-vip");
}

TEST_F(Charge, ShowsPaymentResultFromChannelSdk) {
    stopCredits();
    enter();
    const struct {
        const char* name;
        int code;  // payment result code from the channel SDK
        double after;
        const char* told;
        bool isSilentHost = false;
    } cases[] = {{"paid", 0, 1, kRequested},
                 {"paid late", 0, 100, kRequested},
                 {"failed", 1, 1, kFailed},
                 {"cancelled late", 2, 40, kFailed},
                 {"failed, message disabled", 1, 1, nullptr, true}};
    for (const auto& [name, code, after, told, isSilentHost] : cases) {
        SCOPED_TRACE(name);
        const char* const waiting = isSilentHost ? "请在渠道页面付款" : "正在充值……";
        if (isSilentHost) {
            java->setResult(kUtility, "getShowPaymentFailedNotification", "()I", 0);
            tell("getPaymentNotification", std::string(waiting));
        }
        const std::size_t before = payments(), orders = PlayerStorage::instance().queuedTransactions().size();
        const std::size_t asked = support::server().countRequests(kOptions);
        tap("29.90");
        EXPECT_EQ(payments(), before + 1);
        EXPECT_EQ(channel::script().product["Product_Price"], "29")
            << "the channel SDK receives the price without decimals";
        EXPECT_TRUE(sees(waiting));
        pass(after);
        tap(engine::Point{240, 20});
        play(0.5);
        EXPECT_EQ(sees(waiting), after < 30) << "a tap closes the waiting message only after 30 seconds";
        channel::tellPayment(code);
        EXPECT_FALSE(told && sees(told)) << "the result must not be shown during the channel SDK's callback";
        pass(0.5);
        EXPECT_FALSE(sees(waiting));
        EXPECT_EQ(told && sees(told), told != nullptr);
        EXPECT_EQ(sees(kRequested) || sees(kFailed), told != nullptr);
        EXPECT_EQ(PlayerStorage::instance().queuedTransactions().size(), orders + (code == 0));
        if (code == 0) picture("charge-requested");
        if (code == 0) tap("确定");
        play(3);
        EXPECT_EQ(support::server().countRequests(kOptions), asked + (code == 0))
            << "only a successful payment reloads the products";
    }
}

TEST_F(Charge, FailsImmediatelyWithoutPaymentPlugin) {
    PluginChannel::getInstance()->unloadPlugins();
    enter();
    tap("29.90");
    EXPECT_TRUE(waitFor(kFailed));
    EXPECT_EQ(payments(), 0u);
}

TEST_F(Charge, RejectsEarlyRenewalOfMonthlyCard) {
    stopCredits();
    const struct {
        const char* name;
        unsigned daysLeft;
        bool isOnItsWay;
        const char* told;
    } cases[] = {{"seven days left", 7, false, nullptr},
                 {"eight days left", 8, false, "月卡剩余不超过 7 天时，才能再次购买。"},
                 {"payment pending", 0, true, "上一张月卡正在到账，请稍候"}};
    for (const auto& [name, daysLeft, isOnItsWay, told] : cases) {
        SCOPED_TRACE(name);
        setDaysLeft(daysLeft);
        enter();
        if (isOnItsWay) PlayerStorage::instance().addOrderForProduct("1-1-2001", kCard, "");
        const std::size_t before = payments();
        tap("30.00");
        play(0.3);
        EXPECT_EQ(payments() - before, told ? 0u : 1u);
        EXPECT_EQ(told && sees(told), told != nullptr);
        picture(told ? "charge-refused" : "charging");
        if (told)
            tap(engine::Point{240, 20});
        else
            channel::tellPayment(1);
        play(4);
        tap(engine::Point{22, 284});
        ASSERT_TRUE(playUntil([this] { return scene<Screen>() == screen.get(); }));
    }
}

TEST_F(Charge, ReportsEachCreditedOrderInAnyScene) {
    enter();
    const unsigned before = diamonds();
    for (int payment = 0; payment < 2; ++payment) {
        tap("29.90");
        channel::tellPayment(0);
        pass(0.3);
        tap("确定");
    }
    ASSERT_TRUE(waitFor(kCredited));
    picture("charge-credited");
    EXPECT_EQ(diamonds(), before + 2 * 330);
    EXPECT_EQ(user_data::PlayerData::instance().status().vip_level(), 3u);
    const std::size_t asked = support::server().countRequests(kOptions);
    tap("确定");
    play(0.3);
    EXPECT_TRUE(sees(kCredited)) << "each credited order has its own message";
    EXPECT_EQ(support::server().countRequests(kOptions), asked);
    tap("确定");
    play(0.5);
    EXPECT_FALSE(sees(kCredited));
    EXPECT_EQ(support::server().countRequests(kOptions), asked + 1)
        << "the products are reloaded once, after the last message is closed";

    // The channel SDK reports the payment after the player has left the scene.
    tap("30.00");
    pass(31);
    tap(engine::Point{240, 20});
    play(0.5);
    tap(engine::Point{22, 284});
    ASSERT_TRUE(playUntil([this] { return scene<Screen>() == screen.get(); }));
    channel::tellPayment(0);
    play(1);
    EXPECT_EQ(diamonds(), before + 2 * 330);
    screen = nullptr;
    routes::toTown();
    ASSERT_TRUE(waitFor(kCredited));
    EXPECT_EQ(diamonds(), before + 2 * 330 + 300);
    play(0.5);
    tap("确定");
    play(1);
    EXPECT_FALSE(sees(kCredited));
}

TEST_F(Charge, CreditedMessageReplacesPendingMessage) {
    enter();
    tap("29.90");
    channel::tellPayment(0);
    pass(0.3);
    EXPECT_TRUE(sees(kRequested));
    const std::size_t asked = support::server().countRequests(kOptions);
    ASSERT_TRUE(waitFor(kCredited));
    play(0.5);
    EXPECT_FALSE(sees(kRequested));
    picture("charge-credited-meanwhile");
    tap("确定");
    play(0.5);
    EXPECT_FALSE(sees("确定"));
    EXPECT_EQ(support::server().countRequests(kOptions), asked + 1);
}

TEST_F(Charge, CreditsOnlyPaidOrdersForSameProduct) {
    enter();
    const struct {
        const char* offer;
        bool isSecondPaid;
        unsigned diamonds;
    } cases[] = {{"29.90", false, 330}, {"30.00", true, 600}};
    auto& script = channel::script();
    for (const auto& [offer, isSecondPaid, gain] : cases) {
        SCOPED_TRACE(offer);
        const unsigned before = diamonds();
        std::vector<std::string> orders;
        for (int payment = 0; payment < 2; ++payment) {
            tap(offer);
            orders.push_back(script.order);
            // The channel SDK doesn't respond. After 30 seconds, the player can close the waiting message with a tap.
            pass(31);
            tap(engine::Point{240, 20});
            play(0.5);
        }
        ASSERT_NE(orders[0], orders[1]);
        channel::tellPayment(isSecondPaid ? 0 : 2);
        script.order = orders[0];
        channel::tellPayment(0);
        ASSERT_TRUE(waitFor(kCredited));
        EXPECT_EQ(diamonds(), before + gain);
        for (play(0.5); sees(kCredited); play(1)) tap("确定");
        EXPECT_TRUE(playUntil([] { return PlayerStorage::instance().queuedTransactions().empty(); }));
    }
}

TEST_F(Charge, FirstTopUpRewardsSurviveLostResponse) {
    enter();
    tap("29.90");
    support::server().loseNextResponse(kSync);
    channel::tellPayment(0);
    pass(0.3);
    tap("确定");
    tap("VIP 特权");
    ASSERT_TRUE(waitFor(kCredited));
    play(1.5);
    EXPECT_TRUE(engine::findShownText(all<panel::vip::VipUi>(scene<Scene>()).at(0), "300"))
        << "the open VIP popup must show the 300 diamonds that are missing for VIP 3";
    sandbox::Player truth;
    support::server().changePlayer([&](sandbox::PlayerState& state) { truth = state.player(); });
    const auto& player = user_data::PlayerData::instance();
    EXPECT_EQ(diamonds(), 380u);
    EXPECT_EQ(player.status().vip_level(), truth.status().vip_level());
    EXPECT_FALSE(player.status().is_first_time_charge());
    EXPECT_EQ(player.heroes().size(), std::size_t(truth.storage().storage_hero().heroes_size()));
    EXPECT_EQ(player.acquiredSkills().size(), std::size_t(truth.storage().storage_skill().acquired_skills_size()));
    EXPECT_EQ(player.itemQuantityForClassId(17043), 3u);
}

TEST_F(Charge, CancelAfterFailedProductRequestLeavesScene) {
    support::server().setNextError(kOptions, 5, "暂停充值");
    routes::pushCharge();
    ASSERT_TRUE(waitFor("暂停充值"));
    support::server().setNextError(kOptions, 5, "暂停充值");
    tap("重试");
    ASSERT_TRUE(waitFor("暂停充值"));
    tap("取消");
    EXPECT_TRUE(playUntil([this] { return scene<Screen>() == screen.get(); }));
}

}  // namespace
