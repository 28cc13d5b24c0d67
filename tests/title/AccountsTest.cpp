// Tests for switching accounts of the channel SDK (the app store's login and payment library), on the title screen and
// in the SDK's own user interface. Each channel account must have its own game account, and the player must always be
// able to enter the game.
#include "channel/Simulation.h"
#include "engine/Storage.h"
#include "global_data/AccountManager.h"
#include "scene/main_menu/MainMenuScene.h"
#include "scene/opening/OpeningScene.h"
#include "support/Title.h"
#include "updater/UpdateUtils.h"

using namespace qorv;
using pb::entity::system::package::ClientUpdateInfo;

namespace {

constexpr int kAccountSwitchedCode = 15;  // result code from the channel SDK

class Accounts : public Title {
protected:
    Accounts() { start(); }
    static void openMenu() {
        ASSERT_TRUE(waitFor("进入游戏"));
        play(0.7);
    }
    /// Runs frames without waiting for responses. Use this function while the server holds a response.
    static void runFrames(int count) {
        for (int i = 0; i < count; ++i) engine::Director::instance().step(1.0 / 30);
    }
    static void waitForRequest(const std::string& path) {
        ASSERT_TRUE(
            support::repeatUntil([] { runFrames(1); }, [&] { return support::server().countRequests(path) != 0; }));
    }
    static void switchUserAndWait(const std::string& user) {
        channel::simulation().userId = user;
        channel::reportActionResult(kAccountSwitchedCode);
        runFrames(10);
    }
    static void expectPlayerCanEnterGame() {
        openMenu();
        tap("进入游戏");
        EXPECT_TRUE(playUntil([] { return scene<scene::opening::Scene>() != nullptr; }));
    }
};

TEST_F(Accounts, SwitchesAccountByLoggingOutAndIn) {
    channel::simulation().supportedFunctions.erase("accountSwitch");
    openMenu();
    channel::simulation().userId = "other";
    tap("sandb...");
    ASSERT_TRUE(waitFor("other"));
    EXPECT_EQ(support::server().countRequests("Passport/Login"), 0u)
        << "the new user must not log in with the previous user's account";
    EXPECT_EQ(support::server().countRequests("Passport/Retrieve"), 2u);
}

TEST_F(Accounts, FastAccountSwitchesLeaveNoMessageBox) {
    support::server().holdRequests("Passport/Retrieve");
    waitForRequest("Passport/Retrieve");
    for (const char* user : {"one", "two", "three"}) switchUserAndWait(user);
    support::server().releaseRequests("Passport/Retrieve");
    ASSERT_TRUE(waitFor("three"));
    expectPlayerCanEnterGame();
}

TEST_F(Accounts, SwitchingAccountReloadsServerList) {
    openMenu();
    const engine::TextLabel& enterLabel = *find("进入游戏");
    const engine::Point enterButton =
        enterLabel.toWorldSpace({enterLabel.contentSize().width / 2, enterLabel.contentSize().height / 2});
    const auto switchUser = [](const std::string& user) {
        channel::simulation().userId = user;
        channel::reportActionResult(kAccountSwitchedCode);
        runFrames(1);
    };
    switchUser("one");
    engine::TouchDispatcher::instance().beginTouch(enterButton);
    engine::TouchDispatcher::instance().endTouch(enterButton);
    ASSERT_TRUE(waitFor("one")) << "the player must not enter the game with the previous account";

    play(0.7);
    tap("奥林匹斯");
    play(0.5);
    ASSERT_TRUE(sees("全部服务器"));
    switchUser("two");
    EXPECT_FALSE(sees("全部服务器"));
    ASSERT_TRUE(waitFor("two"));
    expectPlayerCanEnterGame();
}

TEST_F(Accounts, SwitchingAccountDoesNotSkipUpdate) {
    constexpr const char* kVersionCheck = "Package/VersionCheck";
    support::server().updateWorld([](sandbox::World& world) {
        world.clientUpdateInfo.set_result(ClientUpdateInfo::ClientUpdateAvailable);
        world.clientUpdateInfo.set_method(ClientUpdateInfo::Force);
        world.clientUpdateInfo.mutable_client_update_information()->set_market_url("http://market");
    });
    support::server().holdRequests(kVersionCheck);
    waitForRequest(kVersionCheck);
    switchUserAndWait("other");
    support::server().releaseRequests(kVersionCheck);
    EXPECT_TRUE(waitFor("当前版本过旧"));
    switchUserAndWait("another");
    play(2);
    EXPECT_TRUE(sees("当前版本过旧"));
    EXPECT_FALSE(sees("another"));
}

TEST_F(Accounts, RefusedLoginOffersAccountSwitch) {
    openMenu();
    support::server().updateWorld(
        [](sandbox::World& world) { world.state.mutable_accounts()->rbegin()->mutable_data()->set_password("new"); });
    tap("修复");
    ASSERT_TRUE(waitFor("密码错误"));
    saveScreenshot("title-refused-account");
    tap("重试");
    ASSERT_TRUE(waitFor("密码错误"));
    tap("切换账号");
    expectPlayerCanEnterGame();
}

TEST_F(Accounts, PlayerCanEnterAfterPasswordWasNotSaved) {
    const auto writableFolder = folder / "own", renamedFolder = folder / "own.away";
    std::filesystem::rename(writableFolder, renamedFolder);
    std::ofstream{writableFolder};  // a file in place of the folder, so that nothing can be saved
    openMenu();
    std::filesystem::remove(writableFolder);
    std::filesystem::rename(renamedFolder, writableFolder);
    engine::KeyValueStore::instance().flush();  // simulates a changed setting, which saves all settings
    global_data::AccountManager::instance().load();
    tap("修复");
    expectPlayerCanEnterGame();
}

}  // namespace
