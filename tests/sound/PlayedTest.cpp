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
    static constexpr double kLow = 440, kHigh = 880;

    AudioPlayback() {
        engine::Files::instance().setPackageRoot(folder);
        writeTone(folder / "low.mp3", kLow, 1.1);
        writeTone(folder / "high.mp3", kHigh, 1.1);
    }
    ~AudioPlayback() override { support::removeFolder(folder); }
    static void nextFrame() { engine::Director::instance().step(1.0 / 30); }

    const std::filesystem::path folder = support::makeFolder("sound");
    engine::Audio& audio = engine::Audio::instance();
    Speaker speaker;
};

TEST_F(AudioPlayback, MusicLoopsWithoutGap) {
    audio.playMusic("low.mp3", true);
    const Sound heard = speaker.recordSound(10);
    for (double time = 0.1; time < 9.9; time += 0.05)
        EXPECT_NEAR(heard.part(time, time + 0.05).tone(kLow), 0.5, 0.01) << "after " << time << " s";
    EXPECT_LT(heard.clickStrength(), 0.02f);
}

TEST_F(AudioPlayback, MusicResumesAtPreviousPosition) {
    writeTones(folder / "both.mp3", {kLow, kHigh}, 4);
    audio.playMusic("both.mp3", true);
    EXPECT_NEAR(speaker.recordSound(4).part(0.5, 3.5).tone(kLow), 0.5, 0.01);
    audio.playMusic("low.mp3", true);
    speaker.recordSound(1);
    audio.stopMusic();
    speaker.recordSound(1);
    audio.playMusic("both.mp3", true);
    const Sound heard = speaker.recordSound(7);
    EXPECT_NEAR(heard.part(0.2, 2.5).tone(kHigh), 0.5, 0.01);
    EXPECT_NEAR(heard.part(4.5, 6.5).tone(kLow), 0.5, 0.01) << "the music must loop back to its beginning";
}

TEST_F(AudioPlayback, MusicChangesFadeWithoutClicks) {
    const auto low = [this] { audio.playMusic("low.mp3", true); };
    const auto high = [this] { audio.playMusic("high.mp3", true); };
    const auto stop = [this] { audio.stopMusic(); };
    const auto pause = [this] { audio.pauseMusic(); };
    const auto resume = [this] { audio.resumeMusic(); };
    const struct {
        const char* what;
        std::vector<std::function<void()>> steps;  // executed at intervals of 0.05 seconds
        double low, high;                          // expected volume of each tone 0.5 s after the last step
    } cases[] = {
        {"new music", {high}, 0, 0.5},
        {"back to the first music during the fade", {high, low}, 0.5, 0},
        {"stop during the fade", {high, stop}, 0, 0},
        {"stop and restart", {stop, low}, 0.5, 0},
        {"pause", {pause}, 0, 0},
        {"pause and resume immediately", {pause, resume}, 0.5, 0},
        {"pause during the fade", {high, pause}, 0, 0},
        {"pause and resume during the fade", {high, pause, resume}, 0, 0.5},
        {"stop, pause and resume", {stop, pause, resume}, 0, 0},
        {"new music while paused", {pause, high}, 0, 0},
        {"new music while paused, then resume", {pause, high, resume}, 0, 0.5},
        {"stop while paused, then new music", {pause, stop, high}, 0, 0.5},
    };
    for (const auto& [what, steps, lowAfter, highAfter] : cases) {
        SCOPED_TRACE(what);
        audio.stopMusic();
        speaker.recordSound(0.5);
        low();
        Sound heard = speaker.recordSound(0.3);
        for (const auto& step : steps) {
            step();
            heard.add(speaker.recordSound(0.05));
        }
        heard.add(speaker.recordSound(0.45));
        EXPECT_LT(heard.clickStrength(), 0.02f);
        const Sound after = speaker.recordSound(0.1);
        EXPECT_NEAR(after.tone(kLow), lowAfter, 0.01);
        EXPECT_NEAR(after.tone(kHigh), highAfter, 0.01);
    }
}

TEST_F(AudioPlayback, SameEffectStartsOnlyOncePerFrame) {
    writeTone(folder / "soft.mp3", kLow, 1, 0.05, 1);
    const auto ask = [this](int times) {
        for (int i = 0; i < times; ++i) audio.playEffect("soft.mp3");
    };
    ask(3);
    EXPECT_NEAR(speaker.recordSound(0.1).tone(kLow), 0.05, 0.005);
    nextFrame();
    ask(1);
    EXPECT_NEAR(speaker.recordSound(0.1).tone(kLow), 0.1, 0.005);
    for (int frame = 0; frame < 20; ++frame) {
        nextFrame();
        ask(1);
    }
    EXPECT_NEAR(speaker.recordSound(0.1).tone(kLow), 0.6, 0.02) << "at most 12 effects play at the same time";
    EXPECT_EQ(audio.playedEffects().size(), 24u);
}

TEST_F(AudioPlayback, LimitsVolumeOfOverlappingSounds) {
    audio.playMusic("high.mp3", true);
    for (int frame = 0; frame < 12; ++frame) {
        audio.playEffect("low.mp3");
        nextFrame();
    }
    speaker.recordSound(0.1);
    const Sound heard = speaker.recordSound(0.8);
    EXPECT_LT(heard.peak(), 1.001f);
    EXPECT_GT(heard.tone(kLow), 0.7);
    EXPECT_LT(heard.tone(3 * kLow), 0.05) << "clipping would add overtones";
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
    const Sound rest = speaker.recordSound(1);
    EXPECT_NEAR(rest.part(0.1, 0.7).tone(kLow), 0.5, 0.02);
    EXPECT_LT(rest.part(0.85, 1).peak(), 0.01f) << "only the remaining 0.8 s must be played";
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
    std::ifstream whole(folder / "low.mp3", std::ios::binary);
    std::string half(std::filesystem::file_size(folder / "low.mp3") / 2, '\0');
    whole.read(half.data(), std::streamsize(half.size()));
    write("half.mp3", half);
    write("empty.mp3", "");
    write("text.mp3", "no sound at all");
    engine::clearSystemLog();
    for (int times = 0; times < 3; ++times) {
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
