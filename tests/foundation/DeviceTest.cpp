// Tests the client's settings and files on the device, and its use of device functions such as notifications and sound.
#include <json/value.h>

#include <clocale>
#include <cmath>
#include <fstream>
#include <sstream>
#include <thread>

#include "JavaBridge.h"
#include "WebView.h"
#include "analytics/Record.h"
#include "engine/Audio.h"
#include "engine/Clock.h"
#include "engine/Director.h"
#include "engine/Layout.h"
#include "engine/Sprite.h"
#include "engine/Storage.h"
#include "global_data/AccountManager.h"
#include "global_data/AppSetting.h"
#include "global_data/LocalNotification.h"
#include "support/Phone.h"
#include "third_party_platform/AnySdkPlatformSdk.h"
#include "user_data/PlayerData.h"
#include "utility/ConfigFile.h"
#include "utility/GlobalScheduler.h"
#include "utility/IoKit.h"
#include "utility/Localization.h"
#include "utility/Logger.h"
#include "utility/SoundManager.h"
#include "utility/UiOperationLog.h"
#include "utility/Utf8String.h"

using namespace qorv;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

class Device : public Phone {
protected:
    std::string read(const std::string& name) const {
        return engine::Files::instance().read((folder / name).string()).value_or("nothing");
    }
    static std::string libraryFolder() { return android::pathForLibrary(); }
};

// In some locales, for example German ones, the decimal separator is a comma. This must not affect the client. The test
// writes its own locale file, so that it doesn't depend on the installed locales.
TEST_F(Device, CommaLocaleDoesNotAffectNumbers) {
    const std::uint32_t localeData[] = {0x20031114, 6, 32, 34, 36, 40, 44, 48, ',' | '.' << 16, 0x0303, ',', '.'};
    std::filesystem::create_directory(folder / "commas");
    std::ofstream(folder / "commas/LC_NUMERIC").write(reinterpret_cast<const char*>(localeData), sizeof localeData)
        << "UTF-8" << '\0';
    setenv("LOCPATH", folder.c_str(), true);
    if (!std::setlocale(LC_NUMERIC, "commas")) GTEST_SKIP() << "the C library can't load the test's locale file";
    ASSERT_EQ(std::to_string(2.5), "2,500000");

    EXPECT_EQ(utility::formatPattern("%.1f", {"2.26"}), "2.3");
    EXPECT_TRUE(engine::NineSlice::create()->setLayoutProperty("insets", engine::LayoutValue("9,9.5,9,9")));
    third_party_platform::PluginChannel::getInstance()->onPayResult(0, "", {{"Product_Price", "29.9"}});
    EXPECT_THAT(analytics::calls().back(), HasSubstr(" 29.9 CNY"));
}

TEST_F(Device, ThreadsWriteCompleteLogLines) {
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 6; ++thread)
        threads.emplace_back([thread] {
            for (int line = 0; line < 200; ++line) LOG_INFO("<%d says %d, %s>", thread, line, "你好");
        });
    for (std::thread& thread : threads) thread.join();
    std::istringstream log(engine::Files::instance().read(libraryFolder() + "qorv.log").value_or(""));
    std::size_t completeLines = 0;
    for (std::string line; std::getline(log, line);) {
        const bool isFromThread = line.find('<') != std::string::npos && line.find(" says ") != std::string::npos;
        if (!isFromThread) continue;
        EXPECT_TRUE(line.ends_with(", 你好>")) << line;
        EXPECT_EQ(line.find(" says "), line.rfind(" says ")) << line;
        ++completeLines;
    }
    EXPECT_EQ(completeLines, 1200u);
}

TEST_F(Device, InvalidTranslationsDoNotThrow) {
    write("package/DLC/config.json", R"({"app": {"language": "fr"}})");
    write(
        "package/DLC/languages/zh.json",
        R"({"GOOD": "%1% 个 %2%", "PERCENT": "100% 完成 %", "FEW": "没有", "HELLO": "你好", "ODD": 7, "OLD": "%u/%s"})");
    utility::IoKit::initResourcePath();
    utility::Localization::initialize();
    EXPECT_EQ(utility::localizedString("HELLO"), "你好") << "an unknown language must fall back to Chinese";
    EXPECT_EQ(utility::localizedString("MISSING"), "MISSING");
    EXPECT_EQ(utility::formatText("GOOD", 3, "苹果"), "3 个 苹果");
    EXPECT_EQ(utility::formatText("OLD", 3u, "x"), "3/x");
    EXPECT_THAT(utility::formatText("GOOD", 3), HasSubstr("3 个"));
    EXPECT_EQ(utility::formatText("FEW", 3, 4), "没有");
    EXPECT_EQ(utility::formatText("PERCENT", 3), "100% 完成 %");
    EXPECT_EQ(utility::formatPattern("%2%-%1% %02u %.1f %1$s 5%", {"7", "2.26"}), "2.26-7 07 2.3 7 5%");
    EXPECT_THAT(utility::formatText("MISSING", 3), HasSubstr("MISSING"));
}

TEST_F(Device, ConvertsSettingsOrReturnsDefault) {
    write("settings.json", R"({"a": {"number": 5, "text": "x", "flag": true, "off": 0, "half": 2.5}, "list": [1]})");
    auto* const config = utility::ConfigFile::create((folder / "settings.json").string());
    EXPECT_EQ(config->value("a/number", 1), 5);
    EXPECT_EQ(config->value("a/text", 1), 1);
    EXPECT_EQ(config->value("a/number", "none"), "5");
    EXPECT_EQ(config->value("a/flag", 7u), 1u);
    EXPECT_EQ(config->value("a/half", 1), 2);
    EXPECT_FALSE(config->value("a/off", true));
    EXPECT_TRUE(config->value("a/number", false));
    EXPECT_TRUE(config->value("a/text", true));
    EXPECT_EQ(config->value("a/missing", 1.5f), 1.5f);
    EXPECT_EQ(config->value("list", "none"), "none");
    EXPECT_EQ(config->value("list/b/c", 2), 2);
    config->setValue("a/text/deep", 9);  // replaces the string "a/text" with an object
    EXPECT_TRUE(config->save());
    utility::ConfigFile::close((folder / "settings.json").string());
    EXPECT_EQ(utility::ConfigFile::create((folder / "settings.json").string())->value("a/text/deep", 0), 9);

    write("half.json", R"({"app": {"language": "en"}, "net": {)");
    EXPECT_EQ(utility::ConfigFile::create((folder / "half.json").string())->value("app/language", "none"), "none");
    write("broken.json", std::string(100'000, '['));  // deeply nested JSON must not crash the parser
    Json::Value value;
    EXPECT_FALSE(utility::IoKit::loadJsonValue((folder / "broken.json").string(), value));
}

TEST_F(Device, FailedWriteKeepsOldFile) {
    const std::string path = (folder / "deep/er/file").string();
    ASSERT_TRUE(utility::IoKit::writeBinary(path, "old", 3));
    EXPECT_FALSE(utility::IoKit::writeBinary(path + "/below", "new", 3)) << "the parent path is a file, not a folder";
    EXPECT_EQ(read("deep/er/file"), "old");
}

TEST_F(Device, PasswordIsNotStoredAsPlainText) {
    auto& account = global_data::AccountManager::instance();
    account.userId_ = "user9";
    account.password_ = "p4ssword!";
    account.save();
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        const std::string bytes = engine::Files::instance().read(entry.path().string()).value_or("");
        EXPECT_THAT(bytes, Not(HasSubstr("p4ssword!"))) << entry.path();
    }
    EXPECT_THAT(engine::systemLogLines(), Not(Contains(HasSubstr("p4ssword!"))));
    account.password_.clear();
    account.load();
    EXPECT_EQ(account.password_, "p4ssword!");
    account.clearLocalAccount();
    account.load();
    EXPECT_EQ(account.password_, "");
}

TEST_F(Device, ReadsPasswordFromEarlierVersion) {
    write("own/.secret", "0123456789abcdefghijklmnopqrstuv");
    engine::KeyValueStore::instance().setText(
        "am_password_1", "gcm1 566de16561bc9311318101986293739640a6649ea66d4803f31211b3ebe7857d515faa6e3d");
    auto& account = global_data::AccountManager::instance();
    account.load();
    EXPECT_EQ(account.password_, "p4ssword!");
}

TEST_F(Device, SavingEncryptsPasswordFromOldVersion) {
    const auto storedPassword = [] { return engine::KeyValueStore::instance().text("am_password_1"); };
    auto& account = global_data::AccountManager::instance();
    for (const std::string plainPassword : {"p4ss!", "{gcm1}"}) {
        engine::KeyValueStore::instance().setText("am_password_1", plainPassword);
        account.load();
        EXPECT_EQ(account.password_, plainPassword);
        account.save();
        EXPECT_THAT(storedPassword(), Not(HasSubstr(plainPassword)));
        account.load();
        EXPECT_EQ(account.password_, plainPassword);
    }
    std::string damagedPassword = storedPassword();
    ASSERT_FALSE(damagedPassword.empty());
    damagedPassword.back() = damagedPassword.back() == '0' ? '1' : '0';
    engine::KeyValueStore::instance().setText("am_password_1", damagedPassword);
    account.userId_ = "user9";
    account.load();
    EXPECT_EQ(account.password_, "");
    EXPECT_EQ(account.userId_, "") << "if the password can't be decrypted, the user ID must be cleared too";
}

TEST_F(Device, ValidatesUserNamesAndPasswords) {
    using global_data::AccountManager;
    for (const auto& [name, expectedResult] :
         {std::pair("abc", 0), {" abc_9 ", 0}, {"ab", 1}, {"abcdefghijk", 1}, {"ab-c", 2}})
        EXPECT_EQ(AccountManager::checkUserName(name), expectedResult) << name;
    EXPECT_EQ(AccountManager::checkPassword("有密码"), 2);
    std::string text = "一二三";
    EXPECT_EQ(utility::Utf8String::length(text), 3u);
    utility::Utf8String::resize(text, 2);
    EXPECT_EQ(text, "一二");
    EXPECT_TRUE(utility::Utf8String::compareIgnoreCase("AbC9", "aBc9"));
}

// --- Reminders

class Reminders : public Device {
protected:
    Reminders() {
        const char* const kClass = "com/kestovia/tovas_anysdk/LocalNotification";
        java->set(kClass, "scheduleNotification", "(Ljava/lang/String;III)V", [this](const auto& arguments) {
            const std::int32_t milliseconds = std::get<std::int32_t>(arguments[1]);
            const std::int32_t reminderId = std::get<std::int32_t>(arguments[3]);
            secondsUntilReminder[reminderId] = milliseconds / 1000;
            return engine::JavaValue();
        });
        java->set(kClass, "cancelNotification", "(I)V", [this](const auto& arguments) {
            secondsUntilReminder.erase(std::get<std::int32_t>(arguments[0]));
            return engine::JavaValue();
        });
    }
    ~Reminders() override { engine::setWallClock({}); }
    static void setTime(int hour, int minute, int second) {
        std::tm localTime = engine::localTime();
        localTime.tm_hour = hour;
        localTime.tm_min = minute;
        localTime.tm_sec = second;
        const auto time = std::chrono::system_clock::from_time_t(std::mktime(&localTime));
        engine::setWallClock([time] { return time; });
    }
    std::map<int, int> secondsUntilReminder;  // keyed by reminder ID
};

TEST_F(Reminders, SchedulesActivityRemindersAtFixedHours) {
    setTime(11, 59, 59);
    utility::LocalNotificationManager::scheduleActivityNotifications();
    EXPECT_THAT(secondsUntilReminder,
                ElementsAre(std::pair(1, 1), std::pair(2, 6 * 3600 + 1), std::pair(3, 9 * 3600 + 1)));
    setTime(12, 0, 0);
    EXPECT_EQ(utility::LocalNotificationManager::durationInSeconds(12), 86400);
    setTime(0, 0, 0);
    EXPECT_EQ(utility::LocalNotificationManager::durationInSeconds(12), 43200);
    global_data::AppSetting::instance().setActivityNotificationEnabled(false);
    utility::LocalNotificationManager::scheduleActivityNotifications();
    EXPECT_TRUE(secondsUntilReminder.empty());
}

TEST_F(Reminders, SkipsEnergyReminderIfFullWithinTenMinutes) {
    // Use the packaged tables, which define how quickly energy recovers.
    engine::Files::instance().setPackageRoot(std::filesystem::absolute("../package"));
    utility::IoKit::initResourcePath();
    auto& player = user_data::PlayerData::instance();
    utility::LocalNotificationManager::scheduleEnergyNotification();
    EXPECT_TRUE(secondsUntilReminder.empty()) << "no player data is loaded yet";
    user_data::schema::Player data;
    data.mutable_status()->set_energy(48);
    data.mutable_status()->set_max_energy(50);
    player.setPlayer(data);
    const float secondsPerEnergy = player.energy().interval_;
    ASSERT_GT(secondsPerEnergy, 0);
    const float secondsUntilFull = 2 * secondsPerEnergy;
    player.setEnergy(48, secondsUntilFull - 599.9f);
    utility::LocalNotificationManager::scheduleEnergyNotification();
    EXPECT_TRUE(secondsUntilReminder.empty());
    player.setEnergy(48, secondsUntilFull - 601);
    utility::LocalNotificationManager::scheduleEnergyNotification();
    EXPECT_THAT(secondsUntilReminder, ElementsAre(std::pair(4, 601)));
    data.mutable_status()->set_max_energy(1'000'000);  // the reminder's delay in ms now exceeds 32 bits
    player.setPlayer(data);
    utility::LocalNotificationManager::scheduleEnergyNotification();
    EXPECT_GT(secondsUntilReminder[4], 601);
}

// --- Ticks

TEST_F(Device, TickSignalFiresEverySecondUntilDisconnected) {
    auto& tick = utility::GlobalScheduler::instance()->tickSignal;
    // Log of the calls: "a" and the rounded seconds for the first callback, "b" for the second one.
    std::string calls;
    utility::TickConnection firstConnection, secondConnection;
    firstConnection = tick.connect([&](float seconds) {
        calls += "a" + std::to_string(std::lround(seconds));
        if (calls.size() > 4) firstConnection = {};  // disconnects inside its own callback
    });
    secondConnection = tick.connect([&](float) { calls += "b"; });
    for (int frame = 0; frame < 60 * 4 + 30; ++frame) engine::Director::instance().step(1.0 / 60);
    EXPECT_EQ(calls, "a1ba1bbb");
}

// --- Sound, click log, web pages

TEST_F(Device, SoundFollowsSettings) {
    auto& sound = utility::SoundManager::instance();
    auto& setting = global_data::AppSetting::instance();
    setting.setMusicEnabled(false);
    sound.playMusic("media/music/title.mp3", true);
    EXPECT_FALSE(engine::Audio::instance().isMusicPlaying());
    setting.setMusicEnabled(true);
    sound.playMusic("media/music/title.mp3", true);
    EXPECT_FALSE(engine::Audio::instance().isMusicPlaying())
        << "this track is already the current one, so the call has no effect";
    sound.playMusic("media/music/town.mp3", true);
    EXPECT_TRUE(engine::Audio::instance().isMusicPlaying());
    setting.setSoundEffectEnabled(false);
    sound.playUiEffect(utility::SoundManager::kButton);
    EXPECT_TRUE(engine::Audio::instance().playedEffects().empty());
}

TEST_F(Device, UiOperationLogPersistsClicks) {
    global_data::AccountManager::instance().userId_ = "../../evil";
    utility::UiOperationLog log;
    EXPECT_FALSE(log.clicked(utility::UiOperationLog::kDrawCard));
    log.click(utility::UiOperationLog::kDrawCard);
    EXPECT_TRUE(utility::UiOperationLog().clicked(utility::UiOperationLog::kDrawCard));
    EXPECT_FALSE(utility::UiOperationLog().clicked(utility::UiOperationLog::kEnterHeroList));
    // The user ID contains a path, but the click log must stay in the client's folder.
    int logCount = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.path().extension() == ".ui_log") ++logCount;
    EXPECT_EQ(logCount, 1);
}

TEST_F(Device, WebPageMayCloseItsView) {
    struct ClosingDelegate : native::WebViewDelegate {
        bool onRequest(const char* request) override {
            lastRequest = request;
            view = nullptr;
            return false;
        }
        engine::Ref<native::WebView> view;
        std::string lastRequest;
    } closingDelegate;
    closingDelegate.view = engine::Ref<native::WebView>::adopt(new native::WebView);
    closingDelegate.view->init(0, 0, 100, 100);
    closingDelegate.view->delegate = &closingDelegate;
    EXPECT_FALSE(sharedWebViewImpl()->sendRequestToDelegate("qorv:close()"));
    EXPECT_EQ(closingDelegate.lastRequest, "qorv:close()");
    EXPECT_TRUE(sharedWebViewImpl()->sendRequestToDelegate("http://page"))
        << "without a web view, no delegate can handle the request";
}

}  // namespace
