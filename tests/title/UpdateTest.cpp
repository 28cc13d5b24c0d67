// Tests for content updates and application updates, including failed downloads.
#include "Contract/System/Package/VersionCheckOutput.pb.h"
#include "Entity/System/Package/ClientInfo.pb.h"
#include "Routes.h"
#include "analytics/Record.h"
#include "channel/Simulation.h"
#include "net/builder/SystemBuilders.h"
#include "scene/main_menu/MainMenuScene.h"
#include "support/Title.h"
#include "updater/UpdateUtils.h"
#include "utility/IoKit.h"
#include "utility/Localization.h"
#include "utility/Md5Generator.h"

using namespace qorv;
using pb::entity::system::package::ClientUpdateInfo;
using pb::entity::system::package::ContentUpdateInformation;

namespace {

class Updates : public Title {
protected:
    /// Adds a file to the content update and uploads it to the update server.
    void addUpdateFile(const std::string& name, const std::string& bytes) {
        auto& entry = *contentUpdate.add_entries();
        entry.set_url(name);
        entry.set_path_name(name);
        entry.set_size(unsigned(bytes.size()));
        entry.set_md5(utility::Md5Generator().input(bytes).hexadecimal());
        const std::string address = support::server().addFile(name, bytes);
        contentUpdate.set_update_server(address.substr(0, address.size() - name.size()));
        contentUpdate.set_number_of_files(unsigned(contentUpdate.entries_size()));
    }
    void publishUpdate(ClientUpdateInfo::CheckResult result) {
        contentUpdate.mutable_content_version()->set_language("zh");
        contentUpdate.mutable_content_version()->set_serial_no(9);
        contentUpdate.set_total_size(0);
        support::server().updateWorld([&](sandbox::World& world) {
            world.clientUpdateInfo.set_result(result);
            *world.clientUpdateInfo.mutable_content_update_info() = contentUpdate;
        });
    }
    static std::string readInstalledFile(const std::string& name) {
        return engine::Files::instance().read(updater::UpdateUtils::pathForUpdateContent(name)).value_or("nothing");
    }
    ContentUpdateInformation contentUpdate;
};

TEST_F(Updates, ClientDescriptionContainsScreenSize) {
    engine::Graphics::loseContext();
    if (!engine::Graphics::start(1280, 720)) GTEST_SKIP() << "no graphics on this machine";
    pb::entity::system::package::ClientInfo client;
    net::remote_api::builder::entity::system::package::ClientInfoBuilder::output(&client);
    EXPECT_EQ(client.resolution().size_in_pixel().width(), 1280);
    EXPECT_EQ(client.resolution().size_in_pixel().height(), 720);
}

TEST_F(Updates, DownloadsAllFilesBeforeLogin) {
    addUpdateFile("zh/first.txt", "one");
    addUpdateFile("zh/second.txt", std::string(200'000, 'x'));
    addUpdateFile("zh/empty.txt", "");
    addUpdateFile("languages/zh.json", R"({"EXIT_GAME": "真的吗？"})");
    publishUpdate(ClientUpdateInfo::ContentUpdateAvailable);
    start();
    ASSERT_TRUE(playUntil([] { return readInstalledFile("zh/first.txt") == "one"; }));
    support::server().updateWorld(
        [](sandbox::World& world) { world.clientUpdateInfo.set_result(ClientUpdateInfo::NoUpdate); });
    ASSERT_TRUE(waitFor("进入游戏"));
    EXPECT_EQ(readInstalledFile("zh/second.txt").size(), 200'000u);
    EXPECT_EQ(readInstalledFile("zh/empty.txt"), "");
    EXPECT_EQ(utility::localizedString("EXIT_GAME"), "真的吗？");
    updater::UpdateUtils::ContentVersion version;
    EXPECT_TRUE(updater::UpdateUtils::loadUpdateContentVersion(&version));
    EXPECT_EQ(version.serial_no(), 9u);
    EXPECT_FALSE(updater::UpdateUtils::isPreviousUpdateIncomplete());
}

TEST_F(Updates, ResumesInterruptedDownload) {
    const std::string fileContent = std::string(90'000, 'y') + std::string(60'000, 'z');
    addUpdateFile("zh/long.txt", fileContent);
    contentUpdate.mutable_content_version()->set_language("zh");
    contentUpdate.mutable_content_version()->set_serial_no(9);
    contentUpdate.set_total_size(0);
    ASSERT_TRUE(updater::UpdateUtils::saveContentUpdateInformation(contentUpdate));
    const std::string downloadedPart = fileContent.substr(0, 100'000);
    ASSERT_TRUE(utility::IoKit::writeBinary(updater::UpdateUtils::pathForUpdateContent("zh/long.txt.tmp"),
                                            downloadedPart.data(), downloadedPart.size()));
    start();
    play(1);
    saveScreenshot("update-content");
    ASSERT_TRUE(waitFor("进入游戏"));
    EXPECT_EQ(readInstalledFile("zh/long.txt"), fileContent);
}

TEST_F(Updates, StartsNormallyWithDamagedUpdateList) {
    const std::string list = updater::UpdateUtils::pathForUpdateContent("updating_progress");
    ASSERT_TRUE(utility::IoKit::writeBinary(list, "\xff", 1));
    start();
    ASSERT_TRUE(playUntil([] { return scene<scene::main_menu::Scene>() != nullptr; }));
    EXPECT_FALSE(sees("修复")) << "the menu must be hidden until the login has finished";
    EXPECT_TRUE(waitFor("进入游戏"));
    EXPECT_FALSE(updater::UpdateUtils::isPreviousUpdateIncomplete());
}

TEST_F(Updates, RejectsDamagedFilesAndUnsafePaths) {
    addUpdateFile("zh/good.txt", "good");
    contentUpdate.mutable_entries(0)->set_md5("0123");
    publishUpdate(ClientUpdateInfo::ContentUpdateAvailable);
    start();
    ASSERT_TRUE(waitFor("下载的文件已损坏"));
    saveScreenshot("update-damaged");
    EXPECT_EQ(readInstalledFile("zh/good.txt"), "nothing");

    contentUpdate.Clear();
    addUpdateFile("../../escaped.txt", "evil");
    publishUpdate(ClientUpdateInfo::ContentUpdateAvailable);
    tap("重新下载");
    ASSERT_TRUE(waitFor("无法写入文件"));
}

TEST_F(Updates, RetryReplacesCaptivePortalPage) {
    const std::string fileContent(50'000, 'x');
    addUpdateFile("zh/file.txt", fileContent);
    support::server().addFile("zh/file.txt", "<html>Log in to this network</html>");
    publishUpdate(ClientUpdateInfo::ContentUpdateAvailable);
    start();
    ASSERT_TRUE(waitFor("下载的文件已损坏"));
    support::server().addFile("zh/file.txt", fileContent);
    support::server().updateWorld(
        [](sandbox::World& world) { world.clientUpdateInfo.set_result(ClientUpdateInfo::NoUpdate); });
    tap("重试");
    EXPECT_TRUE(playUntil([] { return sees("下载的文件已损坏") || sees("进入游戏"); }));
    EXPECT_EQ(readInstalledFile("zh/file.txt"), fileContent);
}

TEST_F(Updates, OptionalClientUpdateCanBeSkipped) {
    publishUpdate(ClientUpdateInfo::ClientUpdateAvailable);
    support::server().updateWorld([](sandbox::World& world) {
        world.clientUpdateInfo.set_method(ClientUpdateInfo::Optional);
        world.clientUpdateInfo.mutable_version()->set_major(2);
        world.clientUpdateInfo.mutable_client_update_information()->set_market_url("http://market");
    });
    start();
    ASSERT_TRUE(waitFor("有新版本可用"));
    saveScreenshot("update-client-offer");
    tap("取消");
    EXPECT_TRUE(waitFor("进入游戏"));
}

class ClientUpdate : public Updates {
protected:
    static constexpr unsigned kUnknownSize = 0;
    ClientUpdate() {
        java->set(kUtilityClass, "installPackage", "(Ljava/lang/String;)V",
                  [&](const std::vector<engine::JavaValue>& arguments) {
                      const auto& path = std::get<std::string>(arguments.at(0));
                      EXPECT_TRUE(path.ends_with(".apk")) << path;
                      receivedPackages.push_back(engine::Files::instance().read(path).value_or("nothing"));
                      return engine::JavaValue();
                  });
        publishUpdate(ClientUpdateInfo::AllUpdateAvailable);
        offerClientUpdate("damaged", kUnknownSize);
    }
    /// Makes the server offer a new version of the application. `package` is the content of the installation package,
    /// and `size` its reported size or `kUnknownSize`.
    static void offerClientUpdate(const std::string& package, unsigned size) {
        const std::string address = support::server().addFile("game.apk", package);
        support::server().updateWorld([&](sandbox::World& world) {
            world.clientUpdateInfo.set_method(ClientUpdateInfo::Force);
            world.clientUpdateInfo.mutable_client_update_information()->set_market_url("http://market");
            world.clientUpdateInfo.mutable_client_update_information()->set_download_url(address);
            world.clientUpdateInfo.mutable_client_update_information()->set_file_size(size);
        });
    }
    /// Contents of the installation packages that the game has passed to the device. The simulated device doesn't
    /// install them.
    std::vector<std::string> receivedPackages;
};

TEST_F(ClientUpdate, ReportsFullStorageAndAllowsRetry) {
    const auto downloadedPackage = folder / ".com.kestovia.tovas/library/package/client_7_0_0_0.apk.tmp";
    std::filesystem::create_directories(downloadedPackage.parent_path());
    std::filesystem::create_symlink("/dev/full", downloadedPackage);
    start();
    ASSERT_TRUE(waitFor("无法写入文件"));
    saveScreenshot("update-client-no-room");
    std::filesystem::remove(downloadedPackage);
    tap("重试");
    ASSERT_TRUE(playUntil([&] { return !receivedPackages.empty(); }));
    EXPECT_EQ(receivedPackages.front(), "damaged");
}

TEST_F(ClientUpdate, OffersUpdateAgainIfNotInstalled) {
    start();
    ASSERT_TRUE(waitFor("等待安装"));
    saveScreenshot("update-client-install");

    application.applicationDidEnterBackground();
    support::setDeviceClock(support::kNow + 60 * 60);
    application.applicationWillEnterForeground();
    support::setDeviceClock(support::kNow);
    ASSERT_TRUE(waitFor("当前版本过旧")) << "the update wasn't installed, so it must be offered again";
    offerClientUpdate("exchanged", 9);
    tap("更新");
    ASSERT_TRUE(playUntil([&] { return receivedPackages.size() == 2; }));

    routes::toTitleWithoutFade();  // simulates a restart of the game
    offerClientUpdate("whole", 5);
    ASSERT_TRUE(playUntil([&] { return receivedPackages.size() == 3; }));
    EXPECT_THAT(receivedPackages, testing::ElementsAre("damaged", "exchanged", "whole"));
}

}  // namespace
