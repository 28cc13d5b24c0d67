// Tests what happens if the player cancels a server call that has failed. The call in these tests exchanges diamonds
// for coins.
#include "global_data/AccountManager.h"
#include "interface/Screen.h"
#include "net/UrlManager.h"
#include "net/contract/Friendship.h"
#include "net/contract/Items.h"
#include "net/contract/Player.h"
#include "panel/ServerCall.h"

using namespace qorv;
using support::server;
namespace contract = net::remote_api::contract::game;

namespace {

constexpr const char *kExchange = "UserData/GoldExchange", *kGetFriends = "Friendship/FellowList";

class CancelledCall : public Interface {
protected:
    CancelledCall() {
        // Make one successful call first: the client only sends cancellations after it has received a `Player-Version`
        // header.
        call<contract::user_data::FormationRefresh>();
        play(0.5);
        log.clear();
    }
    template <class Contract>
    void call() {
        panel::callServer<Contract>(screen.get(), "CONNECTING", [this](const auto&) { log += "response."; },
                                    {.onCancelled = [this] { log += "cancelled."; }});
    }
    static unsigned exchangeCount() {
        unsigned count = 0;
        server().updateTestPlayer(
            [&](const sandbox::PlayerState& state) { count = state.player().status().gold_exchange_times(); });
        return count;
    }
    static bool requiresLogin() { return global_data::AccountManager::instance().reloginRequired_; }
    std::string log;
};

TEST_F(CancelledCall, EndsWithKnownOutcomeOrLogin) {
    const auto refuse = [] { server().setNextError(kExchange, 9, "服务器正忙"); };
    const auto loseRequest = [] { server().cutNextResponse(kExchange); };
    const auto loseResponse = [] { server().loseNextResponse(kExchange); };
    const auto succeed = [] {};
    const struct {
        const char* name;
        std::function<void()> prepareCall, prepareCancellation;
        std::string log;
        unsigned exchanges;
        std::size_t requests;
        bool requiresLogin;
    } cases[] = {
        {"refused", refuse, succeed, "cancelled.", 0, 1, false},
        {"carried out", loseResponse, succeed, "response.", 1, 2, false},
        {"not carried out", loseRequest, succeed, "cancelled.", 0, 2, false},
        {"carried out, cancellation refused", loseResponse, refuse, "cancelled.", 1, 2, true},
        {"carried out, both responses lost", loseResponse, loseResponse, "cancelled.", 1, 2, true},
        {"not carried out, cancellation lost", loseRequest, loseRequest, "cancelled.", 0, 2, true},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.name);
        const unsigned oldExchangeCount = exchangeCount();
        const std::size_t oldRequestCount = server().countRequests(kExchange);
        testCase.prepareCall();
        testCase.prepareCancellation();
        call<contract::user_data::GoldExchange>();
        cancelFailedCall();
        EXPECT_EQ(log, testCase.log);
        EXPECT_EQ(exchangeCount() - oldExchangeCount, testCase.exchanges);
        EXPECT_EQ(server().countRequests(kExchange) - oldRequestCount, testCase.requests);
        EXPECT_EQ(requiresLogin(), testCase.requiresLogin);
        global_data::AccountManager::instance().reloginRequired_ = false;
        log.clear();
    }
}

TEST_F(CancelledCall, HasNoEffectIfRequestArrivesLate) {
    server().cutNextResponse(kExchange);
    call<contract::user_data::GoldExchange>();
    cancelFailedCall();
    server().repeatFirstRequest(kExchange);
    EXPECT_EQ(exchangeCount(), 0u);
}

// The cancellation doesn't reach the server, so the player logs in again. The original request then arrives, and the
// server must reject it.
TEST_F(CancelledCall, HasNoEffectAfterNewLogin) {
    for (int i = 0; i < 2; ++i) server().cutNextResponse(kExchange);
    call<contract::user_data::GoldExchange>();
    cancelFailedCall();
    global_data::AccountManager::instance().token_ = server().logInTestPlayer();
    server().repeatFirstRequest(kExchange);
    EXPECT_EQ(exchangeCount(), 0u);
}

TEST_F(CancelledCall, AsksServerOnlyIfItMayHaveChangedPlayer) {
    server().cutNextResponse(kGetFriends);
    call<contract::friendship::FellowList>();
    cancelFailedCall();
    EXPECT_EQ(log, "cancelled.");
    EXPECT_EQ(server().countRequests(kGetFriends), 1u) << "this call doesn't change the player's data";

    net::remote_api::UrlManager::instance()->setGameServerAddress("http://127.0.0.1:1/");  // refuses connections
    call<contract::user_data::GoldExchange>();
    cancelFailedCall();
    EXPECT_EQ(log, "cancelled.cancelled.");
    EXPECT_FALSE(requiresLogin()) << "the request was never sent";
}

// After the screen has closed, the player can't retry or cancel the call anymore. The outcome remains unknown, so the
// player must log in again.
TEST_F(CancelledCall, RequiresLoginIfScreenIsClosed) {
    for (const bool isMessageBoxOpen : {false, true}) {
        SCOPED_TRACE(isMessageBoxOpen);
        if (!isMessageBoxOpen) server().holdRequests(kExchange);
        server().loseNextResponse(kExchange);
        call<contract::user_data::GoldExchange>();
        if (isMessageBoxOpen) {
            ASSERT_TRUE(waitFor("重试"));
        }
        engine::Director::instance().step(0.1);
        screen = createNode<Screen>();
        engine::Director::instance().replace(screen.get());
        engine::Director::instance().step(0.1);
        server().releaseRequests(kExchange);
        play(0.5);
        EXPECT_TRUE(std::exchange(global_data::AccountManager::instance().reloginRequired_, false));
    }
}

}  // namespace
