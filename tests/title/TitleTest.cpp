// Tests the game from its launch to the town: the title screen, the login, and errors on the way.
#include "Contract/Game/Server/GameEnterOutput.pb.h"
#include "Routes.h"
#include "channel/Simulation.h"
#include "engine/Audio.h"
#include "engine/Files.h"
#include "engine/Sprite.h"
#include "engine/Storage.h"
#include "global_data/AccountManager.h"
#include "interface/Screen.h"
#include "scene/SceneSwitcher.h"
#include "scene/charge/ChargeScene.h"
#include "scene/create_player/CreatePlayerScene.h"
#include "scene/friendship/FriendshipScene.h"
#include "scene/logo/LogoScene.h"
#include "scene/main_menu/MainMenuScene.h"
#include "scene/opening/OpeningScene.h"
#include "support/Title.h"
#include "user_data/PlayerData.h"
#include "utility/Md5Generator.h"

using namespace qorv;

namespace {

const std::string kDeviceIdHash = utility::Md5Generator().input("device-4711").hexadecimal();

/// Fixture for an end-to-end test that launches the game and plays until the town appears. The test runs once in
/// Chinese and once in English.
class Tour : public Title, public testing::WithParamInterface<const char*> {
protected:
    Tour() { engine::setDeviceLanguage(GetParam()); }
    ~Tour() override { engine::setDeviceLanguage("zh"); }
    static std::string localized(const char* chinese, const char* english) {
        return GetParam() == std::string("zh") ? chinese : english;
    }
    static void saveTourScreenshot(const char* name) { saveScreenshot(std::string("tour-") + GetParam() + "-" + name); }
};
INSTANTIATE_TEST_SUITE_P(, Tour, testing::Values("zh", "en"), [](const auto& info) { return info.param; });

TEST_P(Tour, NewPlayerReachesTown) {
    start();
    play(0.5);
    saveTourScreenshot("01-logo");
    EXPECT_TRUE(scene<scene::logo::Scene>());
    play(2.5);
    EXPECT_TRUE(scene<scene::main_menu::Scene>());
    saveTourScreenshot("02-title");
    ASSERT_TRUE(waitFor(localized("进入游戏", "Play")));
    play(1);
    saveTourScreenshot("03-menu");
    tap("奥林匹斯");
    play(0.5);
    tap("斯巴达");
    play(0.5);
    saveTourScreenshot("04-servers");
    tap(localized("确定", "OK"));
    play(0.5);
    tap(localized("进入游戏", "Play"));
    ASSERT_TRUE(playUntil([] { return scene<scene::opening::Scene>() != nullptr; }));
    play(2.5);
    saveTourScreenshot("05-opening");
    tap(engine::Point{240, 160});
    play(0.5);
    saveTourScreenshot("06-skip");
    tap(localized("跳过", "Skip"));
    ASSERT_TRUE(playUntil([] { return scene<scene::create_player::Scene>() != nullptr; }));
    play(1);
    saveTourScreenshot("07-heroes");
    tap(localized("霜语法师", "Frostwhisper"));
    play(0.5);
    saveTourScreenshot("08-hero");
    tap(localized("选择", "Choose"));
    play(1.5);
    saveTourScreenshot("09-name");
    tap(localized("确定", "OK"));
    play(1);
    saveTourScreenshot("10-town");
    EXPECT_TRUE(waitFor(localized("登录奖励", "Login rewards")));
    EXPECT_EQ(user_data::PlayerData::instance().heroes().size(), 1u);
}

TEST_F(Title, ReturningPlayerSkipsCharacterCreation) {
    support::server().updateWorld([](sandbox::World& world) {
        auto& account = world.addAccount("老玩家", "");
        account.add_devices(kDeviceIdHash);
        world.addPlayer(account, 1, 1001, "赫克托耳");
    });
    start();
    ASSERT_TRUE(waitFor("进入游戏"));
    play(0.5);
    tap("进入游戏");
    EXPECT_TRUE(waitFor("登录奖励")) << "the opening and the character creation must be skipped";
    EXPECT_EQ(user_data::PlayerData::instance().status().name(), "赫克托耳");
}

TEST_F(Title, ShortensLongAccountName) {
    setJavaResult("getAccountDisplayString", std::string("一位名字特别特别长的渠道用户"));
    start();
    ASSERT_TRUE(waitFor("进入游戏"));
    play(0.5);
    saveScreenshot("title-long-account");
    const auto* const nameLabel = find("一位名字");
    ASSERT_TRUE(nameLabel);
    EXPECT_LT(nameLabel->contentSize().width, 110) << "the name must fit on its button";
}

TEST_F(Title, ReplacesAccountUnknownToGateway) {
    global_data::AccountManager::instance().userId_ = "forgotten";
    start();
    ASSERT_TRUE(waitFor("进入游戏"));
    EXPECT_EQ(support::server().countRequests("Passport/Login"), 1u);
    EXPECT_EQ(support::server().countRequests("Passport/Retrieve"), 1u);
    EXPECT_NE(global_data::AccountManager::instance().userId_, "forgotten");
}

TEST_F(Title, OffersRetryWhenChannelOrGatewayFails) {
    constexpr int kLoginSucceeded = 2, kLoginFailed = 6;
    channel::simulation().responses["login"] = {kLoginFailed, "broken"};
    support::server().cutNextResponse("Package/VersionCheck");
    start();
    ASSERT_TRUE(waitFor("重试"));
    saveScreenshot("title-no-connection");
    tap("重试");
    ASSERT_TRUE(waitFor("登录失败"));
    channel::simulation().responses["login"] = {kLoginSucceeded, ""};
    tap("重试");
    EXPECT_TRUE(waitFor("进入游戏"));
}

TEST_F(Title, OffersRetryWhileChannelDoesNotRespond) {
    const auto usualResponses = std::exchange(channel::simulation().responses, {});
    start();
    ASSERT_TRUE(waitFor("正在等待渠道登录"));
    saveScreenshot("title-channel");
    tap("重试");
    ASSERT_TRUE(waitFor("正在等待渠道登录"));
    EXPECT_THAT(channel::simulation().calls, testing::Contains("login").Times(2));
    channel::simulation().responses = usualResponses;
    constexpr int kLoginSucceeded = 2;
    channel::reportActionResult(kLoginSucceeded);  // arrives after the retry, but must still be accepted
    EXPECT_TRUE(waitFor("进入游戏"));
    EXPECT_FALSE(sees("正在等待渠道登录"));
}

TEST_F(Title, RetryRemainsAfterCancellingExit) {
    start();
    ASSERT_TRUE(waitFor("进入游戏"));
    play(0.5);
    support::server().cutNextResponse("Passport/Retrieve");
    tap("sandb...");
    ASSERT_TRUE(waitFor("重试"));
    engine::TouchDispatcher::instance().pressBackKey();
    play(0.5);
    tap("取消");
    play(0.5);
    tap("重试");
    EXPECT_TRUE(waitFor("进入游戏"));
}

TEST_F(Title, FailedFirstEntryCreatesPlayerOnlyOnce) {
    start();
    ASSERT_TRUE(waitFor("进入游戏"));
    play(0.5);
    tap("进入游戏");
    ASSERT_TRUE(playUntil([] { return scene<scene::opening::Scene>() != nullptr; }));
    play(0.5);
    tap(engine::Point{240, 160});
    tap("跳过");
    ASSERT_TRUE(playUntil([] { return scene<scene::create_player::Scene>() != nullptr; }));
    play(1);
    tap("霜语法师");
    play(0.5);
    tap("选择");
    play(1.5);
    support::server().cutNextResponse("game/Enter");
    tap("确定");
    ASSERT_TRUE(waitFor("重试"));
    tap("取消");
    play(0.5);
    tap("确定");
    EXPECT_TRUE(waitFor("登录奖励"));
    EXPECT_EQ(support::server().countRequests("UserData/PlayerCreate"), 1u);
}

TEST_F(Title, SwitchingChannelUserLogsInAgain) {
    start();
    ASSERT_TRUE(waitFor("进入游戏"));
    play(0.5);
    channel::simulation().userId = "other";
    tap("sandb...");
    ASSERT_TRUE(waitFor("other"));
    EXPECT_EQ(support::server().countRequests("Passport/Retrieve"), 2u);
}

TEST_F(Title, RenewsExpiredLoginBeforeEnteringGame) {
    start();
    ASSERT_TRUE(waitFor("进入游戏"));
    play(0.5);
    support::server().updateWorld([](sandbox::World& world) {
        for (const unsigned server : {1, 2})
            world.addPlayer(*world.findAccountByDevice(kDeviceIdHash), server, 1001, "她");
    });
    tap("修复");  // reloads the title screen, which then shows the new players
    ASSERT_TRUE(waitFor("斯巴达"));
    play(0.5);
    tap("斯巴达");
    play(0.5);
    tap("奥林匹斯");
    tap("确定");
    play(0.5);
    pb::contract::game::server::GameEnterOutput loginExpiredResponse;
    loginExpiredResponse.mutable_contact()->set_code(sandbox::kBadToken);
    loginExpiredResponse.mutable_contact()->set_text("登录已过期");
    loginExpiredResponse.mutable_events()->add_events()->set_event(pb::entity::game::event_data::EventList::RELOGIN);
    for (int i = 0; i < 2; ++i) support::server().setNextResponse("game/Enter", loginExpiredResponse);
    tap("进入游戏");
    ASSERT_TRUE(waitFor("登录已过期")) << "the server refuses the renewed login too";
    EXPECT_EQ(support::server().countRequests("Passport/Login"), 2u);
    tap("取消");
    play(0.5);
    tap("奥林匹斯");
    play(0.5);
    tap("确定");
    play(0.5);
    tap("进入游戏");
    EXPECT_TRUE(waitFor("登录奖励"));
    EXPECT_EQ(support::server().countRequests("Passport/Login"), 3u);
    EXPECT_EQ(support::server().requests().back().server, "s1") << "the player selected this server";
}

class DamagedContent : public Title {
protected:
    /// Writes a damaged file to the folder of downloaded content. The game prefers files in this folder to those in the
    /// package.
    void writeDamagedFile(const std::string& name) const {
        write(".com.kestovia.tovas/library/DLC/" + name, "damaged");
    }
};

TEST_F(DamagedContent, FallsBackToPackagedFiles) {
    writeDamagedFile("dist_logo.png");
    writeDamagedFile("interface/zh/main_menu_scene/main_ui.layout");
    start();
    EXPECT_TRUE(waitFor("进入游戏"));
}

TEST_F(DamagedContent, RepairRestoresPictures) {
    start();
    ASSERT_TRUE(waitFor("进入游戏"));
    writeDamagedFile("textures/atlas.txt");
    engine::Files::instance().invalidateContent();
    routes::toTitleWithoutFade();
    play(1);
    ASSERT_TRUE(waitFor("修复"));
    play(0.5);
    saveScreenshot("title-damaged");
    tap("修复");
    play(1);
    ASSERT_TRUE(waitFor("进入游戏"));
    play(0.5);
    saveScreenshot("title-repaired");
    const auto* const buttonPicture = dynamic_cast<engine::NineSlice*>(find("进入游戏")->parent()->children().front());
    EXPECT_TRUE(buttonPicture && buttonPicture->frame());
}

TEST_F(DamagedContent, OffersRepairIfSceneCannotOpen) {
    const auto damageLayout = [this](const char* name) {
        writeDamagedFile(std::string("interface/zh/") + name + "/main_ui.layout");
        engine::Files::instance().invalidateContent();
    };
    const auto repair = [] {
        ASSERT_TRUE(waitFor("无法打开这里"));
        play(0.5);
        saveScreenshot("title-no-scene");
        tap("确定");
        ASSERT_TRUE(waitFor("进入游戏"));
        play(0.5);
        tap("修复");
        ASSERT_TRUE(waitFor("进入游戏"));
        play(0.5);
    };
    start();
    ASSERT_TRUE(waitFor("进入游戏"));
    play(0.5);
    damageLayout("loading_scene");
    tap("进入游戏");
    repair();
    tap("进入游戏");
    ASSERT_TRUE(playUntil([] { return scene<scene::opening::Scene>() != nullptr; }));

    damageLayout("charge_scene");
    routes::pushChargeScene();
    repair();
    routes::pushChargeScene();
    EXPECT_TRUE(playUntil([] { return scene<scene::charge::Scene>() != nullptr; }));
}

TEST_F(Title, GameRestartsInSameProcess) {
    constexpr const char* kVersionCheck = "Package/VersionCheck";
    support::server().holdRequests(kVersionCheck);
    {
        ApplicationDelegate previousGame;
        ASSERT_TRUE(previousGame.applicationDidFinishLaunching());
        ASSERT_TRUE(support::repeatUntil([] { engine::Director::instance().step(1.0 / 30); },
                                         [] { return support::server().countRequests(kVersionCheck) != 0; }));
        previousGame.applicationDidEnterBackground();
    }
    support::server().releaseRequests(kVersionCheck);
    start();
    ASSERT_TRUE(waitFor("进入游戏"));
    EXPECT_FALSE(engine::Audio::instance().areEffectsPaused());
    EXPECT_TRUE(engine::Audio::instance().isMusicPlaying());
}

// The player selects a server and confirms before the selection animation has ended. When the server list is opened
// again, it must show the selected server.
TEST_F(Title, ReopenedServerListShowsChosenServer) {
    const auto tapQuickly = [](const std::string& text) {
        engine::TextLabel* const label = find(text);
        ASSERT_TRUE(label);
        const engine::Point position = label->toWorldSpace({5, 5});
        engine::TouchDispatcher::instance().beginTouch(position);
        engine::TouchDispatcher::instance().endTouch(position);
        play(0.05);
    };
    start();
    ASSERT_TRUE(waitFor("进入游戏"));
    play(1);
    tap("奥林匹斯");
    play(0.5);
    tapQuickly("斯巴达");
    tapQuickly("确定");
    play(1);
    tap("斯巴达");
    play(0.5);
    saveScreenshot("title-servers-reopened");
    const auto lists = findNodes<scene::main_menu::ServerListUi>(engine::Director::instance().runningScene());
    ASSERT_EQ(lists.size(), 1u);
    unsigned count = 0;
    for (const auto* const label : findNodes<engine::TextLabel>(lists[0])) {
        if (label->text() != "斯巴达") continue;
        ++count;
        EXPECT_EQ(label->opacity(), 255);
    }
    EXPECT_EQ(count, 2u) << "the name must appear as the chosen server and in the list";
}

TEST_F(Title, ServerListShowsPartOfNextRow) {
    using namespace scene::main_menu;
    start();
    engine::Director::instance().replace(engine::Scene::create());
    play(0.1);
    GameServerSequence allServers;
    for (unsigned id = 1; id <= 20; ++id) {
        allServers.add_servers()->set_unique_id(id);
        allServers.mutable_servers()->rbegin()->set_name("服务器 " + std::to_string(id));
    }
    for (int recentCount = 0; recentCount <= 12; ++recentCount) {
        GameServerSequence recentServers;
        for (int i = 0; i < recentCount; ++i) *recentServers.add_servers() = allServers.servers(i);
        const engine::Ref<ServerListPanel> panel =
            createNode<ServerListPanel>(std::make_shared<ServerGroup>(allServers, recentServers, recentServers));
        engine::Director::instance().runningScene()->addChild(panel.get());
        play(0.5);
        saveScreenshot("title-servers-" + std::to_string(recentCount));
        bool hasCutItem = false;
        const std::function<void(engine::Node*)> findCutItem = [&](engine::Node* node) {
            const auto isVisibleAt = [&](float y) { return node->canBeTouchedAt(node->toWorldSpace({20, y})); };
            const bool isBottomHidden = isVisibleAt(25) && !isVisibleAt(3);
            hasCutItem |= dynamic_cast<ServerListItem*>(node) && isBottomHidden;
            for (engine::Node* const child : node->children()) findCutItem(child);
        };
        findCutItem(panel.get());
        EXPECT_TRUE(hasCutItem) << recentCount;
        panel->removeFromParent();
    }
}

TEST_F(Title, ReturnsToTitleAfterTenMinutesInBackground) {
    start();
    play(3);
    const auto spendInBackground = [this](int seconds) {
        application.applicationDidEnterBackground();
        support::setDeviceClock(support::kNow + seconds);
        application.applicationWillEnterForeground();
        support::setDeviceClock(support::kNow);
        play(0.5);
    };
    const engine::Ref<scene::friendship::Scene> friends = createNode<scene::friendship::Scene>();
    utility::SceneSwitcher::replace(friends.get());
    play(1);
    spendInBackground(599);
    EXPECT_TRUE(scene<scene::friendship::Scene>());
    spendInBackground(602);
    EXPECT_TRUE(playUntil([] { return scene<scene::main_menu::Scene>() != nullptr; }));
}

}  // namespace
