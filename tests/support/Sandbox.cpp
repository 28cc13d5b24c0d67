#include "support/Sandbox.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/Director.h"
#include "global_data/AccountManager.h"
#include "net/UrlManager.h"
#include "net/http/Connection.h"

#ifdef __SANITIZE_THREAD__
// The servers' HTTP library is not instrumented: its own first-use locks look like races.
extern "C" const char* __tsan_default_suppressions() { return "race:libcpp-httplib\n"; }
#endif

namespace support {

sandbox::Server& server() {
    static sandbox::Server& server = []() -> sandbox::Server& {
        // Never stopped: the clients still talk to it while the process ends.
        auto& started =
            *new sandbox::Server;
        started.change([](sandbox::World& world) { world.luck = [] { return 100.0f; }; });  // none
        qorv::net::http::initHttpModule();
        auto& account = qorv::global_data::AccountManager::instance();
        account.token_ = started.signIn();
        account.serverId_ = 1;
        qorv::net::remote_api::UrlManager::instance()->setGameServerAddress(started.gameServerAddress(1));
        return started;
    }();
    return server;
}

void settle() {
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (!qorv::net::http::isIdle()) {
        engine::Director::instance().step(0);
        std::this_thread::sleep_for(std::chrono::microseconds(50));  // lets the servers run; nothing depends on it
        if (std::chrono::steady_clock::now() < deadline) continue;
        ADD_FAILURE() << "A request has no answer: does the test hold it?";
        return;
    }
    engine::Director::instance().step(0);  // what the last answer has asked for
}

}  // namespace support
