// The machine's own sound, with a card and without.
#include <gmock/gmock.h>

#include <cstdlib>
#include <thread>

#include "engine/Audio.h"
#include "engine/SystemLog.h"
#include "engine/sound/SoundThread.h"

namespace {

engine::Audio& audio() { return engine::Audio::instance(); }

void playAll() {
    audio().preloadEffect("button.mp3");
    audio().playMusic("town.mp3", true);
    audio().playEffect("button.mp3");
}

TEST(Machine, WithoutACardIsSilentAndSaysNothing) {
    setenv("ALSOFT_DRIVERS", "alsa", true);
    setenv("ALSA_CONFIG_PATH", "/dev/null", true);  // which names no card, on any machine
    setenv("ALSOFT_LOGLEVEL", "0", true);           // as ./play does
    engine::clearSystemLog();
    testing::internal::CaptureStderr();
    engine::startSound();
    playAll();
    engine::endSound();
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
    EXPECT_TRUE(engine::systemLogLines().empty()) << "no file was looked for";
    EXPECT_TRUE(audio().isMusicPlaying()) << "as far as the game knows";
}

TEST(Machine, PlaysBesideTheGame) {
    setenv("ALSOFT_DRIVERS", "null", true);  // a card that nobody hears
    for (int game = 0; game < 3; ++game) {
        engine::clearSystemLog();
        engine::startSound();
        playAll();
        const std::string missing = "of game " + std::to_string(game);
        audio().playEffect(missing);
        while (engine::systemLogLines().empty() || !engine::systemLogLines().back().starts_with(missing))
            std::this_thread::yield();
        audio().stopMusic();
        engine::endSound();
    }
}

}  // namespace
