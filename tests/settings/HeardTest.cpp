// Tests which music and sound effects are played in different scenes, and the settings that turn them off.
#include <optional>
#include <set>

#include "Routes.h"
#include "battle/Record.h"
#include "scene/battle/BattleScene.h"
#include "scene/setting/SettingScene.h"
#include "sound/Speaker.h"
#include "town/Town.h"
#include "user_data/ReplayData.h"
#include "utility/SoundManager.h"

using namespace qorv;

namespace {

constexpr double kTown = 440, kBattle = 640, kBlow = 880, kButton = 1080, kWin = 1280;
using Tones = std::set<double>;

class SceneAudio : public InTown {
protected:
    SceneAudio() {
        // Store the tones as downloaded files, which the game prefers to the packaged ones.
        const auto files = folder / ".com.kestovia.tovas/library/DLC/media";
        writeTone(files / "music/town.mp3", kTown, 1.1, 0.1);
        writeTone(files / "music/battle.mp3", kBattle, 1.1, 0.1);
        writeTone(files / "effect/1.mp3", kBlow, 0.5, 0.1);
        writeTone(files / "effect/button.mp3", kButton, 0.2, 0.1);
        writeTone(files / "effect/win.mp3", kWin, 2, 0.1);
        speaker.emplace();
    }
    /// Runs the game for `seconds` of game time. Returns the tones that can be heard afterwards.
    Tones after(double seconds) {
        for (double time = 0; time < seconds; time += 0.03) {
            play(0.03);
            speaker->recordSound(0.03);
        }
        play(0.1);
        const Sound heard = speaker->recordSound(0.1);
        Tones tones;
        for (const double pitch : {kTown, kBattle, kBlow, kButton, kWin})
            if (heard.tone(pitch) > 0.02) tones.insert(pitch);
        return tones;
    }
    std::optional<Speaker> speaker;
};

TEST_F(SceneAudio, PlaysMusicAndSoundsOfEachScene) {
    enter();
    EXPECT_EQ(after(0.5), Tones{kTown});
    battle::Record record({1001}, {1002});
    record.addAction(battle::kLeft, 1000).setState(0, battle::HeroState::ACTIVE);
    record.addAction(battle::kRight, 600).setSound(1);
    record.addAction(battle::kRight, 2000);
    routes::toBattle(scene::Ident::kTown, user_data::ReplayData::replayDataForPlayback(record.replay, 1));
    ASSERT_TRUE(playUntil([] { return scene<scene::battle::Scene>() != nullptr; }));
    EXPECT_EQ(after(0.8), Tones{kBattle});
    EXPECT_EQ(after(0.4), (Tones{kBattle, kBlow}));
    ASSERT_TRUE(playUntil([] { return sees("重播"); }));
    EXPECT_EQ(after(0.3), Tones{kWin});
}

TEST_F(SceneAudio, MutesImmediatelyInBackgroundOrBySetting) {
    const auto win = [] { utility::SoundManager::instance().playUiEffect(utility::SoundManager::kWin); };
    const auto flip = [](const char* name) { press({364, middle(name).y}); };
    enter();
    EXPECT_EQ(after(0.5), Tones{kTown});
    engine::Director::instance().replace(createNode<scene::setting::Scene>());
    EXPECT_EQ(after(0.5), Tones{kTown});
    win();
    EXPECT_EQ(after(0.1), (Tones{kTown, kWin}));
    application.applicationDidEnterBackground();
    EXPECT_EQ(after(0.1), Tones{});
    application.applicationWillEnterForeground();
    EXPECT_EQ(after(0.1), (Tones{kTown, kWin}));
    flip("音效");
    EXPECT_EQ(after(0.1), Tones{kTown});
    flip("音乐");
    EXPECT_EQ(after(0.1), Tones{});
    flip("音乐");
    EXPECT_EQ(after(0.1), Tones{kTown});
}

TEST_F(SceneAudio, NewGameDoesNotResumeOldMusic) {
    enter();
    EXPECT_EQ(after(0.5), Tones{kTown});
    {
        ApplicationDelegate earlier;  // simulates the previous game, which has started the music
        earlier.applicationDidEnterBackground();
    }
    application.applicationWillEnterForeground();
    EXPECT_EQ(after(0.3), Tones{});
}

}  // namespace
