// Tests how the engine plays music and sound effects, and what it does if a file can't be played.
#include <gmock/gmock.h>

#include <fstream>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/SystemLog.h"
#include "sound/Speaker.h"
#include "support/Folder.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class AudioPlayback : public testing::Test {
protected:
    static constexpr double kLow = 440, kHigh = 880;  // pitches in Hz

    AudioPlayback() {
        engine::Files::instance().setPackageRoot(folder);
        writeTone(folder / "low.mp3", kLow, 1.1);
        writeTone(folder / "high.mp3", kHigh, 1.1);
    }
    ~AudioPlayback() override { support::removeFolder(folder); }
    static void nextFrame() { engine::Director::instance().step(1.0 / 30); }

    const std::filesystem::path folder = support::createTemporaryFolder("sound");
    engine::Audio& audio = engine::Audio::instance();
    Speaker speaker;
};

TEST_F(AudioPlayback, MusicLoopsWithoutGap) {
    audio.playMusic("low.mp3", true);
    const Sound recording = speaker.recordSound(10);
    for (double time = 0.1; time < 9.9; time += 0.05)
        EXPECT_NEAR(recording.excerpt(time, time + 0.05).amplitudeOf(kLow), 0.5, 0.01) << "after " << time << " s";
    EXPECT_LT(recording.clickStrength(), 0.02f);
}

TEST_F(AudioPlayback, MusicResumesAtPreviousPosition) {
    writeTones(folder / "both.mp3", {kLow, kHigh}, 4);
    audio.playMusic("both.mp3", true);
    EXPECT_NEAR(speaker.recordSound(4).excerpt(0.5, 3.5).amplitudeOf(kLow), 0.5, 0.01);
    audio.playMusic("low.mp3", true);
    speaker.recordSound(1);
    audio.stopMusic();
    speaker.recordSound(1);
    audio.playMusic("both.mp3", true);
    const Sound recording = speaker.recordSound(7);
    EXPECT_NEAR(recording.excerpt(0.2, 2.5).amplitudeOf(kHigh), 0.5, 0.01);
    EXPECT_NEAR(recording.excerpt(4.5, 6.5).amplitudeOf(kLow), 0.5, 0.01)
        << "the music must loop back to its beginning";
}

TEST_F(AudioPlayback, MusicChangesFadeWithoutClicks) {
    const auto playLow = [this] { audio.playMusic("low.mp3", true); };
    const auto playHigh = [this] { audio.playMusic("high.mp3", true); };
    const auto stopMusic = [this] { audio.stopMusic(); };
    const auto pauseMusic = [this] { audio.pauseMusic(); };
    const auto resumeMusic = [this] { audio.resumeMusic(); };
    const struct {
        const char* description;
        std::vector<std::function<void()>> steps;  // executed at intervals of 0.05 seconds
        double expectedLow, expectedHigh;          // amplitude of each tone 0.5 s after the last step
    } cases[] = {
        {"new music", {playHigh}, 0, 0.5},
        {"back to the first music during the fade", {playHigh, playLow}, 0.5, 0},
        {"stop during the fade", {playHigh, stopMusic}, 0, 0},
        {"stop and restart", {stopMusic, playLow}, 0.5, 0},
        {"pause", {pauseMusic}, 0, 0},
        {"pause and resume immediately", {pauseMusic, resumeMusic}, 0.5, 0},
        {"pause during the fade", {playHigh, pauseMusic}, 0, 0},
        {"pause and resume during the fade", {playHigh, pauseMusic, resumeMusic}, 0, 0.5},
        {"stop, pause and resume", {stopMusic, pauseMusic, resumeMusic}, 0, 0},
        {"new music while paused", {pauseMusic, playHigh}, 0, 0},
        {"new music while paused, then resume", {pauseMusic, playHigh, resumeMusic}, 0, 0.5},
        {"stop while paused, then new music", {pauseMusic, stopMusic, playHigh}, 0, 0.5},
    };
    for (const auto& [description, steps, expectedLow, expectedHigh] : cases) {
        SCOPED_TRACE(description);
        audio.stopMusic();
        speaker.recordSound(0.5);
        playLow();
        Sound recording = speaker.recordSound(0.3);
        for (const auto& step : steps) {
            step();
            recording.add(speaker.recordSound(0.05));
        }
        recording.add(speaker.recordSound(0.45));
        EXPECT_LT(recording.clickStrength(), 0.02f);
        const Sound finalRecording = speaker.recordSound(0.1);
        EXPECT_NEAR(finalRecording.amplitudeOf(kLow), expectedLow, 0.01);
        EXPECT_NEAR(finalRecording.amplitudeOf(kHigh), expectedHigh, 0.01);
    }
}

TEST_F(AudioPlayback, SameEffectStartsOnlyOncePerFrame) {
    writeTone(folder / "soft.mp3", kLow, 1, /*amplitude=*/0.05, /*channels=*/1);
    const auto playSoftEffect = [this](int count) {
        for (int i = 0; i < count; ++i) audio.playEffect("soft.mp3");
    };
    playSoftEffect(3);
    EXPECT_NEAR(speaker.recordSound(0.1).amplitudeOf(kLow), 0.05, 0.005);
    nextFrame();
    playSoftEffect(1);
    EXPECT_NEAR(speaker.recordSound(0.1).amplitudeOf(kLow), 0.1, 0.005);
    for (int frame = 0; frame < 20; ++frame) {
        nextFrame();
        playSoftEffect(1);
    }
    EXPECT_NEAR(speaker.recordSound(0.1).amplitudeOf(kLow), 0.6, 0.02) << "at most 12 effects play at the same time";
    EXPECT_EQ(audio.playedEffects().size(), 24u);
}

TEST_F(AudioPlayback, LimitsVolumeOfOverlappingSounds) {
    audio.playMusic("high.mp3", true);
    for (int frame = 0; frame < 12; ++frame) {
        audio.playEffect("low.mp3");
        nextFrame();
    }
    speaker.recordSound(0.1);
    const Sound recording = speaker.recordSound(0.8);
    EXPECT_LT(recording.peak(), 1.001f);
    EXPECT_GT(recording.amplitudeOf(kLow), 0.7);
    EXPECT_LT(recording.amplitudeOf(3 * kLow), 0.05) << "clipping would add overtones";
}

TEST_F(AudioPlayback, PausedEffectsResumeAtSamePosition) {
    audio.playEffect("low.mp3");
    speaker.recordSound(0.3);
    audio.pauseEffects();
    nextFrame();
    audio.playEffect("high.mp3");
    speaker.recordSound(0.03);
    EXPECT_EQ(speaker.recordSound(1).peak(), 0);
    audio.resumeEffects();
    audio.unloadEffect("low.mp3");
    const Sound remainingSound = speaker.recordSound(1);
    EXPECT_NEAR(remainingSound.excerpt(0.1, 0.7).amplitudeOf(kLow), 0.5, 0.02);
    EXPECT_LT(remainingSound.excerpt(0.85, 1).peak(), 0.01f) << "only the remaining 0.8 s must be played";
    nextFrame();
    audio.playEffect("high.mp3");
    speaker.recordSound(0.1);
    audio.stopEffects();
    speaker.recordSound(0.03);
    EXPECT_EQ(speaker.recordSound(0.2).peak(), 0);
}

TEST_F(AudioPlayback, UnplayableFileLogsOneLine) {
    const auto write = [this](const char* name, const std::string& bytes) {
        std::ofstream(folder / name, std::ios::binary) << bytes;
    };
    std::ifstream validFile(folder / "low.mp3", std::ios::binary);
    std::string incompleteFile(std::filesystem::file_size(folder / "low.mp3") / 2, '\0');
    validFile.read(incompleteFile.data(), std::streamsize(incompleteFile.size()));
    write("half.mp3", incompleteFile);
    write("empty.mp3", "");
    write("text.mp3", "no sound at all");
    engine::clearSystemLog();
    for (int round = 0; round < 3; ++round) {
        for (const char* name : {"missing.mp3", "half.mp3", "empty.mp3", "text.mp3"}) {
            audio.playEffect(name);
            audio.unloadEffect(name);
            if (name != std::string("half.mp3")) audio.playMusic(name, true);
            EXPECT_EQ(speaker.recordSound(0.5).peak(), 0) << name;
        }
        nextFrame();
    }
    EXPECT_THAT(engine::systemLogLines(), ElementsAre(HasSubstr("missing.mp3"), HasSubstr("half.mp3"),
                                                      HasSubstr("empty.mp3"), HasSubstr("text.mp3")));
}

}  // namespace
