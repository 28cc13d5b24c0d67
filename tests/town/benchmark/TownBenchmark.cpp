// How long a return to the town takes: each one builds it anew. Run it from build/release/tests.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "ApplicationDelegate.h"
#include "JavaBridge.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Java.h"
#include "scene/town/TownScene.h"

using namespace qorv;

namespace {

void start() {
    static ApplicationDelegate& application = []() -> ApplicationDelegate& {
        const auto folder = std::filesystem::temp_directory_path() / ("town-" + std::to_string(getpid()));
        std::filesystem::create_directories(folder / ".com.kestovia.tovas/library");
        engine::Files::instance().setPackageRoot(std::filesystem::absolute("../package"));
        engine::Files::instance().setWritableFolder(folder);
        const auto java = std::make_shared<engine::JavaTable>();
        java->setResult(android::kUtilityClass, "getSdPath", "()Ljava/lang/String;", folder.string());
        engine::setJavaSeam(java);
        return *new ApplicationDelegate;
    }();
    static const bool started = application.applicationDidFinishLaunching();
    benchmark::DoNotOptimize(started);
}

/// From the wish to the first frame, without drawing.
void ReturnToTheTown(benchmark::State& state) {
    start();
    for (auto _ : state) {
        engine::Director::instance().replace(createNode<scene::town::Scene>());
        engine::Director::instance().step(1.0 / 60);
    }
}
BENCHMARK(ReturnToTheTown)->Unit(benchmark::kMillisecond);

}  // namespace
