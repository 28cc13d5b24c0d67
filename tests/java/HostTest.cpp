#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "engine/Image.h"
#include "engine/Java.h"
#include "engine/SystemLog.h"
#include "java/JavaMachine.h"
#include "support/Sandbox.h"

using testing::Contains;
using testing::HasSubstr;
using testing::Optional;

namespace {

class Host : public JavaMachine {
protected:
    /// Returns the number of different colours in this image file, or 0 if it can't be read.
    std::size_t countColours(const std::string& name) const {
        std::ifstream file(path(name), std::ios::binary);
        const std::string bytes{std::istreambuf_iterator<char>(file), {}};
        const auto image = engine::decodeImage(bytes, {});
        std::set<std::array<std::uint8_t, 3>> colours;
        for (std::size_t i = 0; image && i < image->pixels.size(); i += 4)
            colours.insert({image->pixels[i], image->pixels[i + 1], image->pixels[i + 2]});
        return colours.size();
    }
};

TEST_F(Host, GameSurvivesBackgroundAndLostGraphicsContext) {
    const std::string script =
        "wait 1\npicture " + path("logo.png") + "\nbackground\nlose-context\nwait 500\nforeground\nwait 0.1\npicture " +
        path("again.png") + "\nwait 5\npicture " + path("title.png") +
        "\nbackground\nwait 700\nforeground\nwait 1\ntap 240 160\nback\npage qorv:other()\nquit\n";
    EXPECT_EQ(runHost(script, {"--headless", "--fast"}), 0);
    EXPECT_GT(countColours("logo.png"), 20u);
    EXPECT_GT(countColours("again.png"), 20u);
    EXPECT_GT(countColours("title.png"), 100u);
    EXPECT_THAT(engine::systemLogLines(), Contains(HasSubstr("nativeDestroy called")));
    EXPECT_TRUE(std::filesystem::exists(path("device/.com.kestovia.tovas/library/qorv.log")))
        << "the log must be in the folder that Java provides";

    // Call native methods of the Java activity directly, some of them with null arguments.
    constexpr const char* kActivity = "com/kestovia/tovas_anysdk/tovas";
    const auto activity = engine::callJava(kActivity, "getJavaActivity", "()Ljava/lang/Object;");
    ASSERT_TRUE(activity);
    const auto call = [&](const char* method, const char* signature, std::vector<engine::JavaValue> arguments) {
        return engine::callJavaObject(std::get<engine::JavaObject>(*activity), kActivity, method, signature, arguments);
    };
    EXPECT_THAT(call("getUserId", "()Ljava/lang/String;", {}), Optional(engine::JavaValue(std::string())));
    EXPECT_THAT(call("onRequest", "(Ljava/lang/String;)Z", {std::monostate()}), Optional(engine::JavaValue(0)));
    EXPECT_TRUE(call("nativeExit", "()V", {}));
    EXPECT_TRUE(call("onPushIdReceived", "(Ljava/lang/String;)V", {std::monostate()}));
    EXPECT_THAT(engine::systemLogLines(), Contains(HasSubstr("null cid received!")));
}

TEST_F(Host, SavesScreenshotWhenScriptFails) {
    EXPECT_EQ(runHost("wait 1\ntouch nowhere\n", {"--headless", "--fast", "--pictures", path("pictures")}), 1);
    EXPECT_GT(countColours("pictures/failed.png"), 20u);
}

/// Base class that starts the servers before the Java virtual machine (JVM). The servers' HTTP library changes the
/// SIGPIPE handler. If the JVM had already installed its own handler, it would print a warning.
struct Servers {
    Servers() {
        // Use a fixed time, because the results of battles depend on it.
        server.updateWorld([](sandbox::World& world) { world.now = [] { return support::kNow; }; });
    }
    sandbox::Server server{{.language = "en"}};
};
class Tour : protected Servers, public Host {};

TEST_F(Tour, NewPlayerReachesTown) {
    std::ifstream file(TOUR);
    const std::string tour{std::istreambuf_iterator<char>(file), {}};
    EXPECT_EQ(runHost(tour, {"--headless", "--fast", "--language", "en", "--gateway", server.gatewayAddress(),
                             "--pictures", path("pictures")}),
              0);
    EXPECT_GT(countColours("pictures/19-town.png"), 100u);
    EXPECT_TRUE(std::filesystem::exists(path("device/own/settings.kv")))
        << "the account must be saved for the next run";
}

TEST_F(Host, RejectsInvalidScriptsAndOptions) {
    for (const char* script : {"wait", "wait long", "move 1", "move 1 b", "release 1 2", "jump", "picture"})
        EXPECT_EQ(runHost(script, {"--headless"}), 2) << script;
    EXPECT_EQ(runHost("quit", {"--headless", "--nonsense"}), 2);
}

}  // namespace
