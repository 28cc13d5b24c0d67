// Measures how long it takes to return to the town. The scene is created again each time.
#include <benchmark/benchmark.h>

#include "../../support/Client.h"
#include "engine/Director.h"
#include "scene/town/TownScene.h"

using namespace qorv;

namespace {

/// Measures the time for creating the town scene and running its first frame, without drawing.
void ReturnToTheTown(benchmark::State& state) {
    support::startClient();
    for (auto _ : state) {
        engine::Director::instance().replace(createNode<scene::town::Scene>());
        engine::Director::instance().step(1.0 / 60);
    }
}
BENCHMARK(ReturnToTheTown)->Unit(benchmark::kMillisecond);

}  // namespace
