// Tests for purchases with real money: the payment in the channel SDK (the app store's login and payment library), and
// the server's confirmation of the order.
#include <random>

#include "Stores.h"
#include "analytics/Record.h"
#include "channel/Simulation.h"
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
        channel::simulation().responses.clear();  // disables automatic payment results: the tests report their own
        PluginChannel::getInstance()->loadPlugins();
        storeChargeOptions();
    }

    /// Starts a payment. The returned optional is empty until the client reports the result.
    std::shared_ptr<std::optional<bool>> pay(std::uint32_t payId) {
        auto result = std::make_shared<std::optional<bool>>();
        platform.pay(payId, "iap", 6, "钻石", "一袋钻石", [result](bool ok) { *result = ok; });
        return result;
    }
    static std::string lastAnalyticsCall() { return analytics::calls().empty() ? "" : analytics::calls().back(); }

    third_party_platform::PlatformSdk& platform = *third_party_platform::sharedPlatformSdk();
};

TEST_F(Orders, ChannelCodeDecidesPaymentResult) {
    const struct {
        int code;
        std::optional<bool> result;
    } cases[] = {{0, true},  {7, true},         {1, false},        {2, false},       {3, false},
                 {4, false}, {5, std::nullopt}, {6, std::nullopt}, {8, std::nullopt}};
    std::size_t paidOrderCount = 0;
    for (const auto& [code, expectedResult] : cases) {
        SCOPED_TRACE(code);
        analytics::clearCalls();
        const auto result = pay(kDiamonds);
        channel::reportPaymentResult(code);
        EXPECT_EQ(*result, expectedResult);
        if (expectedResult == true) ++paidOrderCount;
        EXPECT_THAT(queuedOrders(), SizeIs(paidOrderCount));
        if (expectedResult == true)
            EXPECT_EQ(lastAnalyticsCall(), "onChargeRequest " + queuedOrders().back() + " 3 6 CNY 66 Kestovia");
        else
            EXPECT_THAT(analytics::calls(), IsEmpty());
    }
    EXPECT_EQ(channel::simulation().product, (std::map<std::string, std::string>{{"Product_Id", "3"},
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
    channel::simulation().product["Product_Price"] = "6 yuan";
    channel::reportPaymentResult(kPaid);
    ASSERT_THAT(queuedOrders(), SizeIs(1));
    EXPECT_EQ(lastAnalyticsCall(), "onChargeRequest " + queuedOrders()[0] + " 30 0 CNY 0 Kestovia");
}

TEST_F(Orders, LatePaymentResultGoesToPayer) {
    pay(kMonthlyCard);
    PlayerStorage::instance();
    logIn(kOtherPlayer);  // doesn't reload `PlayerStorage` yet, so it still contains the payer's data
    channel::reportPaymentResult(kPaid);
    EXPECT_THAT(queuedOrders(), IsEmpty());
    logIn(kPlayer);
    EXPECT_THAT(queuedOrders(), SizeIs(1));
    EXPECT_TRUE(PlayerStorage::instance().singleOrderExists(kMonthlyCard))
        << "the product type must come from the payer's server";

    // Some app stores report the payment without a valid server or player ID.
    std::size_t orderCount = 1;
    for (const auto& [server, role] :
         {std::pair("", ""), {"2", ""}, {"", "2002"}, {"2", "0"}, {"4294967298", "2002"}, {"2", "x"}}) {
        // The report may also arrive before a player has entered a server.
        for (const Login& currentLogin : {kOtherPlayer, Login{2, 0}, kNoPlayer}) {
            logIn(kPlayer);
            pay(kDiamonds);
            logIn(currentLogin);
            channel::simulation().product = {{"Product_Id", "3"}, {"Server_Id", server}, {"Role_Id", role}};
            channel::reportPaymentResult(kPaid);
            logIn(kPlayer);
            EXPECT_THAT(queuedOrders(), SizeIs(++orderCount)) << server << "-" << role;
        }
    }
}

TEST_F(Orders, EarlierPaymentResultDoesNotFinishLaterPayment) {
    for (const auto& [player, payId] : {std::pair(kOtherPlayer, kDiamonds), {kPlayer, kMonthlyCard}}) {
        SCOPED_TRACE(player.playerId);
        logIn(kPlayer);
        pay(kDiamonds);
        const auto firstProduct = channel::simulation().product;
        logIn(player);
        const auto secondResult = pay(payId);
        const auto secondProduct = std::exchange(channel::simulation().product, firstProduct);
        for (const int code : {kPaymentFailed, kPaid}) {
            channel::reportPaymentResult(code);
            EXPECT_EQ(*secondResult, std::nullopt);
        }
        EXPECT_FALSE(PlayerStorage::instance().singleOrderExists(kMonthlyCard));
        channel::simulation().product = secondProduct;
        channel::reportPaymentResult(kPaymentFailed);
        EXPECT_EQ(*secondResult, false);
    }
}

TEST_F(Orders, TwoLatePaymentsCreateTwoOrders) {
    std::size_t orderCount = 0;
    for (const std::uint32_t secondPayId : {kMonthlyCard, kDiamonds}) {
        pay(kDiamonds);
        const auto firstProduct = channel::simulation().product;
        pay(secondPayId);
        for (const auto& product : {firstProduct, channel::simulation().product}) {
            channel::simulation().product = product;
            channel::reportPaymentResult(kPaid);
            channel::reportPaymentResult(kPaymentPending);
        }
        EXPECT_THAT(queuedOrders(), SizeIs(orderCount += 2));
        EXPECT_TRUE(PlayerStorage::instance().singleOrderExists(kMonthlyCard));
    }
}

// The app store's SDK reports a payment from an earlier run of the game, but with the ID of the newest order. The
// client must still check the newest order with the server.
TEST_F(Orders, OrderIdReportedWithOtherPaymentIsKept) {
    auto& simulation = channel::simulation();
    simulation.assignsOrderImmediately = false;
    logIn(kOtherPlayer);
    pay(kDiamonds);
    const auto newestProduct = simulation.product;
    const std::string newestOrder = simulation.order;
    simulation.latestOrder = newestOrder;
    simulation.product = {{"Product_Id", "30"}, {"Server_Id", "1"}, {"Role_Id", "1001"}};
    channel::reportPaymentResult(kPaid);
    pay(kDiamonds);
    simulation.latestOrder = simulation.order;
    simulation.product = newestProduct;
    channel::reportPaymentResult(kPaid);
    EXPECT_THAT(queuedOrders(), testing::Contains(newestOrder));
}

TEST_F(Orders, UnrequestedPaymentGoesToNextPlayer) {
    logIn(kNoPlayer);
    // A gift from the app store: the client didn't request this payment, and the report doesn't identify a player.
    channel::simulation().product = {{"Product_Id", std::to_string(kMonthlyCard)}};
    channel::reportPaymentResult(kPaid);
    logIn(1, 0);
    EXPECT_THAT(queuedOrders(), IsEmpty());
    for (int start = 0; start < 2; ++start) {
        logIn(kPlayer);
        EXPECT_THAT(queuedOrders(), SizeIs(1));
        EXPECT_TRUE(PlayerStorage::instance().singleOrderExists(kMonthlyCard));
        logIn(kOtherPlayer);
        EXPECT_THAT(queuedOrders(), IsEmpty());
    }
}

TEST_F(Orders, TemporaryReadErrorKeepsUnassignedOrders) {
    logIn(kNoPlayer);
    channel::simulation().product = {{"Product_Id", std::to_string(kDiamonds)}};
    channel::reportPaymentResult(kPaid);
    const std::string file = libraryPath(".0-0.ps");
    std::filesystem::rename(file, file + ".away");
    std::filesystem::create_directory(file);  // a folder in place of the file, so that reading it fails
    logIn(kPlayer);
    EXPECT_THAT(queuedOrders(), IsEmpty());
    EXPECT_TRUE(std::filesystem::remove(file)) << "an unreadable file must not be deleted";
    std::filesystem::rename(file + ".away", file);
    logIn(kOtherPlayer);
    EXPECT_THAT(queuedOrders(), SizeIs(1));
}

TEST_F(Orders, RepeatedPaymentResultCountsOnce) {
    analytics::clearCalls();
    for (const std::uint32_t payId : {kDiamonds, kMonthlyCard}) {
        pay(payId);
        for (int time = 0; time < 2; ++time) channel::reportPaymentResult(kPaid);
    }
    EXPECT_THAT(analytics::calls(), SizeIs(2));
    const auto orders = queuedOrders();
    EXPECT_THAT(orders, SizeIs(2));

    std::string finishedOrder;
    for (int run = 0; run < 2; ++run) {
        for (int time = 0; time < 2; ++time) {
            for (const std::string& order : orders) platform.orderFinished(order, true);
            channel::reportPaymentResult(kPaid);
            EXPECT_THAT(queuedOrders(), IsEmpty());
        }
        logIn(kOtherPlayer);
        EXPECT_FALSE(platform.takeFinishedOrderId(finishedOrder))
            << "this order belongs to the other player: " << finishedOrder;
        logIn(kPlayer);
        for (const std::string& order : orders) {
            EXPECT_EQ(platform.takeFinishedOrderId(finishedOrder), run == 0);
            EXPECT_EQ(finishedOrder, run == 0 ? order : orders.back());
        }
        reloadPlayerFiles();
    }
    EXPECT_THAT(analytics::calls(), SizeIs(4));
}

TEST_F(Orders, PaymentCallbackCanStartNextPayment) {
    std::vector<std::string> callbacks;
    platform.pay(kDiamonds, "", 6, "", "", [&](bool) {
        callbacks.push_back("first");
        platform.pay(kDiamonds, "", 6, "", "", [&](bool) {
            callbacks.push_back("second");
            platform.login([&](bool) { callbacks.push_back("login"); });
        });
    });
    channel::reportPaymentResult(kPaid);
    EXPECT_THAT(callbacks, ElementsAre("first"));
    channel::reportPaymentResult(kPaymentFailed);
    EXPECT_THAT(callbacks, ElementsAre("first", "second"));
    channel::reportPaymentResult(kPaid);  // reports an earlier payment again, while the client is waiting for the login
    EXPECT_THAT(callbacks, SizeIs(2)) << "a payment result must not finish the login";
    constexpr int kLoginSucceeded = 2;
    channel::reportActionResult(kLoginSucceeded);
    EXPECT_THAT(callbacks, ElementsAre("first", "second", "login"));
    EXPECT_EQ(platform.channelUserInfo().channelUserId, "sandbox-player");
}

TEST_F(Orders, RequestsFailWithoutChannelPlugin) {
    channel::simulation().hasUserPlugin = false;
    channel::simulation().iapPlugins.clear();
    PluginChannel::getInstance()->unloadPlugins();
    const auto expectFailures = [this] {
        EXPECT_EQ(*pay(kDiamonds), false);
        std::optional<bool> loggedIn;
        platform.login([&](bool ok) { loggedIn = ok; });
        EXPECT_EQ(loggedIn, false);
        EXPECT_FALSE(platform.switchAccount([](bool) {}));
        EXPECT_FALSE(platform.getSpec("exitable"));
    };
    expectFailures();
    PluginChannel::getInstance()->loadPlugins();
    expectFailures();
}

TEST_F(Orders, ReportsFinishedOrdersOneByOne) {
    auto& store = PlayerStorage::instance();
    for (const char* const order : {"a", "b", "c"}) store.addOrderForProduct(order, kDiamonds, "receipt");
    store.addOrderForProduct("card", kMonthlyCard, "");
    EXPECT_THAT(queuedOrders(), ElementsAre("a", "b", "c", "card"));

    platform.receiptReceived("b");
    EXPECT_EQ(store.queuedTransactions()[0].second, "receipt");
    EXPECT_EQ(store.queuedTransactions()[1], PlayerStorage::PaidOrder("b", ""));

    analytics::clearCalls();
    platform.orderFinished("b", true);
    platform.orderFinished("a", true);
    platform.orderFinished("c", false);
    platform.orderFinished("card", false);
    platform.orderFinished("unknown", false);
    EXPECT_THAT(analytics::calls(), ElementsAre("onChargeSuccess b", "onChargeSuccess a"));
    reloadPlayerFiles();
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
    reloadPlayerFiles();
    for (const auto& [seconds, isPending] : {std::pair(-60, true), {7200, true}, {7201, false}}) {
        currentTime = 1'700'000'000 + seconds;
        EXPECT_EQ(store.singleOrderExists(kMonthlyCard), isPending) << seconds;
    }
    EXPECT_FALSE(store.singleOrderExists(kDiamonds));
    for (const char* const order : {"", "", "second"}) store.addOrderForProduct(order, kMonthlyCard, "");
    EXPECT_THAT(queuedOrders(), ElementsAre("first", "second")) << "a new order may only replace one without an ID";
    EXPECT_TRUE(store.singleOrderExists(kMonthlyCard));
    store.orderFinished("second", true);
    EXPECT_FALSE(store.singleOrderExists(kMonthlyCard));
}

/// Simulates two players who share a device. The app store's SDK reports their payments in random order, and some
/// reports are late, repeated or incomplete. Only the server knows which orders were paid.
TEST_F(Orders, EveryPaidOrderIsCreditedToItsPayer) {
    struct Payment {
        Login payer;
        std::map<std::string, std::string> product;
        bool isPaid = false, isGivenUp = false, isCredited = false;
    };
    std::map<std::string, Payment> payments;
    const auto syncOrdersWithServer = [&] {
        for (const std::string& order : queuedOrders()) {
            Payment& payment = payments.at(order);
            const bool isOwnOrder = payment.payer == Login::current();
            const bool isCredited = isOwnOrder && payment.isPaid;
            if (!isOwnOrder || payment.isPaid || payment.isGivenUp) platform.orderFinished(order, isCredited);
            payment.isCredited |= isCredited;
        }
    };
    std::mt19937 random(7);
    const auto randomBelow = [&](std::size_t limit) { return unsigned(random() % limit); };
    const Login players[] = {kPlayer, kOtherPlayer};
    auto& simulation = channel::simulation();
    enum { kWithPayment, kAfterPayment, kWithResult, kEnd };  // when the client receives the order ID
    for (int orderIdTime = kWithPayment; orderIdTime < kEnd; ++orderIdTime) {
        simulation.assignsOrderImmediately = orderIdTime == kWithPayment;
        for (int step = 0; step < 150; ++step) {
            const Login& player = players[randomBelow(2)];
            logIn(player);
            if (payments.empty() || randomBelow(3) == 0) {
                pay(randomBelow(2) ? kDiamonds : kMonthlyCard);
                payments[simulation.order] = {player, simulation.product};
                if (orderIdTime == kAfterPayment) simulation.latestOrder = simulation.order;
                if (orderIdTime == kWithResult) payments[simulation.order + "-before"] = {player, simulation.product};
            }
            if (randomBelow(4) == 0) syncOrdersWithServer();
            auto& [order, payment] = *std::next(payments.begin(), randomBelow(payments.size()));
            if (!payment.isPaid && !payment.isGivenUp) {
                payment.isPaid = randomBelow(3) != 0;
                payment.isGivenUp = !payment.isPaid;
            }
            simulation.product = payment.product;
            if (orderIdTime == kWithResult) simulation.latestOrder = order;
            if (randomBelow(3) == 0) simulation.product.erase(randomBelow(2) ? "Role_Id" : "Server_Id");
            channel::reportPaymentResult(payment.isPaid ? kPaid : kPaymentFailed);
        }
        for (const Login& player : players) {
            logIn(player);
            syncOrdersWithServer();
        }
        for (const auto& [order, payment] : payments) EXPECT_EQ(payment.isCredited, payment.isPaid) << order;
    }
}

TEST_F(Orders, SavesOrderOnceStorageIsAvailable) {
    const std::string path = libraryPath(".1-1001.ps");
    std::filesystem::create_directories(path + ".new");  // blocks the temporary file, so that saving fails
    pay(kDiamonds);
    channel::reportPaymentResult(kPaid);
    EXPECT_FALSE(std::filesystem::exists(path));
    std::filesystem::remove(path + ".new");
    // Request the queued orders, as the next data sync does. This also writes the order that couldn't be saved before.
    queuedOrders();
    reloadPlayerFiles();
    EXPECT_THAT(queuedOrders(), SizeIs(1));
}

// --- Login and other functions of the channel SDK

TEST_F(Orders, ChannelCodeDecidesLoginResult) {
    const struct {
        int code;
        std::optional<bool> result;
    } cases[] = {{2, true}, {4, true}, {3, false}, {5, false}, {6, false}, {13, std::nullopt}, {14, std::nullopt}};
    for (const auto& [code, expectedResult] : cases) {
        std::optional<bool> result;
        platform.login([&](bool ok) { result = ok; });
        channel::reportActionResult(code, "why");
        EXPECT_EQ(result, expectedResult) << code;
        if (!expectedResult) continue;
        EXPECT_EQ(platform.lastErrorCode(), code);
        EXPECT_EQ(platform.lastErrorMessage(), "why");
    }
}

TEST_F(Orders, ChecksFunctionsSupportedByChannel) {
    auto& simulation = channel::simulation();
    EXPECT_THAT(simulation.settings[0], SizeIs(36));
    EXPECT_FALSE(platform.getSpec("exitable"));
    simulation.supportedFunctions = {"exit"};
    EXPECT_TRUE(platform.getSpec("exitable"));
    EXPECT_FALSE(platform.getSpec("need_create_order"));
    EXPECT_FALSE(platform.getSpec("anything"));
    simulation.calls.clear();
    platform.exit();
    EXPECT_FALSE(platform.switchAccount([](bool) {}));
    platform.logout([](bool) {});
    EXPECT_THAT(simulation.calls, ElementsAre("exit"));

    bool registered = true;
    platform.registerNewAccount([&](bool ok) { registered = ok; });
    EXPECT_FALSE(registered);
}

}  // namespace
