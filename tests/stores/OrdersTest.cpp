// Tests for purchases with real money: the payment in the channel SDK, and the server's confirmation of the order.
#include <random>

#include "Stores.h"
#include "analytics/Record.h"
#include "channel/Script.h"
#include "engine/Director.h"
#include "third_party_platform/AnySdkPlatformSdk.h"

using global_data::Login;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using third_party_platform::PluginChannel;

namespace {

class Orders : public Stores {
protected:
    Orders() {
        channel::script().answers.clear();  // disables automatic payment results: the tests report their own
        PluginChannel::getInstance()->loadPlugins();
        storeChargeOptions();
    }

    /// Starts a payment. The returned optional is empty until the client reports the result.
    std::shared_ptr<std::optional<bool>> pay(std::uint32_t payId) {
        auto answer = std::make_shared<std::optional<bool>>();
        platform.pay(payId, "iap", 6, "钻石", "一袋钻石", [answer](bool ok) { *answer = ok; });
        return answer;
    }
    static std::string lastAnalyticsCall() { return analytics::calls().empty() ? "" : analytics::calls().back(); }

    third_party_platform::PlatformSdk& platform = *third_party_platform::sharedPlatformSdk();
};

TEST_F(Orders, ChannelCodeDecidesPaymentResult) {
    const struct {
        int code;
        std::optional<bool> answer;
    } cases[] = {{0, true},  {7, true},         {1, false},        {2, false},       {3, false},
                 {4, false}, {5, std::nullopt}, {6, std::nullopt}, {8, std::nullopt}};
    std::size_t orders = 0;
    for (const auto& [code, expected] : cases) {
        SCOPED_TRACE(code);
        analytics::forgetCalls();
        const auto answer = pay(kDiamonds);
        channel::tellPayment(code);
        EXPECT_EQ(*answer, expected);
        if (expected == true) ++orders;
        EXPECT_THAT(queuedOrders(), SizeIs(orders));
        if (expected == true)
            EXPECT_EQ(lastAnalyticsCall(), "onChargeRequest " + queuedOrders().back() + " 3 6 CNY 66 Kestovia");
        else
            EXPECT_THAT(analytics::calls(), IsEmpty());
    }
    EXPECT_EQ(channel::script().product, (std::map<std::string, std::string>{{"Product_Id", "3"},
                                                                             {"Product_Price", "6"},
                                                                             {"Product_Name", "钻石"},
                                                                             {"Server_Id", "1"},
                                                                             {"Product_Count", "1"},
                                                                             {"Role_Id", "1001"},
                                                                             {"Role_Name", "赫克托耳"},
                                                                             {"Role_Grade", "12"}}));
}

TEST_F(Orders, InvalidPriceIsReportedAsZero) {
    pay(kMonthlyCard);
    channel::script().product["Product_Price"] = "6 yuan";
    channel::tellPayment(0);
    ASSERT_THAT(queuedOrders(), SizeIs(1));
    EXPECT_EQ(lastAnalyticsCall(), "onChargeRequest " + queuedOrders()[0] + " 30 0 CNY 0 Kestovia");
}

TEST_F(Orders, LatePaymentResultGoesToPayer) {
    pay(kMonthlyCard);
    PlayerStorage::instance();
    logIn(2, 2002);  // `PlayerStorage` still contains the first player's data
    channel::tellPayment(0);
    EXPECT_THAT(queuedOrders(), IsEmpty());
    logIn(1, 1001);
    EXPECT_THAT(queuedOrders(), SizeIs(1));
    EXPECT_TRUE(PlayerStorage::instance().singleOrderExists(kMonthlyCard))
        << "the product type must come from the payer's server";

    // Some channels report the payment without a valid server or player.
    std::size_t orders = 1;
    for (const auto& [server, role] :
         {std::pair("", ""), {"2", ""}, {"", "2002"}, {"2", "0"}, {"4294967298", "2002"}, {"2", "x"}}) {
        // The report may also arrive before a player has entered a server.
        for (const Login& now : {Login{2, 2002}, Login{2, 0}, Login{}}) {
            logIn(1, 1001);
            pay(kDiamonds);
            logIn(now.serverId, now.playerId);
            channel::script().product = {{"Product_Id", "3"}, {"Server_Id", server}, {"Role_Id", role}};
            channel::tellPayment(0);
            logIn(1, 1001);
            EXPECT_THAT(queuedOrders(), SizeIs(++orders)) << server << "-" << role;
        }
    }
}

TEST_F(Orders, EarlierPaymentResultDoesNotFinishLaterPayment) {
    for (const auto& [player, offer] : {std::pair(Login{2, 2002}, kDiamonds), {Login{1, 1001}, kMonthlyCard}}) {
        SCOPED_TRACE(player.playerId);
        logIn(1, 1001);
        pay(kDiamonds);
        const auto first = channel::script().product;
        logIn(player.serverId, player.playerId);
        const auto answer = pay(offer);
        const auto second = std::exchange(channel::script().product, first);
        for (const int code : {2, 0}) {
            channel::tellPayment(code);
            EXPECT_EQ(*answer, std::nullopt);
        }
        EXPECT_FALSE(PlayerStorage::instance().singleOrderExists(kMonthlyCard));
        channel::script().product = second;
        channel::tellPayment(2);
        EXPECT_EQ(*answer, false);
    }
}

TEST_F(Orders, TwoLatePaymentsCreateTwoOrders) {
    std::size_t orders = 0;
    for (const std::uint32_t second : {kMonthlyCard, kDiamonds}) {
        pay(kDiamonds);
        const auto first = channel::script().product;
        pay(second);
        for (const auto& product : {first, channel::script().product}) {
            channel::script().product = product;
            channel::tellPayment(0);
            channel::tellPayment(5);  // this code means that the payment isn't finished yet
        }
        EXPECT_THAT(queuedOrders(), SizeIs(orders += 2));
        EXPECT_TRUE(PlayerStorage::instance().singleOrderExists(kMonthlyCard));
    }
}

// The channel reports a payment from an earlier run of the game, together with the ID of the newest order. The newest
// order must not be lost.
TEST_F(Orders, OrderIdReportedWithOtherPaymentIsKept) {
    auto& script = channel::script();
    script.numbersAtOnce = false;
    logIn(2, 2002);
    pay(kDiamonds);
    const auto own = script.product;
    const std::string order = script.newestOrder = script.order;
    script.product = {{"Product_Id", "30"}, {"Server_Id", "1"}, {"Role_Id", "1001"}};
    channel::tellPayment(0);
    pay(kDiamonds);
    script.newestOrder = script.order;
    script.product = own;
    channel::tellPayment(0);
    EXPECT_THAT(queuedOrders(), testing::Contains(order));
}

TEST_F(Orders, UnrequestedPaymentGoesToNextPlayer) {
    logIn(0, 0);
    // A gift from the channel: the client didn't request this payment, and the report doesn't contain a player.
    channel::script().product = {{"Product_Id", std::to_string(kMonthlyCard)}};
    channel::tellPayment(0);
    logIn(1, 0);
    EXPECT_THAT(queuedOrders(), IsEmpty());
    for (int start = 0; start < 2; ++start) {
        logIn(1, 1001);
        EXPECT_THAT(queuedOrders(), SizeIs(1));
        EXPECT_TRUE(PlayerStorage::instance().singleOrderExists(kMonthlyCard));
        logIn(2, 2002);
        EXPECT_THAT(queuedOrders(), IsEmpty());
    }
}

TEST_F(Orders, TemporaryReadErrorKeepsUnassignedOrders) {
    logIn(0, 0);
    channel::script().product = {{"Product_Id", std::to_string(kDiamonds)}};
    channel::tellPayment(0);
    const std::string file = libraryPath(".0-0.ps");
    std::filesystem::rename(file, file + ".away");
    std::filesystem::create_directory(file);  // makes the file unreadable
    logIn(1, 1001);
    EXPECT_THAT(queuedOrders(), IsEmpty());
    EXPECT_TRUE(std::filesystem::remove(file)) << "an unreadable file must not be deleted";
    std::filesystem::rename(file + ".away", file);
    logIn(2, 2002);
    EXPECT_THAT(queuedOrders(), SizeIs(1));
}

TEST_F(Orders, RepeatedPaymentResultCountsOnce) {
    analytics::forgetCalls();
    for (const std::uint32_t payId : {kDiamonds, kMonthlyCard}) {
        pay(payId);
        for (int time = 0; time < 2; ++time) channel::tellPayment(0);
    }
    EXPECT_THAT(analytics::calls(), SizeIs(2));
    const auto orders = queuedOrders();
    EXPECT_THAT(orders, SizeIs(2));

    std::string told;
    for (int run = 0; run < 2; ++run) {
        for (int time = 0; time < 2; ++time) {
            for (const std::string& order : orders) platform.orderFinished(order, true);
            channel::tellPayment(0);
            EXPECT_THAT(queuedOrders(), IsEmpty());
        }
        logIn(2, 2002);
        EXPECT_FALSE(platform.takeFinishedOrderId(told)) << "this order belongs to the other player: " << told;
        logIn(1, 1001);
        for (const std::string& order : orders) {
            EXPECT_EQ(platform.takeFinishedOrderId(told), run == 0);
            EXPECT_EQ(told, run == 0 ? order : orders.back());
        }
        leaveAndComeBack();
    }
    EXPECT_THAT(analytics::calls(), SizeIs(4));
}

TEST_F(Orders, PaymentCallbackCanStartNextPayment) {
    std::vector<std::string> told;
    platform.pay(kDiamonds, "", 6, "", "", [&](bool) {
        told.push_back("first");
        platform.pay(kDiamonds, "", 6, "", "", [&](bool) {
            told.push_back("second");
            platform.login([&](bool) { told.push_back("login"); });
        });
    });
    channel::tellPayment(0);
    EXPECT_THAT(told, ElementsAre("first"));
    channel::tellPayment(2);
    EXPECT_THAT(told, ElementsAre("first", "second"));
    channel::tellPayment(0);  // reports an earlier payment again, while the client is waiting for the login
    EXPECT_THAT(told, SizeIs(2)) << "a payment result must not finish the login";
    channel::tellAction(2);
    EXPECT_THAT(told, ElementsAre("first", "second", "login"));
    EXPECT_EQ(platform.channelUserInfo().channelUserId, "sandbox-player");
}

TEST_F(Orders, RequestsFailWithoutChannelPlugin) {
    channel::script().hasUserPlugin = false;
    channel::script().iapPlugins.clear();
    PluginChannel::getInstance()->unloadPlugins();
    const auto expectNo = [this] {
        EXPECT_EQ(*pay(kDiamonds), false);
        std::optional<bool> loggedIn;
        platform.login([&](bool ok) { loggedIn = ok; });
        EXPECT_EQ(loggedIn, false);
        EXPECT_FALSE(platform.switchAccount([](bool) {}));
        EXPECT_FALSE(platform.getSpec("exitable"));
    };
    expectNo();
    PluginChannel::getInstance()->loadPlugins();
    expectNo();
}

TEST_F(Orders, ReportsFinishedOrdersOneByOne) {
    auto& store = PlayerStorage::instance();
    for (const char* const order : {"a", "b", "c"}) store.addOrderForProduct(order, kDiamonds, "receipt");
    store.addOrderForProduct("card", kMonthlyCard, "");
    EXPECT_THAT(queuedOrders(), ElementsAre("a", "b", "c", "card"));

    platform.receiptReceived("b");
    EXPECT_EQ(store.queuedTransactions()[0].second, "receipt");
    EXPECT_EQ(store.queuedTransactions()[1], PlayerStorage::Transaction("b", ""));

    analytics::forgetCalls();
    platform.orderFinished("b", true);
    platform.orderFinished("a", true);
    platform.orderFinished("c", false);
    platform.orderFinished("card", false);
    platform.orderFinished("unknown", false);
    EXPECT_THAT(analytics::calls(), ElementsAre("onChargeSuccess b", "onChargeSuccess a"));
    leaveAndComeBack();
    EXPECT_THAT(queuedOrders(), IsEmpty());
    EXPECT_EQ(store.localStorage_.orders(0).finished_times(), 2u);

    std::string order;
    EXPECT_TRUE(platform.takeFinishedOrderId(order));
    EXPECT_EQ(order, "b");
    EXPECT_TRUE(platform.takeFinishedOrderId(order));
    EXPECT_EQ(order, "a");
    EXPECT_FALSE(platform.takeFinishedOrderId(order));
}

TEST_F(Orders, MonthlyCardOrderStaysPendingForTwoHours) {
    auto& store = PlayerStorage::instance();
    store.addOrderForProduct("first", kMonthlyCard, "");
    leaveAndComeBack();
    for (const auto& [seconds, onItsWay] : {std::pair(-60, true), {7200, true}, {7201, false}}) {
        now = 1'700'000'000 + seconds;
        EXPECT_EQ(store.singleOrderExists(kMonthlyCard), onItsWay) << seconds;
    }
    EXPECT_FALSE(store.singleOrderExists(kDiamonds));
    for (const char* const order : {"", "", "second"}) store.addOrderForProduct(order, kMonthlyCard, "");
    EXPECT_THAT(queuedOrders(), ElementsAre("first", "second")) << "a new order may only replace one without an ID";
    EXPECT_TRUE(store.singleOrderExists(kMonthlyCard));
    store.orderFinished("second", true);
    EXPECT_FALSE(store.singleOrderExists(kMonthlyCard));
}

/// Two players share a device, and the channel reports their payments in random order. Some reports are late, repeated
/// or incomplete. Only the server knows which orders were paid.
TEST_F(Orders, EveryPaidOrderIsCreditedToItsPayer) {
    struct Payment {
        Login payer;
        std::map<std::string, std::string> product;
        bool isPaid = false, isGivenUp = false, isCredited = false;
    };
    std::map<std::string, Payment> payments;
    const auto askTheServer = [&] {
        for (const std::string& order : queuedOrders()) {
            Payment& payment = payments.at(order);
            const bool isOwn = payment.payer == Login::current();
            if (!isOwn || payment.isPaid || payment.isGivenUp) platform.orderFinished(order, isOwn && payment.isPaid);
            payment.isCredited |= isOwn && payment.isPaid;
        }
    };
    std::mt19937 random(7);
    const auto oneOf = [&](std::size_t count) { return unsigned(random() % count); };
    const Login players[] = {{1, 1001}, {2, 2002}};
    auto& script = channel::script();
    enum { kAtOnce, kSoon, kWithItsAnswer, kEnd };
    for (int numbered = kAtOnce; numbered < kEnd; ++numbered) {
        script.numbersAtOnce = numbered == kAtOnce;
        for (int step = 0; step < 150; ++step) {
            const Login& player = players[oneOf(2)];
            logIn(player.serverId, player.playerId);
            if (payments.empty() || oneOf(3) == 0) {
                pay(oneOf(2) ? kDiamonds : kMonthlyCard);
                payments[script.order] = {player, script.product};
                if (numbered == kSoon) script.newestOrder = script.order;
                if (numbered == kWithItsAnswer) payments[script.order + "-before"] = {player, script.product};
            }
            if (oneOf(4) == 0) askTheServer();
            auto& [order, told] = *std::next(payments.begin(), oneOf(payments.size()));
            if (!told.isPaid && !told.isGivenUp) (oneOf(3) ? told.isPaid : told.isGivenUp) = true;
            script.product = told.product;
            if (numbered == kWithItsAnswer) script.newestOrder = order;
            if (oneOf(3) == 0) script.product.erase(oneOf(2) ? "Role_Id" : "Server_Id");
            channel::tellPayment(told.isPaid ? 0 : 2);
        }
        for (const Login& player : players) {
            logIn(player.serverId, player.playerId);
            askTheServer();
        }
        for (const auto& [order, payment] : payments) EXPECT_EQ(payment.isCredited, payment.isPaid) << order;
    }
}

TEST_F(Orders, SavesOrderOnceStorageIsAvailable) {
    const std::string path = libraryPath(".1-1001.ps");
    std::filesystem::create_directories(path + ".new");  // blocks the temporary file, so that saving fails
    pay(kDiamonds);
    channel::tellPayment(0);
    EXPECT_FALSE(std::filesystem::exists(path));
    std::filesystem::remove(path + ".new");
    // Do the same as the next data sync: request the queued orders. This also saves the order that couldn't be written
    // before.
    queuedOrders();
    leaveAndComeBack();
    EXPECT_THAT(queuedOrders(), SizeIs(1));
}

// --- Channel account

TEST_F(Orders, ChannelCodeDecidesLoginResult) {
    const struct {
        int code;
        std::optional<bool> answer;
    } cases[] = {{2, true}, {4, true}, {3, false}, {5, false}, {6, false}, {13, std::nullopt}, {14, std::nullopt}};
    for (const auto& [code, expected] : cases) {
        std::optional<bool> answer;
        platform.login([&](bool ok) { answer = ok; });
        channel::tellAction(code, "why");
        EXPECT_EQ(answer, expected) << code;
        if (!expected) continue;
        EXPECT_EQ(platform.lastErrorCode(), code);
        EXPECT_EQ(platform.lastErrorMessage(), "why");
    }
}

TEST_F(Orders, ChecksFunctionsSupportedByChannel) {
    auto& script = channel::script();
    EXPECT_THAT(script.settings[0], SizeIs(36));
    EXPECT_FALSE(platform.getSpec("exitable"));
    script.supportedFunctions = {"exit"};
    EXPECT_TRUE(platform.getSpec("exitable"));
    EXPECT_FALSE(platform.getSpec("need_create_order"));
    EXPECT_FALSE(platform.getSpec("anything"));
    script.calls.clear();
    platform.exit();
    EXPECT_FALSE(platform.switchAccount([](bool) {}));
    platform.logout([](bool) {});
    EXPECT_THAT(script.calls, ElementsAre("exit"));

    bool registered = true;
    platform.registerNewAccount([&](bool ok) { registered = ok; });
    EXPECT_FALSE(registered);
}

}  // namespace
