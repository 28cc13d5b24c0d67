// Tests the client's settings and files on the device, and its use of device functions such as notifications and sound.
#include <json/value.h>

#include <clocale>
#include <cmath>
#include <fstream>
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
    static std::string library() { return android::pathForLibrary(); }
};

// In some locales, for example German ones, the decimal separator is a comma. This must not affect the client. The test
// writes its own locale file, so that it doesn't depend on the installed locales.
TEST_F(Device, CommaLocaleDoesNotAffectNumbers) {
    const std::uint32_t rules[] = {0x20031114, 6, 32, 34, 36, 40, 44, 48, ',' | '.' << 16, 0x0303, ',', '.'};
    std::filesystem::create_directory(folder / "commas");
    std::ofstream(folder / "commas/LC_NUMERIC").write(reinterpret_cast<const char*>(rules), sizeof rules)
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
    const std::string text = engine::Files::instance().read(library() + "qorv.log").value_or("");
    std::size_t whole = 0, at = 0;
    for (std::string line; at < text.size(); at += line.size() + 1) {
        line = text.substr(at, text.find('\n', at) - at);
        if (line.find('<') == std::string::npos || line.find(" says ") == std::string::npos) continue;
        EXPECT_TRUE(line.ends_with(", 你好>")) << line;
        EXPECT_EQ(line.find(" says "), line.rfind(" says ")) << line;
        ++whole;
    }
    EXPECT_EQ(whole, 1200u);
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
    config->setValue("a/text/deep", 9);  // replaces the text with an object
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
    const auto stored = [] { return engine::KeyValueStore::instance().text("am_password_1"); };
    auto& account = global_data::AccountManager::instance();
    for (const std::string old : {"p4ss!", "{gcm1}"}) {
        engine::KeyValueStore::instance().setText("am_password_1", old);
        account.load();
        EXPECT_EQ(account.password_, old);
        account.save();
        EXPECT_THAT(stored(), Not(HasSubstr(old)));
        account.load();
        EXPECT_EQ(account.password_, old);
    }
    std::string damaged = stored();
    ASSERT_FALSE(damaged.empty());
    damaged.back() = damaged.back() == '0' ? '1' : '0';
    engine::KeyValueStore::instance().setText("am_password_1", damaged);
    account.userId_ = "user9";
    account.load();
    EXPECT_EQ(account.password_, "");
    EXPECT_EQ(account.userId_, "") << "if the password can't be decrypted, the user ID must be cleared too";
}

TEST_F(Device, ValidatesUserNamesAndPasswords) {
    using global_data::AccountManager;
    for (const auto& [name, result] : {std::pair("abc", 0), {" abc_9 ", 0}, {"ab", 1}, {"abcdefghijk", 1}, {"ab-c", 2}})
        EXPECT_EQ(AccountManager::checkUserName(name), result) << name;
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
            delays[std::get<std::int32_t>(arguments[3])] = std::get<std::int32_t>(arguments[1]) / 1000;
            return engine::JavaValue();
        });
        java->set(kClass, "cancelNotification", "(I)V", [this](const auto& arguments) {
            delays.erase(std::get<std::int32_t>(arguments[0]));
            return engine::JavaValue();
        });
    }
    ~Reminders() override { engine::setWallClock({}); }
    static void setTime(int hour, int minute, int second) {
        std::tm day = engine::localTime();
        day.tm_hour = hour, day.tm_min = minute, day.tm_sec = second;
        const auto time = std::chrono::system_clock::from_time_t(std::mktime(&day));
        engine::setWallClock([time] { return time; });
    }
    std::map<int, int> delays;
};

TEST_F(Reminders, SchedulesActivityRemindersAtFixedHours) {
    setTime(11, 59, 59);
    utility::LocalNotificationManager::scheduleActivityNotifications();
    EXPECT_THAT(delays, ElementsAre(std::pair(1, 1), std::pair(2, 6 * 3600 + 1), std::pair(3, 9 * 3600 + 1)));
    setTime(12, 0, 0);
    EXPECT_EQ(utility::LocalNotificationManager::durationInSeconds(12), 86400);
    setTime(0, 0, 0);
    EXPECT_EQ(utility::LocalNotificationManager::durationInSeconds(12), 43200);
    global_data::AppSetting::instance().setActivityNotificationEnabled(false);
    utility::LocalNotificationManager::scheduleActivityNotifications();
    EXPECT_TRUE(delays.empty());
}

TEST_F(Reminders, SkipsEnergyReminderIfFullWithinTenMinutes) {
    // Use the packaged tables, which define how quickly energy recovers.
    engine::Files::instance().setPackageRoot(std::filesystem::absolute("../package"));
    utility::IoKit::initResourcePath();
    auto& player = user_data::PlayerData::instance();
    utility::LocalNotificationManager::scheduleEnergyNotification();
    EXPECT_TRUE(delays.empty()) << "no player data is loaded yet";
    user_data::schema::Player data;
    data.mutable_status()->set_energy(48);
    data.mutable_status()->set_max_energy(50);
    player.setPlayer(data);
    const float interval = player.energy().interval_;
    ASSERT_GT(interval, 0);
    player.setEnergy(48, 2 * interval - 599.9f);
    utility::LocalNotificationManager::scheduleEnergyNotification();
    EXPECT_TRUE(delays.empty());
    player.setEnergy(48, 2 * interval - 601);
    utility::LocalNotificationManager::scheduleEnergyNotification();
    EXPECT_THAT(delays, ElementsAre(std::pair(4, 601)));
    data.mutable_status()->set_max_energy(1'000'000);  // the delay in milliseconds doesn't fit into 32 bits
    player.setPlayer(data);
    utility::LocalNotificationManager::scheduleEnergyNotification();
    EXPECT_GT(delays[4], 601);
}

// --- Ticks

TEST_F(Device, TickSignalFiresEverySecondUntilDisconnected) {
    auto& tick = utility::GlobalScheduler::instance()->tickSignal;
    std::string told;
    utility::TickConnection first, second;
    first = tick.connect([&](float seconds) {
        told += "a" + std::to_string(std::lround(seconds));
        if (told.size() > 4) first = {};  // disconnects inside its own callback
    });
    second = tick.connect([&](float) { told += "b"; });
    for (int frame = 0; frame < 60 * 4 + 30; ++frame) engine::Director::instance().step(1.0 / 60);
    EXPECT_EQ(told, "a1ba1bbb");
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
    int logs = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        logs += entry.path().extension() == ".ui_log";
    EXPECT_EQ(logs, 1);
}

TEST_F(Device, WebPageMayCloseItsView) {
    struct Closing : native::WebViewDelegate {
        bool onRequest(const char* request) override {
            last = request;
            view = nullptr;
            return false;
        }
        engine::Ref<native::WebView> view;
        std::string last;
    } closing;
    closing.view = engine::Ref<native::WebView>::adopt(new native::WebView);
    closing.view->init(0, 0, 100, 100);
    closing.view->delegate = &closing;
    EXPECT_FALSE(sharedWebViewImpl()->sendRequestToDelegate("qorv:close()"));
    EXPECT_EQ(closing.last, "qorv:close()");
    EXPECT_TRUE(sharedWebViewImpl()->sendRequestToDelegate("http://page"))
        << "without a web view, no delegate can handle the request";
}

}  // namespace
