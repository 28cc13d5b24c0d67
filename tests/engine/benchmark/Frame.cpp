// One frame of a large scene, and a popup that opens and closes. The first must stay below a tenth of 16.7 ms.
#include <benchmark/benchmark.h>

#include "engine/Director.h"
#include "engine/Graphics.h"
#include "engine/Sprite.h"

using namespace engine;

namespace {

struct Moving : Node {
    void tick(float seconds) { setPosition({position().x + seconds, 5}); }
};

Scene* crowd(bool pictures) {
    Scene* const scene = Scene::create();
    Ref<SpriteFrame> frame;
    if (pictures)
        frame = SpriteFrame::create(Texture::createFromPixels(8, 8, std::vector<std::uint8_t>(8 * 8 * 4, 200)));
    for (int group = 0; group < 100; ++group) {
        Node* const parent = Node::create();
        scene->addChild(parent);
        for (int i = 0; i < 50; ++i) {
            Node* const node = pictures ? Sprite::create(frame.get()) : Node::create();
            node->setPosition({float(i * 9), float(group * 3)});
            parent->addChild(node);
        }
    }
    for (int i = 0; i < 200; ++i) {
        auto* const node = new Moving;
        node->autorelease();
        scene->addChild(node);
        node->schedule(&Moving::tick);
    }
    return scene;
}

void frameOf5000Nodes(benchmark::State& state) {
    Director::instance().run(crowd(false));
    for (auto _ : state) Director::instance().step(1.0 / 60);
}
BENCHMARK(frameOf5000Nodes)->Unit(benchmark::kMicrosecond);

void popupOf100Nodes(benchmark::State& state) {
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
BENCHMARK(popupOf100Nodes)->Unit(benchmark::kMicrosecond);

void drawn(benchmark::State& state) {
    if (!Graphics::start()) return state.SkipWithError("no graphics");
    Director::instance().run(state.range(0) ? crowd(true) : Scene::create());
    Director::instance().step(0);
    for (auto _ : state) Director::instance().step(1.0 / 60);
    state.counters["draw calls"] = Graphics::drawCalls();
}
BENCHMARK(drawn)->ArgName("nodes")->Arg(0)->Arg(5000)->Unit(benchmark::kMicrosecond);

}  // namespace
