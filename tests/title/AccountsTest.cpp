// Tests for switching between channel SDK accounts, both on the title screen and in the SDK's own user interface. Each
// channel account must have its own game account, and the player must always be able to enter the game.
#include "channel/Script.h"
#include "engine/Storage.h"
#include "global_data/AccountManager.h"
#include "scene/main_menu/MainMenuScene.h"
#include "scene/opening/OpeningScene.h"
#include "support/Title.h"
#include "updater/UpdateUtils.h"

using namespace qorv;
using pb::entity::system::package::ClientUpdateInfo;

namespace {

constexpr int kSwitched = 15;  // the channel SDK's code for a switched account

class Accounts : public Title {
protected:
    Accounts() { start(); }
    static void openMenu() {
        ASSERT_TRUE(waitFor("进入游戏"));
        play(0.7);
    }
    /// Runs frames without waiting for responses. Use this function while the server holds a response.
    static void frames(int count) {
        for (int i = 0; i < count; ++i) engine::Director::instance().step(1.0 / 30);
    }
    static void waitForCall(const std::string& path) {
        ASSERT_TRUE(
            support::repeatUntil([] { frames(1); }, [&] { return support::server().countRequests(path) != 0; }));
    }
    static void switchTo(const std::string& user) {
        channel::script().userId = user;
        channel::tellAction(kSwitched);
        frames(10);
    }
    static void expectWayIntoTheGame() {
        openMenu();
        tap("进入游戏");
        EXPECT_TRUE(playUntil([] { return scene<scene::opening::Scene>() != nullptr; }));
    }
};

TEST_F(Accounts, SwitchesAccountByLoggingOutAndIn) {
    channel::script().supportedFunctions.erase("accountSwitch");
    openMenu();
    channel::script().userId = "other";
    tap("sandb...");
    ASSERT_TRUE(waitFor("other"));
    EXPECT_EQ(support::server().countRequests("Passport/Login"), 0u)
        << "the new user must not log in with the previous user's account";
    EXPECT_EQ(support::server().countRequests("Passport/Retrieve"), 2u);
}

TEST_F(Accounts, FastAccountSwitchesLeaveNoMessageBox) {
    support::server().holdResponses("Passport/Retrieve");
    waitForCall("Passport/Retrieve");
    for (const char* user : {"one", "two", "three"}) switchTo(user);
    support::server().releaseResponses("Passport/Retrieve");
    ASSERT_TRUE(waitFor("three"));
    expectWayIntoTheGame();
}

TEST_F(Accounts, SwitchingAccountReloadsServerList) {
    openMenu();
    const engine::TextLabel& label = *find("进入游戏");
    const engine::Point enter = label.toWorldSpace({label.contentSize().width / 2, label.contentSize().height / 2});
    const auto changeTo = [](const std::string& user) {
        channel::script().userId = user;
        channel::tellAction(kSwitched);
        frames(1);
    };
    changeTo("one");
    engine::TouchDispatcher::instance().began(enter);
    engine::TouchDispatcher::instance().ended(enter);
    ASSERT_TRUE(waitFor("one")) << "must not enter the game with the previous account";

    play(0.7);
    tap("奥林匹斯");
    play(0.5);
    ASSERT_TRUE(sees("全部服务器"));
    changeTo("two");
    EXPECT_FALSE(sees("全部服务器"));
    ASSERT_TRUE(waitFor("two"));
    expectWayIntoTheGame();
}

TEST_F(Accounts, SwitchingAccountDoesNotSkipUpdate) {
    constexpr const char* kCheck = "Package/VersionCheck";
    support::server().changeWorld([](sandbox::World& world) {
        world.update.set_result(ClientUpdateInfo::ClientUpdateAvailable);
        world.update.set_method(ClientUpdateInfo::Force);
        world.update.mutable_client_update_information()->set_market_url("http://market");
    });
    support::server().holdResponses(kCheck);
    waitForCall(kCheck);
    switchTo("other");
    support::server().releaseResponses(kCheck);
    EXPECT_TRUE(waitFor("当前版本过旧"));
    switchTo("another");
    play(2);
    EXPECT_TRUE(sees("当前版本过旧"));
    EXPECT_FALSE(sees("another"));
}

TEST_F(Accounts, RefusedLoginOffersAccountSwitch) {
    openMenu();
    support::server().changeWorld(
        [](sandbox::World& world) { world.state.mutable_accounts()->rbegin()->mutable_data()->set_password("new"); });
    tap("修复");
    ASSERT_TRUE(waitFor("密码错误"));
    picture("title-refused-account");
    tap("重试");
    ASSERT_TRUE(waitFor("密码错误"));
    tap("切换账号");
    expectWayIntoTheGame();
}

TEST_F(Accounts, PlayerCanEnterAfterPasswordWasNotSaved) {
    const auto own = folder / "own", away = folder / "own.away";
    std::filesystem::rename(own, away);
    std::ofstream{own};  // a file in place of the folder, so that nothing can be saved
    openMenu();
    std::filesystem::remove(own);
    std::filesystem::rename(away, own);
    engine::KeyValueStore::instance().flush();  // simulates a changed setting, which saves all settings
    global_data::AccountManager::instance().load();
    tap("修复");
    expectWayIntoTheGame();
}

}  // namespace
