// Tests for the settings scene: switches, gift codes, feedback, news, help, and deleting the player's character.
#include "Contract/Game/Promotion/CodeRedeemInput.pb.h"
#include "Contract/Game/Server/NewsBoardOutput.pb.h"
#include "Contract/Game/UserData/FeedBackInput.pb.h"
#include "control/AnnouncementBar.h"
#include "engine/Audio.h"
#include "engine/EditBox.h"
#include "engine/Storage.h"
#include "global_data/AppSetting.h"
#include "global_data/PlayerStorage.h"
#include "scene/equipment/ManageScene.h"
#include "scene/hero/ManageScene.h"
#include "scene/main_menu/MainMenuScene.h"
#include "scene/opening/OpeningScene.h"
#include "scene/reward_list/RewardListScene.h"
#include "scene/setting/SettingScene.h"
#include "support/Title.h"
#include "town/Town.h"
#include "utility/Md5Generator.h"
#include "utility/SoundManager.h"

using namespace qorv;
using pb::contract::game::promotion::CodeRedeemInput;
using pb::contract::game::server::NewsBoardOutput;
using pb::contract::game::user_data::FeedbackInput;

namespace {

template <class Base>
class WithSettings : public Base {
protected:
    static void scrollDown() {
        auto& finger = engine::TouchDispatcher::instance();
        finger.beginTouch({150, 60});
        for (float y = 60; y <= 260; y += 20) {
            finger.moveTouch({150, y});
            Base::play(0.03);
        }
        finger.endTouch({150, 260});
        Base::play(1);
    }
};

class Settings : public WithSettings<InTown> {
protected:
    void openSettings(unsigned level = 1) {
        updatePlayerState([&](auto& state) { state.mutable_player()->mutable_status()->set_level(level); });
        user_data::PlayerData::instance().setPlayer(player);
        screen = nullptr;
        engine::Director::instance().replace(createNode<scene::setting::Scene>());
        play(0.5);
    }
    /// Taps the switch in the row with this name.
    static void tapSwitch(const char* name) { tapInstantly({364, centerOfText(name).y}); }
    static bool storedFlag(const char* key) { return engine::KeyValueStore::instance().flag(key, true); }
    /// Types `text` into the open popup's text field.
    static void typeText(const std::string& text) {
        tap(engine::Point{240, 165});
        ASSERT_TRUE(engine::EditBox::findFocused());
        engine::EditBox::type(text);
        play(0.1);
    }
};

TEST_F(Settings, SwitchesTakeEffectImmediatelyAndAreSaved) {
    openSettings();
    saveScreenshot("settings");
    const struct {
        const char* name;
        const char* key;
        bool (global_data::AppSetting::*isOn)() const;
    } switches[] = {
        {"音乐", "setting_music_enabled", &global_data::AppSetting::isMusicEnabled},
        {"音效", "setting_sound_enabled", &global_data::AppSetting::isSoundEffectEnabled},
        {"聊天提醒", "setting_chat_notificaiton_enabled", &global_data::AppSetting::isChatNotificationEnabled},
        {"每日活动提醒", "setting_activity_notification_enabled",
         &global_data::AppSetting::isActivityNotificationEnabled},
        {"体力恢复提醒", "setting_energy_notification_enabled", &global_data::AppSetting::isEnergyNotificationEnabled},
    };
    const auto& settings = global_data::AppSetting::instance();
    for (const auto& [name, key, isOn] : switches) {
        EXPECT_TRUE((settings.*isOn)()) << name;
        tapSwitch(name);
        EXPECT_FALSE((settings.*isOn)()) << name;
        EXPECT_FALSE(storedFlag(key)) << name;
    }
    play(0.3);
    saveScreenshot("settings-off");
    openSettings();
    tapSwitch("音效");
    tapSwitch("音效");
    tapSwitch("音乐");
    EXPECT_FALSE(settings.isSoundEffectEnabled()) << "two taps restore the saved setting";
    EXPECT_TRUE(settings.isMusicEnabled()) << "the switch starts in its saved position, so one tap enables music";
}

TEST_F(Settings, EnablingMusicStartsCurrentTrack) {
    global_data::AppSetting::instance().setMusicEnabled(false);
    utility::SoundManager::instance().playMusic("media/music/town.mp3", true);
    openSettings();
    tapSwitch("音乐");
    EXPECT_TRUE(engine::Audio::instance().isMusicPlaying());
    EXPECT_EQ(engine::Audio::instance().music(), "media/music/town.mp3");
    tapSwitch("音乐");
    EXPECT_FALSE(engine::Audio::instance().isMusicPlaying());
}

TEST_F(Settings, SwitchCancelsAndRestoresDailyReminders) {
    constexpr const char* kClass = "com/kestovia/tovas_anysdk/LocalNotification";
    std::set<int> reminders = {1, 2, 3, 4};
    java->set(kClass, "scheduleNotification", "(Ljava/lang/String;III)V", [&](const auto& arguments) {
        reminders.insert(std::get<std::int32_t>(arguments[3]));
        return engine::JavaValue();
    });
    java->set(kClass, "cancelNotification", "(I)V", [&](const auto& arguments) {
        reminders.erase(std::get<std::int32_t>(arguments[0]));
        return engine::JavaValue();
    });
    openSettings();
    tapSwitch("每日活动提醒");
    EXPECT_EQ(reminders, std::set{4});
    tapSwitch("每日活动提醒");
    EXPECT_EQ(reminders, (std::set{1, 2, 3, 4}));
}

TEST_F(Settings, RedeemsGiftCodesAndShowsRewards) {
    openSettings();
    scrollDown();
    saveScreenshot("settings-end");
    const auto redeemCode = [](const char* code) {
        tap("兑换礼包码");
        play(0.3);
        typeText(code);
        saveScreenshot("settings-code");
        tap("兑换");
        play(0.5);
    };
    redeemCode("WRONG");
    EXPECT_TRUE(sees("礼包码无效"));
    tap("取消");
    play(0.3);
    redeemCode("ECHO");
    EXPECT_FALSE(engine::EditBox::findFocused());
    redeemCode("NECTAR");
    ASSERT_TRUE(waitFor("点击任意处继续"));
    EXPECT_TRUE(sees("圣酒"));
    tap(engine::Point{30, 200});
    play(0.3);
    redeemCode("OLYMPUS");
    EXPECT_TRUE(scene<scene::reward_list::Scene>());
    tap("确定");
    EXPECT_TRUE(scene<scene::setting::Scene>());
}

TEST_F(Settings, LimitsInputByCharactersNotBytes) {
    openSettings();
    scrollDown();
    const auto textOfLength = [](int characterCount) {
        std::string text;
        for (int i = 0; i < characterCount; ++i) text += "战";
        return text;
    };
    tap("兑换礼包码");
    play(0.3);
    typeText(textOfLength(40));
    tap("兑换");
    EXPECT_EQ(support::server().lastRequest<CodeRedeemInput>("Promotion/CodeRedeem").data().code(), textOfLength(32));
    ASSERT_TRUE(waitFor("取消"));
    tap("取消");
    play(0.3);

    tap("意见反馈");
    play(0.3);
    saveScreenshot("settings-feedback");
    typeText(textOfLength(300));
    tap("发送");
    const auto feedback = support::server().lastRequest<FeedbackInput>("UserData/Feedback").data();
    EXPECT_EQ(feedback.content(), textOfLength(255));
    EXPECT_EQ(feedback.title(), "Feedback");
}

TEST_F(Settings, NewsPausesAnnouncementsAndOpensUnlockedScenes) {
    openSettings(2);  // equipment is unlocked at this level, but skills aren't
    const auto& bar = *control::AnnouncementBar::instance();
    scrollDown();
    EXPECT_TRUE(bar.isOnScreen());
    const auto openNewsLink = [&](int linkTarget) {
        NewsBoardOutput news;
        auto& item = *news.mutable_newsboard()->add_news_item_list();
        item.set_title("新消息");
        item.set_content("去看看吧。");
        item.set_button(pb::entity::game::server::NewsItem::NavigateButton(linkTarget));
        support::server().setNextResponse("Config/GetNewsboard", news);
        tap("公告");
        play(0.5);
        EXPECT_FALSE(bar.isOnScreen());
        tap("前往");
        play(0.3);
    };
    openNewsLink(2);
    EXPECT_TRUE(sees("5 级"));
    EXPECT_TRUE(bar.isOnScreen());

    play(3);
    support::server().setNextResponse("Config/GetNewsboard", NewsBoardOutput());
    tap("公告");
    play(0.3);
    EXPECT_TRUE(sees("暂时没有公告"));
    EXPECT_TRUE(bar.isOnScreen());

    play(3);
    openNewsLink(3);
    EXPECT_TRUE(playUntil([] { return scene<scene::hero::ManageScene>() != nullptr; }));
    openSettings(2);
    scrollDown();
    openNewsLink(1);
    EXPECT_TRUE(playUntil([] { return scene<scene::equipment::ManageScene>() != nullptr; }));
}

TEST_F(Settings, OpensSupportPageAfterConfirmation) {
    std::string openedUrl;
    java->set(kUtilityClass, "openUrl", "(Ljava/lang/String;)V", [&](const auto& arguments) {
        openedUrl = std::get<std::string>(arguments[0]);
        return engine::JavaValue();
    });
    openSettings();
    scrollDown();
    tap("联系我们");
    play(0.3);
    saveScreenshot("settings-contact");
    tap("客服网页");
    play(0.5);
    EXPECT_EQ(openedUrl, "");
    tap("确定");
    EXPECT_THAT(openedUrl, testing::StartsWith("https://"));

    java->setResult(kUtilityClass, "getShowContactInfo", "()I", 0);
    openSettings();
    scrollDown();
    EXPECT_TRUE(sees("账号升级"));
    EXPECT_FALSE(sees("联系我们"));
}

TEST_F(Settings, HelpAlwaysOpensAtFirstPage) {
    openSettings();
    scrollDown();
    for (int visit = 0; visit < 2; ++visit) {
        tap("帮助");
        play(0.3);
        EXPECT_TRUE(sees("体力与士气"));
        if (visit == 0) saveScreenshot("help-1");
        for (const auto& [tab, title, page] : {std::tuple("道具", "宝箱与钥匙", "help-2"),
                                               {"英雄", "召集", "help-3"},
                                               {"功能", "战役与血战", "help-4"}}) {
            tap(tab);
            EXPECT_TRUE(sees(title));
            if (visit == 0) saveScreenshot(page);
        }
        tap(engine::Point{433, 278});
        play(0.3);
        EXPECT_FALSE(sees("战役与血战"));
    }
}

TEST_F(Settings, ButtonsAreSilentAndBackReturnsToTown) {
    openSettings();
    scrollDown();
    engine::Audio::instance().clearPlayedEffects();
    tap("账号升级");
    EXPECT_TRUE(sees("无需升级"));
    EXPECT_TRUE(engine::Audio::instance().playedEffects().empty());
    const engine::Weak<scene::setting::Scene> settingsScene = scene<scene::setting::Scene>();
    play(3);
    tap(engine::Point{22, 284});
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
    EXPECT_FALSE(settingsScene.lock());
}

// --- Deleting the character

class PlayerDeletion : public WithSettings<Title> {
protected:
    /// Returns the number of players whose data is stored on the device.
    long countPlayerFiles() const {
        const std::filesystem::directory_iterator libraryFiles(folder / ".com.kestovia.tovas/library");
        const auto isPlayerFile = [](const auto& file) { return file.path().extension() == ".ps"; };
        return std::count_if(begin(libraryFiles), end(libraryFiles), isPlayerFile);
    }
};

TEST_F(PlayerDeletion, DeletedPlayerStartsAgainOnSameServer) {
    support::server().updateWorld([](sandbox::World& world) {
        auto& account = world.addAccount("", "");
        account.add_devices(utility::Md5Generator().input("device-4711").hexadecimal());
        world.addPlayer(account, 3, 1001, "赫克托耳");
    });
    const auto enterGame = [] {
        ASSERT_TRUE(waitFor("进入游戏"));
        play(0.5);
        EXPECT_TRUE(sees("雅典"));
        tap("进入游戏");
    };
    start();
    enterGame();
    ASSERT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
    auto& settings = global_data::AppSetting::instance();
    settings.setMusicEnabled(false);
    settings.setEnergyNotificationEnabled(false);
    global_data::PlayerStorage::instance().setCampaignProgress(1, 1);
    EXPECT_EQ(countPlayerFiles(), 1);

    engine::Director::instance().replace(createNode<scene::setting::Scene>());
    play(0.5);
    scrollDown();
    tap("删除角色");
    play(0.3);
    saveScreenshot("settings-delete");
    tap("取消");
    play(0.3);
    EXPECT_EQ(support::server().countRequests("UserData/PlayerDelete"), 0u);
    support::server().loseNextResponse("UserData/PlayerDelete");
    tap("删除角色");
    play(0.3);
    tap("确定");
    ASSERT_TRUE(waitFor("重试"));
    EXPECT_EQ(countPlayerFiles(), 1) << "the file is kept until the server confirms the deletion";
    tap("重试");
    enterGame();
    EXPECT_TRUE(playUntil([] { return scene<scene::opening::Scene>() != nullptr; }));
    EXPECT_TRUE(settings.isMusicEnabled());
    EXPECT_FALSE(settings.isEnergyNotificationEnabled()) << "deleting the player doesn't reset the energy reminder";
    EXPECT_EQ(countPlayerFiles(), 0);
}

}  // namespace
