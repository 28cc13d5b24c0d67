// The road from the start of the application to a player who stands before the town.
#include "channel/Script.h"
#include "engine/Clock.h"
#include "global_data/AccountManager.h"
#include "scene/create_player/CreatePlayerScene.h"
#include "scene/friendship/FriendshipScene.h"
#include "scene/logo/LogoScene.h"
#include "scene/main_menu/MainMenuScene.h"
#include "scene/opening/OpeningScene.h"
#include "support/Title.h"
#include "user_data/PlayerData.h"
#include "utility/Md5Generator.h"
#include "utility/SceneSwitcher.h"

using namespace qorv;

namespace {

TEST_F(Title, LeadsANewPlayerToTheTown) {
    start();
    play(0.5);
    picture("01-logo");
    EXPECT_TRUE(scene<scene::logo::Scene>());
    play(2.5);
    EXPECT_TRUE(scene<scene::main_menu::Scene>());
    picture("02-title");
    ASSERT_TRUE(waitFor("进入游戏"));
    play(1);
    picture("03-menu");
    tap("奥林匹斯");
    play(0.5);
    picture("04-servers");
    tap("斯巴达");
    play(0.5);
    picture("05-server-chosen");
    tap("确定");
    play(0.5);
    tap("进入游戏");
    play(0.6);
    picture("06-loading");
    ASSERT_TRUE(playUntil([] { return scene<scene::opening::Scene>() != nullptr; }));
    play(2.5);
    picture("07-opening");
    play(5);
    picture("08-opening");
    tap(engine::Point{240, 160});
    play(0.5);
    picture("09-skip");
    tap("跳过");
    ASSERT_TRUE(playUntil([] { return scene<scene::create_player::Scene>() != nullptr; }));
    play(1);
    picture("10-heroes");
    tap("霜语法师");
    play(0.5);
    picture("11-hero");
    tap("选择");
    play(1.5);
    picture("12-name");
    tap("确定");
    play(1);
    picture("13-town");
    EXPECT_TRUE(sees("尚未开放"));
}

TEST_F(Title, KnowsAPlayerWhoHasPlayedHere) {
    support::server().change([](sandbox::World& world) {
        auto& account = world.addAccount("老玩家", "");
        account.devices.insert(utility::Md5Generator().input("device-4711").hexadecimal());
        world.addPlayer(account, 1, 1001, "赫克托耳");
    });
    start();
    ASSERT_TRUE(waitFor("进入游戏"));
    play(0.5);
    tap("进入游戏");
    EXPECT_TRUE(waitFor("尚未开放")) << "no story, no creation";
    EXPECT_EQ(user_data::PlayerData::instance().status().name(), "赫克托耳");
}

TEST_F(Title, MakesANewAccountForOneThatTheGatewayHasForgotten) {
    global_data::AccountManager::instance().userId_ = "forgotten";
    start();
    ASSERT_TRUE(waitFor("进入游戏"));
    EXPECT_EQ(support::server().count("Passport/Login"), 1u);
    EXPECT_EQ(support::server().count("Passport/Retrieve"), 1u);
    EXPECT_NE(global_data::AccountManager::instance().userId_, "forgotten");
}

TEST_F(Title, OffersAnotherTryWhenTheChannelOrTheGatewayFails) {
    channel::script().answers["login"] = {6, "broken"};
    support::server().cut("Package/VersionCheck");
    start();
    ASSERT_TRUE(waitFor("重试"));
    picture("title-no-connection");
    tap("重试");
    ASSERT_TRUE(waitFor("登录失败"));
    channel::script().answers["login"] = {2, ""};
    tap("重试");
    EXPECT_TRUE(waitFor("进入游戏"));
}

TEST_F(Title, LogsInAnewWithAnotherChannelAccount) {
    start();
    ASSERT_TRUE(waitFor("进入游戏"));
    play(0.5);
    channel::script().userId = "other";
    tap("sandb...");
    ASSERT_TRUE(waitFor("other"));
    EXPECT_EQ(support::server().count("Passport/Retrieve"), 2u);
}

TEST_F(Title, ComesBackAfterMoreThanTenMinutesAway) {
    start();
    play(3);
    const auto away = [this](int seconds) {
        application.applicationDidEnterBackground();
        engine::setWallClock([seconds] { return std::chrono::system_clock::now() + std::chrono::seconds(seconds); });
        application.applicationWillEnterForeground();
        engine::setWallClock({});
        play(0.5);
    };
    const engine::Ref<scene::friendship::Scene> friends = createNode<scene::friendship::Scene>();
    utility::SceneSwitcher::replace(friends.get());
    play(1);
    away(599);
    EXPECT_TRUE(scene<scene::friendship::Scene>());
    away(602);
    EXPECT_TRUE(playUntil([] { return scene<scene::main_menu::Scene>() != nullptr; }));
}

}  // namespace
