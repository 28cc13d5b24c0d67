// How long a return to the town takes: each one builds it anew. Run it from build/release/tests.
#include <benchmark/benchmark.h>

#include "../../support/Client.h"
#include "engine/Director.h"
#include "scene/town/TownScene.h"

using namespace qorv;

namespace {

/// From the wish to the first frame, without drawing.
void ReturnToTheTown(benchmark::State& state) {
    support::startClient();
    for (auto _ : state) {
        engine::Director::instance().replace(createNode<scene::town::Scene>());
        engine::Director::instance().step(1.0 / 60);
    }
}
BENCHMARK(ReturnToTheTown)->Unit(benchmark::kMillisecond);

}  // namespace
