#include "support/Sandbox.h"

#include <gtest/gtest.h>

#include <chrono>
#include <random>
#include <thread>

#include "engine/Clock.h"
#include "engine/Director.h"
#include "global_data/AccountManager.h"
#include "net/UrlManager.h"
#include "net/http/Connection.h"

#ifdef __SANITIZE_THREAD__
// The HTTP library of the sandbox servers isn't compiled with the thread sanitizer, which therefore reports false data
// races when the library initializes its locks.
extern "C" const char* __tsan_default_suppressions() { return "race:libcpp-httplib\n"; }
#endif

namespace support {
namespace {

/// Owns the servers. Stops them before `main` returns, because static objects that they use are destroyed after that.
class ServerOwner : public testing::Environment {
public:
    void TearDown() override { server.reset(); }
    std::unique_ptr<sandbox::Server> server;
};
ServerOwner& serverOwner = static_cast<ServerOwner&>(*testing::AddGlobalTestEnvironment(new ServerOwner));

void startServer() {
    serverOwner.server = std::make_unique<sandbox::Server>();
    sandbox::Server& server = *serverOwner.server;
    server.updateWorld([](sandbox::World& world) {
        world.now = [] { return kNow; };
        world.rollPercent = [] { return 100.0f; };  // highest roll, so that every action that depends on chance fails
    });
    setDeviceClock(kNow);
    // The engine expects 31-bit random numbers.
    engine::setRandomSource([random = std::mt19937()]() mutable { return long(random() >> 1); });
    qorv::net::http::initHttpModule();
    auto& accountManager = qorv::global_data::AccountManager::instance();
    accountManager.token_ = server.logInTestPlayer();
    // Record that today's daily reset has already happened. Otherwise, the first request would reset counters that a
    // test has set.
    server.updateTestPlayer([](sandbox::PlayerState& state) { state.set_day(sandbox::calendarDay(kNow)); });
    accountManager.serverId_ = 1;
    qorv::net::remote_api::UrlManager::instance()->setGameServerAddress(server.gameServerAddress(1));
}

}  // namespace

void setDeviceClock(std::int64_t seconds) {
    engine::setWallClock([seconds] { return std::chrono::system_clock::from_time_t(seconds); });
}

sandbox::Server& server() {
    if (!serverOwner.server) startServer();
    return *serverOwner.server;
}

void waitUntilIdle() {
    const auto deadline = std::chrono::steady_clock::now() + kTimeout;
    while (!qorv::net::http::isIdle()) {
        engine::Director::instance().step(0);
        // Give the servers time to run. The exact length of the pause is unimportant.
        std::this_thread::sleep_for(std::chrono::microseconds(50));
        if (std::chrono::steady_clock::now() < deadline) continue;
        ADD_FAILURE() << "timed out waiting for a response: does the test still hold it?";
        return;
    }
    engine::Director::instance().step(0);  // runs work that the last callback has scheduled
}

}  // namespace support
