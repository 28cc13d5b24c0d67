// Tests for the fakes of the channel SDK (the app store's login and payment library) and of the analytics SDK.
#include <gmock/gmock.h>

#include "analytics/Analytics.h"
#include "analytics/Record.h"
#include "channel/Channel.h"
#include "channel/Simulation.h"
#include "engine/Director.h"

using namespace anysdk::framework;
using testing::ElementsAre;

namespace {

// Registers itself as listener of the user plugin and the payment plugins, and turns each callback
// into one line of text. The plugins must be loaded before a listener can be set. The destructor
// unloads them, because they would otherwise keep a pointer to a destroyed client.
struct Client : ActionListener, PayResultListener {
    Client() {
        AgentManager::getInstance()->loadAllPlugins();
        AgentManager::getInstance()->userPlugin()->setActionListener(this);
        for (auto& [name, plugin] : AgentManager::getInstance()->iapPlugins()) plugin.setResultListener(this);
    }
    ~Client() { AgentManager::getInstance()->unloadAllPlugins(); }
    void onActionResult(UserPlugin*, int code, const std::string& message) override {
        // Code and message are joined without a separator, so code 5 with the message " refused"
        // becomes "5 refused", and an empty message leaves just the number.
        results.push_back(std::to_string(code) + message);
    }
    void onPayResult(int code, const std::string&, const Texts& info) override {
        results.push_back("paid " + std::to_string(code) + " " + info.at("Product_Id"));
    }
    std::vector<std::string> results;
};

}  // namespace

TEST(ChannelSdk, ReportsScriptedResultsInNextFrame) {
    Client client;
    UserPlugin* const userPlugin = AgentManager::getInstance()->userPlugin();
    userPlugin->login();
    // The response must not arrive inside login() itself. It is delivered by the next step of the
    // director, even if that step advances the time by 0.
    EXPECT_TRUE(client.results.empty());
    engine::Director::instance().step(0);
    EXPECT_THAT(client.results, ElementsAre("2"));

    // Scripted responses are looked up by the name of the call, so this one replaces the response
    // that the first login received.
    channel::simulation().responses["login"] = {5, " refused"};
    channel::simulation().responses.erase("accountSwitch");
    userPlugin->login();
    userPlugin->callFuncWithParam("accountSwitch");  // receives no response, because the test has removed it
    userPlugin->callFuncWithParam("exit");           // ignored, because this channel doesn't support it
    AgentManager::getInstance()->iapPlugins().begin()->second.payForProduct({{"Product_Id", "17"}});
    engine::Director::instance().step(0);
    EXPECT_THAT(client.results, ElementsAre("2", "5 refused", "paid 0 17"));
    // A supported call is recorded even if no response is scripted for it, but the unsupported
    // "exit" leaves no trace. The first "login" is the one from the start of the test.
    EXPECT_THAT(channel::simulation().calls, ElementsAre("login", "login", "accountSwitch", "pay"));
    // Unlike a scripted response, this result reaches the listener at once, without another step.
    channel::reportActionResult(15);
    EXPECT_EQ(client.results.back(), "15");
}

TEST(ChannelSdk, UnloadedPluginReportsNothing) {
    {
        // The client is destroyed while the response to its login is still waiting for the next
        // frame. Neither that frame nor the direct report below may call the destroyed listener.
        const Client client;
        AgentManager::getInstance()->userPlugin()->login();
    }
    engine::Director::instance().step(0);
    channel::reportActionResult(1);
    EXPECT_EQ(AgentManager::getInstance()->userPlugin(), nullptr);
}

TEST(AnalyticsSdk, RecordsItsCalls) {
    const EventParameters parameters = {{"版本", "7"}, {"进度", "50"}};
    // The parameters are passed by pointer, and the record shows each one as name=value after the
    // event name.
    TDTalkingDataGA::onEvent("数据更新(failed)", &parameters);
    // setAccount() returns the account object, so the calls can be chained; they are still
    // recorded as two separate calls.
    TDAccount::setAccount("id")->setLevel(12);
    TDVirtualCurrency::onChargeRequest("order", "3", 6, "CNY", 60, "card");
    EXPECT_THAT(analytics::calls(), ElementsAre("onEvent 数据更新(failed) 版本=7 进度=50", "setAccount id",
                                                "setLevel 12", "onChargeRequest order 3 6 CNY 60 card"));
}
