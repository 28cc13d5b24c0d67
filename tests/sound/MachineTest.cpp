// Tests for sound output on machines with and without a sound card.
#include <gmock/gmock.h>

#include <chrono>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <thread>

#include "engine/Audio.h"
#include "engine/SystemLog.h"
#include "engine/sound/SoundThread.h"
#include "support/Folder.h"

using testing::Contains;
using testing::StartsWith;

namespace {

engine::Audio& audio() { return engine::Audio::instance(); }

/// Plays files that don't exist. If there is a sound card, the engine logs an error for each of them.
void playMusicAndEffect() {
    audio().preloadEffect("button.mp3");
    audio().playMusic("town.mp3", true);
    audio().playEffect("button.mp3");
}

TEST(SoundOutput, MissingSoundCardCausesNoErrors) {
    setenv("ALSOFT_DRIVERS", "alsa", true);
    setenv("ALSA_CONFIG_PATH", "/dev/null", true);  // an empty configuration, so no sound card is found
    setenv("ALSOFT_LOGLEVEL", "0", true);           // no messages from the sound library, as in ./play
    engine::clearSystemLog();
    testing::internal::CaptureStderr();
    engine::startSound();
    playMusicAndEffect();
    engine::stopSound();
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
    EXPECT_TRUE(engine::systemLogLines().empty()) << "no files are loaded without a sound card";
    EXPECT_TRUE(audio().isMusicPlaying()) << "the playback state must not depend on a sound card";
}

/// Waits until the condition is true. Returns false if that takes longer than a minute. The timeout is long because the
/// game only looks for a sound card every five seconds.
bool waitUntil(const std::function<bool()>& condition) {
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!condition() && std::chrono::steady_clock::now() < deadline)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return condition();
}

TEST(SoundOutput, StartsWhenSoundCardAppears) {
    const auto folder = support::createTemporaryFolder("card");
    const auto configuration = folder / "configuration", errorOutput = folder / "errors";
    std::ofstream(configuration) << "";
    setenv("ALSOFT_DRIVERS", "alsa", true);
    setenv("ALSA_CONFIG_PATH", configuration.c_str(), true);
    setenv("ALSOFT_LOGLEVEL", "1", true);
    ASSERT_TRUE(std::freopen(errorOutput.c_str(), "w", stderr));
    std::setvbuf(stderr, nullptr, _IONBF, 0);
    engine::clearSystemLog();
    engine::startSound();
    audio().playMusic("music", true);
    ASSERT_TRUE(waitUntil([&] { return file_size(errorOutput) > 0; }))
        << "the missing sound card must be reported first";
    std::ofstream(configuration) << "pcm.!default { type null }";
    ASSERT_TRUE(waitUntil([] { return !engine::systemLogLines().empty(); }));
    EXPECT_THAT(engine::systemLogLines().front(), StartsWith("music")) << "the engine must try to load the music file";
    engine::stopSound();
    support::removeFolder(folder);
}

TEST(SoundOutput, SoundThreadRestartsWithEachGame) {
    setenv("ALSOFT_DRIVERS", "null", true);  // a simulated sound card
    for (int game = 0; game < 3; ++game) {
        engine::clearSystemLog();
        engine::startSound();
        playMusicAndEffect();
        const std::string missingEffect = "effect of game " + std::to_string(game);
        audio().playEffect(missingEffect);
        // Check all lines, not only the last one: the missing music file may be logged after this effect.
        EXPECT_TRUE(
            waitUntil([&] { return testing::Value(engine::systemLogLines(), Contains(StartsWith(missingEffect))); }));
        audio().stopMusic();
        engine::stopSound();
    }
}

}  // namespace
