// Benchmarks for a frame of a large scene, for opening and closing a popup, and for showing a picture for the first
// time. A frame of the large scene must take less than 1.67 ms, a tenth of the time available at 60 frames per second.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Graphics.h"
#include "engine/Image.h"
#include "engine/Sprite.h"

using namespace engine;

namespace {

struct MovingNode : Node {
    void tick(float seconds) { setPosition({position().x + seconds, 5}); }
};

/// Returns a scene with 5,000 nodes that don't move and 200 that do.
Scene* createLargeScene(bool usesSprites) {
    Scene* const scene = Scene::create();
    Ref<SpriteFrame> frame;
    if (usesSprites)
        frame = SpriteFrame::create(Texture::createFromPixels(8, 8, std::vector<std::uint8_t>(8 * 8 * 4, 200)));
    for (int group = 0; group < 100; ++group) {
        Node* const parent = Node::create();
        scene->addChild(parent);
        for (int i = 0; i < 50; ++i) {
            Node* const node = usesSprites ? Sprite::create(frame.get()) : Node::create();
            node->setPosition({float(i * 9), float(group * 3)});
            parent->addChild(node);
        }
    }
    for (int i = 0; i < 200; ++i) {
        auto* const node = new MovingNode;
        node->autorelease();
        scene->addChild(node);
        node->schedule(&MovingNode::tick);
    }
    return scene;
}

void stepSceneOf5000Nodes(benchmark::State& state) {
    Director::instance().run(createLargeScene(/*usesSprites=*/false));
    for (auto _ : state) Director::instance().step(1.0 / 60);
}
BENCHMARK(stepSceneOf5000Nodes)->Unit(benchmark::kMicrosecond);

void showAndRemovePopup(benchmark::State& state) {
    Scene* const scene = Scene::create();
    Director::instance().run(scene);
    Director::instance().step(0);
    const Ref<Node> popup = Node::create();
    for (int i = 0; i < 100; ++i) popup->addChild(Node::create());
    for (auto _ : state) {
        scene->addChild(popup.get());
        Director::instance().step(1.0 / 60);
        popup->removeFromParent();
    }
}
BENCHMARK(showAndRemovePopup)->Unit(benchmark::kMicrosecond);

void drawFrame(benchmark::State& state) {
    if (!Graphics::start()) return state.SkipWithError("no graphics");
    const bool hasNodes = state.range(0) != 0;
    Director::instance().run(hasNodes ? createLargeScene(/*usesSprites=*/true) : Scene::create());
    Director::instance().step(0);
    for (auto _ : state) Director::instance().step(1.0 / 60);
    state.counters["draw calls"] = Graphics::drawCalls();
}
BENCHMARK(drawFrame)->ArgName("nodes")->Arg(0)->Arg(5000)->Unit(benchmark::kMicrosecond);

/// Measures the first frame in which a large picture is shown. If `TextureCache::uploadUsedTextures` has already
/// uploaded the picture, this frame must not take longer than others.
void showPictureFirstTime(benchmark::State& state) {
    if (!Graphics::start()) return state.SkipWithError("no graphics");
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "benchmark_pictures";
    std::filesystem::create_directories(folder);
    Files::instance().setPackageRoot(folder);
    Image picture{512, 640, std::vector<std::uint8_t>(512 * 640 * 4)};
    for (std::size_t i = 0; i < picture.pixels.size(); ++i)
        picture.pixels[i] = i % 4 == 3 ? 255 : std::uint8_t(i / 2048 + i % 4 * 50);
    writeAtomically(folder / "hero", packTexture(picture, {1, 2, 3, 4}));
    TextureCache::instance().setKey({1, 2, 3, 4});
    const bool uploadsBeforeFrame = state.range(0) != 0;
    Director::instance().run(Scene::create());
    Director::instance().step(0);
    for (auto _ : state) {
        state.PauseTiming();
        Files::instance().invalidateContent();
        const Ref<SpriteFrame> frame = TextureCache::instance().frame("hero");
        if (uploadsBeforeFrame) TextureCache::instance().uploadUsedTextures();
        Sprite* const sprite = Sprite::create(frame.get());
        Director::instance().runningScene()->addChild(sprite);
        state.ResumeTiming();
        Director::instance().step(1.0 / 60);
        state.PauseTiming();
        sprite->removeFromParent();
        state.ResumeTiming();
    }
    std::filesystem::remove_all(folder);
}
BENCHMARK(showPictureFirstTime)->ArgName("prepared")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
