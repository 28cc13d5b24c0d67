// Tests for the popup that exchanges diamonds for coins, using the sandbox servers.
#include "Contract/Game/UserData/GoldExchangeInput.pb.h"
#include "Contract/Game/UserData/GoldExchangeOutput.pb.h"
#include "panel/money_exchange/MoneyExchangePanel.h"
#include "rewards/Rewards.h"

using namespace rewards;
using panel::money_exchange::MoneyExchangePanel;
using pb::contract::game::user_data::GoldExchangeInput;
using pb::contract::game::user_data::GoldExchangeOutput;
using pb::entity::game::user_data::Player;
using support::server;
using testing::ElementsAre;
using user_data::PlayerData;

namespace {

constexpr const char* kExchangePath = "UserData/GoldExchange";

class MoneyExchange : public Interface {
protected:
    MoneyExchange() { setDiamondsAndExchanges(50, 0); }

    /// Calls `function` with the context of a request from the player. The function can change the server's data.
    static void updateWorldAsPlayer(const std::function<void(sandbox::CallContext&)>& function) {
        server().updateWorld([&](sandbox::World& world) {
            sandbox::Account& account = *world.findAccount("tester");
            sandbox::PlayerState& state = *world.findPlayer(account, 1);
            sandbox::CallContext context{world, 1, &account, &state, state.mutable_player()};
            function(context);
        });
    }
    static GoldExchangeOutput requestExchange(sandbox::CallContext& context, unsigned exchangeNumber) {
        GoldExchangeInput input;
        GoldExchangeOutput output;
        input.mutable_data()->set_times(exchangeNumber);
        context.world.handleRequest(kExchangePath, context, input, output);
        return output;
    }
    /// Sets the player's diamonds and today's number of exchanges, on the server and in the client.
    static void setDiamondsAndExchanges(unsigned diamonds, unsigned todaysExchanges) {
        updateWorldAsPlayer([&](sandbox::CallContext& context) {
            Player& player = *context.player;
            // The first request of a day resets the number of exchanges, so send a request before setting this number.
            requestExchange(context, 0);
            for (auto& item : *player.mutable_storage()->mutable_storage_item()->mutable_items())
                item.set_quantity(item.item_class_id() == sandbox::kDiamond ? diamonds : 1000);
            player.mutable_status()->set_gold_exchange_times(todaysExchanges);
            PlayerData::instance().setPlayer(player);
        });
    }
    void open() {
        if (!panel) panel = createNode<MoneyExchangePanel>();
        panel->closedCallback = [this](int reason) { closeReasons.push_back(reason); };
        panel->exchangedCallback = [this] { ++exchangeCount; };
        screen->addChild(panel.get());
        play(0.5);
    }
    static unsigned itemCount(unsigned itemClassId) {
        return PlayerData::instance().itemQuantityForClassId(itemClassId);
    }

    engine::Ref<MoneyExchangePanel> panel;
    std::vector<int> closeReasons;
    int exchangeCount = 0;
};

TEST_F(MoneyExchange, CanBeRepeatedUntilDiamondsRunOut) {
    open();
    saveScreenshot("exchange");
    for (const char* const text : {"10", "10,000", "当前金币：1,000", "0/5"}) EXPECT_TRUE(sees(text)) << text;
    for (int exchange = 1; exchange <= 4; ++exchange) {
        tapInstantly(centerOfText("兑换"));
        tapInstantly(centerOfText("取消"));  // ignored: a second tap in the same frame
        ASSERT_TRUE(waitFor("点击任意处继续"));
        saveScreenshot("exchange-received");
        EXPECT_TRUE(sees(exchange < 4 ? "x10000" : "x20000"));
        EXPECT_EQ(exchangeCount, exchange - 1);
        tap(kOutsidePopup);
        EXPECT_EQ(exchangeCount, exchange);
    }
    for (const char* const text : {"20", "20,000", "当前金币：51,000", "4/5"}) EXPECT_TRUE(sees(text)) << text;
    EXPECT_EQ(itemCount(kDiamond), 0u);
    saveScreenshot("exchange-without-diamonds");
    EXPECT_TRUE(closeReasons.empty());
    tap("前往充值");
    play(0.3);
    EXPECT_THAT(closeReasons, ElementsAre(panel::money_exchange::kCharge));
    EXPECT_EQ(server().countRequests(kExchangePath), 4u);
}

TEST_F(MoneyExchange, RejectsExchangeAfterDailyLimit) {
    setDiamondsAndExchanges(1000, 5);
    open();
    tap("兑换");
    play(0.3);
    saveScreenshot("exchange-limit");
    EXPECT_TRUE(sees("今天的兑换次数已用完。"));
    play(3);
    tap("取消");
    play(0.3);

    setDiamondsAndExchanges(3, 5);
    open();
    tap("兑换");
    play(0.3);
    EXPECT_THAT(closeReasons, ElementsAre(panel::money_exchange::kCancel, panel::money_exchange::kCharge));
    EXPECT_EQ(server().countRequests(kExchangePath), 0u);
}

TEST_F(MoneyExchange, FailureCanBeRetriedOrCancelled) {
    open();
    for (const char* const button : {"取消", "重试"}) {
        server().setNextError(kExchangePath, 9, "服务器正忙");
        tap("兑换");
        play(0.5);
        tap(button);
        play(0.5);
    }
    EXPECT_TRUE(waitFor("点击任意处继续"));
    EXPECT_EQ(itemCount(kDiamond), 40u);
}

TEST_F(MoneyExchange, RetryAfterLostResponseChargesOnce) {
    open();
    support::server().loseNextResponse("UserData/GoldExchange");
    tap("兑换");
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    EXPECT_TRUE(waitFor("x10000"));
    EXPECT_EQ(itemCount(kDiamond), 40u);
    EXPECT_EQ(itemCount(kCoin), 11000u);
    EXPECT_EQ(PlayerData::instance().status().gold_exchange_times(), 1u);
}

TEST_F(MoneyExchange, ServerEnforcesLimitAndResetsItDaily) {
    setDiamondsAndExchanges(30, 4);
    updateWorldAsPlayer([](sandbox::CallContext& context) {
        context.world.now = [] { return 1'700'000'000; };
        context.playerState->set_day(0);
        EXPECT_EQ(requestExchange(context, 1).contact().code(), 0);
        context.player->mutable_status()->set_gold_exchange_times(5);
        EXPECT_EQ(requestExchange(context, 6).contact().code(), sandbox::kInvalidRequest);
        context.world.now = [] { return 1'700'000'000 + 24 * 60 * 60; };
        EXPECT_EQ(requestExchange(context, 6).contact().code(), 0);
        EXPECT_EQ(context.player->status().gold_exchange_times(), 1u);
        EXPECT_EQ(requestExchange(context, 2).contact().code(), 0);
        EXPECT_EQ(requestExchange(context, 3).contact().code(), sandbox::kInvalidRequest) << "no diamonds are left";
    });
}

}  // namespace
