// Measures the time and memory needed to draw 3,800 different Chinese characters in four font sizes, including the
// creation of the glyph textures.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <fstream>

#include "engine/Director.h"
#include "engine/Graphics.h"
#include "engine/Text.h"

using namespace engine;

namespace {

double usedMegabytes() {
    std::ifstream file("/proc/self/statm");
    double totalPages = 0, residentPages = 0;
    file >> totalPages >> residentPages;
    return residentPages * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

constexpr char32_t kFirstCharacter = 0x4E00;  // start of the Unicode block "CJK Unified Ideographs"

void drawChineseCharacters(benchmark::State& state) {
    if (!Graphics::start()) return state.SkipWithError("no graphics");
    Scene* const scene = Scene::create();
    TextLabel* const label = TextLabel::create("", "", 14);
    scene->addChild(label);
    Director::instance().run(scene);
    Director::instance().step(0);
    const double initialMegabytes = usedMegabytes();
    for (auto _ : state)
        for (const float size : {11.0f, 13.0f, 16.0f, 20.0f}) {
            label->setFont(Font::load("", size));
            for (char32_t lineStart = kFirstCharacter; lineStart < kFirstCharacter + 3755; lineStart += 100) {
                std::u32string text;
                for (char32_t i = 0; i < 100; ++i) text += lineStart + i;
                label->setText(encodeUtf8(text));
                Director::instance().step(0);
            }
        }
    state.counters["MB"] = usedMegabytes() - initialMegabytes;
}
BENCHMARK(drawChineseCharacters)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
