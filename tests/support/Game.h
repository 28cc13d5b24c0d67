// Fixture that runs the whole game on a simulated phone. Tests act like a player: they tap text on the screen and wait
// for other text to appear.
#pragma once
#include <ctime>

#include "ApplicationDelegate.h"
#include "engine/Button.h"
#include "engine/Director.h"
#include "engine/Graphics.h"
#include "engine/Text.h"
#include "engine/Touch.h"
#include "java/VisibleLabels.h"
#include "support/Phone.h"

class Game : public Phone {
protected:
    Game() {
        engine::Files::instance().setPackageRoot(std::filesystem::absolute("../package"));
        engine::clearSystemLog();
        if (std::getenv("PICTURES")) engine::Graphics::start();
    }

    /// Runs the game for `seconds` of game time, in frames of 1/30 second. After each frame, waits for all server
    /// responses, which takes no game time.
    static void play(double seconds) {
        for (double time = 0; time < seconds; time += 1.0 / 30) {
            engine::Director::instance().step(1.0 / 30);
            support::waitUntilIdle();
        }
    }
    /// Runs the game until the condition is true. Returns false on a timeout: after one minute of game time and at
    /// least 5 seconds of CPU time. The CPU time lets the game's threads finish on a busy machine.
    static bool playUntil(const std::function<bool()>& condition) {
        constexpr int kFramesPerMinute = 60 * 30;
        const std::clock_t minCpuTime = std::clock() + 5 * CLOCKS_PER_SEC;
        for (int frame = 0; frame < kFramesPerMinute || std::clock() < minCpuTime; ++frame) {
            if (condition()) return true;
            play(1.0 / 30);
            std::this_thread::sleep_for(std::chrono::microseconds(100));  // gives the game's threads time to run
        }
        return false;
    }

    /// Returns a visible label that contains this text, or null if there is none.
    static engine::TextLabel* find(const std::string& text) { return engine::findVisibleLabel(text); }
    static bool sees(const std::string& text) { return find(text) != nullptr; }
    static bool waitFor(const std::string& text) {
        return playUntil([&] { return sees(text); });
    }
    /// Taps the label that contains this text and runs the game for a few frames.
    static void tap(const std::string& text) {
        engine::TextLabel* const label = find(text);
        ASSERT_TRUE(label) << "no visible label contains: " << text;
        const engine::Size size = label->contentSize();
        tap(label->toWorldSpace({size.width / 2, size.height / 2}));
    }
    static void tap(engine::Point position) {
        engine::TouchDispatcher::instance().beginTouch(position);
        play(0.05);
        engine::TouchDispatcher::instance().endTouch(position);
        play(0.3);
    }
    template <class Scene>
    static Scene* scene() {
        return dynamic_cast<Scene*>(engine::Director::instance().runningScene());
    }

    /// Saves a screenshot for manual inspection to the folder given by the environment variable PICTURES. Does nothing
    /// if the variable isn't set.
    static void saveScreenshot(const std::string& name) {
        const char* const folder = std::getenv("PICTURES");
        if (!folder) return;
        std::filesystem::create_directories(folder);
        EXPECT_TRUE(engine::Graphics::savePng(std::string(folder) + "/" + name + ".png"));
    }
};
