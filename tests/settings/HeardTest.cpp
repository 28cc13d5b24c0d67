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

// Each sound is replaced with a tone of this frequency, in Hz.
constexpr double kTownMusic = 440, kBattleMusic = 640, kHitEffect = 880, kButtonEffect = 1080, kWinEffect = 1280;
using Tones = std::set<double>;

class SceneAudio : public InTown {
protected:
    SceneAudio() {
        // Store the tones as downloaded files, which the game prefers to the packaged ones.
        const auto files = folder / ".com.kestovia.tovas/library/DLC/media";
        writeTone(files / "music/town.mp3", kTownMusic, 1.1, 0.1);
        writeTone(files / "music/battle.mp3", kBattleMusic, 1.1, 0.1);
        writeTone(files / "effect/1.mp3", kHitEffect, 0.5, 0.1);
        writeTone(files / "effect/button.mp3", kButtonEffect, 0.2, 0.1);
        writeTone(files / "effect/win.mp3", kWinEffect, 2, 0.1);
        speaker.emplace();
    }
    /// Runs the game for `seconds` of game time. Returns the tones that can be heard afterwards.
    Tones tonesAfter(double seconds) {
        for (double time = 0; time < seconds; time += 0.03) {
            play(0.03);
            speaker->recordSound(0.03);
        }
        play(0.1);
        const Sound recording = speaker->recordSound(0.1);
        Tones tones;
        for (const double frequency : {kTownMusic, kBattleMusic, kHitEffect, kButtonEffect, kWinEffect})
            if (recording.amplitudeOf(frequency) > 0.02) tones.insert(frequency);
        return tones;
    }
    std::optional<Speaker> speaker;
};

TEST_F(SceneAudio, PlaysMusicAndSoundsOfEachScene) {
    enterTown();
    EXPECT_EQ(tonesAfter(0.5), Tones{kTownMusic});
    battle::Record record({1001}, {1002});
    record.addAction(battle::kLeft, 1000).setState(0, battle::HeroState::ACTIVE);
    record.addAction(battle::kRight, 600).setSound(1);
    record.addAction(battle::kRight, 2000);
    routes::toBattle(scene::Ident::kTown, user_data::ReplayData::replayDataForPlayback(record.replay, 1));
    ASSERT_TRUE(playUntil([] { return scene<scene::battle::Scene>() != nullptr; }));
    EXPECT_EQ(tonesAfter(0.8), Tones{kBattleMusic});
    EXPECT_EQ(tonesAfter(0.4), (Tones{kBattleMusic, kHitEffect}));
    ASSERT_TRUE(playUntil([] { return sees("重播"); }));
    EXPECT_EQ(tonesAfter(0.3), Tones{kWinEffect});
}

TEST_F(SceneAudio, MutesImmediatelyInBackgroundOrBySetting) {
    const auto playWinEffect = [] { utility::SoundManager::instance().playUiEffect(utility::SoundManager::kWin); };
    const auto tapSwitch = [](const char* name) { tapInstantly({364, centerOfText(name).y}); };
    enterTown();
    EXPECT_EQ(tonesAfter(0.5), Tones{kTownMusic});
    engine::Director::instance().replace(createNode<scene::setting::Scene>());
    EXPECT_EQ(tonesAfter(0.5), Tones{kTownMusic});
    playWinEffect();
    EXPECT_EQ(tonesAfter(0.1), (Tones{kTownMusic, kWinEffect}));
    application.applicationDidEnterBackground();
    EXPECT_EQ(tonesAfter(0.1), Tones{});
    application.applicationWillEnterForeground();
    EXPECT_EQ(tonesAfter(0.1), (Tones{kTownMusic, kWinEffect}));
    tapSwitch("音效");
    EXPECT_EQ(tonesAfter(0.1), Tones{kTownMusic});
    tapSwitch("音乐");
    EXPECT_EQ(tonesAfter(0.1), Tones{});
    tapSwitch("音乐");
    EXPECT_EQ(tonesAfter(0.1), Tones{kTownMusic});
}

TEST_F(SceneAudio, NewGameDoesNotResumeOldMusic) {
    enterTown();
    EXPECT_EQ(tonesAfter(0.5), Tones{kTownMusic});
    {
        // Simulate an earlier run of the game in this process: it pauses its music in the background, then ends.
        ApplicationDelegate previousGame;
        previousGame.applicationDidEnterBackground();
    }
    application.applicationWillEnterForeground();
    EXPECT_EQ(tonesAfter(0.3), Tones{});
}

}  // namespace
