// Tests for drawing. They render frames and check the colours of individual pixels.
#include "engine/Graphics.h"

#include <filesystem>
#include <fstream>

#include "engine/Files.h"
#include "engine/Image.h"
#include "engine/Layout.h"
#include "engine/Particles.h"
#include "engine/Renderer.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"
#include "engine/SystemLog.h"
#include "engine/Text.h"
#include "support/Folder.h"
#include "support/Stage.h"

using namespace engine;

namespace {

Texture* plain(std::uint8_t r, std::uint8_t g, std::uint8_t b, int size = 40) {
    std::vector<std::uint8_t> pixels;
    for (int i = 0; i < size * size; ++i) pixels.insert(pixels.end(), {r, g, b, 255});
    return Texture::createFromPixels(size, size, pixels);
}

class Rendering : public Stage {
protected:
    void SetUp() override {
        if (!Graphics::start()) GTEST_SKIP() << "no graphics on this machine";
    }
    /// Draws another frame and returns the colour at this point on the screen.
    static Color at(Point point) {
        frames(1);
        const auto pixels = Graphics::pixels();
        const auto x = std::size_t(point.x * 2), y = std::size_t((320 - point.y) * 2);
        const auto* const p = &pixels[(y * std::size_t(Graphics::width()) + x) * 4];
        return {p[0], p[1], p[2]};
    }
    static void expectNear(Color seen, Color wanted) {
        EXPECT_NEAR(seen.r, wanted.r, 3);
        EXPECT_NEAR(seen.g, wanted.g, 3);
        EXPECT_NEAR(seen.b, wanted.b, 3);
    }
    /// Adds a sprite of 20 x 20 points in this colour.
    Sprite* square(Color color, Point place) {
        return onStage(Sprite::create(plain(color.r, color.g, color.b)), place);
    }
};

TEST_F(Rendering, CombinesNodeColourWithParentOpacity) {
    const Ref<Sprite> red = square({255, 0, 0}, {100, 100});
    expectNear(at({100, 100}), {255, 0, 0});
    expectNear(at({112, 100}), {0, 0, 0});
    Node* const parent = onStage(Node::create());
    red->removeFromParent();
    parent->addChild(red.get());
    parent->setOpacity(128);
    parent->setColor({255, 255, 255});
    expectNear(at({100, 100}), {128, 0, 0});
    Sprite* const white = Sprite::create(plain(255, 255, 255));
    parent->addChild(white, -1);  // behind the red sprite
    white->setPosition({108, 100});
    white->setColor({0, 0, 255});
    expectNear(at({115, 100}), {0, 0, 128});
    expectNear(at({105, 100}), {128, 0, 64});
}

TEST_F(Rendering, ClipsToAllEnclosingScrollViews) {
    const auto window = [](Node* inside, Point at, float size) {
        Node* const content = Node::create();
        content->setContentSize({200, 200});
        content->addChild(inside);
        ScrollView* const view = ScrollView::create({size, size}, content);
        view->setPosition(at);
        view->setAnchor({0, 0});
        return view;
    };
    Sprite* const red = Sprite::create(plain(255, 0, 0, 400));
    red->setPosition({100, 100});
    // The inner view is 50 points wide, but only its left 30 points are inside the outer view.
    onStage(window(window(red, {70, 170}, 50), {}, 100), {200, 100});
    const Color clear{0, 0, 0}, shown{255, 0, 0};
    expectNear(at({275, 175}), shown);
    expectNear(at({265, 175}), clear);
    expectNear(at({275, 165}), clear);
    expectNear(at({305, 175}), clear);
    expectNear(at({275, 205}), clear);
}

/// Returns a picture with a red left half, a blue right half, and a green strip along its lower edge.
Texture* flag() {
    std::vector<std::uint8_t> pixels;
    for (int y = 0; y < 40; ++y)
        for (int x = 0; x < 40; ++x) {
            const bool edge = y >= 30, left = x < 20;
            pixels.insert(pixels.end(), {std::uint8_t(!edge && left ? 255 : 0), std::uint8_t(edge ? 255 : 0),
                                         std::uint8_t(!edge && !left ? 255 : 0), 255});
        }
    return Texture::createFromPixels(40, 40, pixels);
}

TEST_F(Rendering, DrawsFlippedRotatedAndStretchedSprites) {
    const Color red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255}, nothing{0, 0, 0};
    Sprite* const sprite = onStage(Sprite::create(flag()), {100, 100});
    expectNear(at({93, 104}), red);
    expectNear(at({107, 104}), blue);
    expectNear(at({100, 92}), green);
    sprite->setFlippedX(true);
    expectNear(at({93, 104}), blue);
    sprite->setFlippedY(true);
    expectNear(at({100, 108}), green);
    sprite->setFlippedX(false);
    sprite->setFlippedY(false);
    sprite->setRotation(90);  // clockwise, so the green strip is now on the left
    expectNear(at({92, 100}), green);
    expectNear(at({104, 107}), red);

    NineSlice* const slice = onStage(NineSlice::create(SpriteFrame::create(flag())), {200, 100});
    slice->setInsets(2, 2, 2, 5);
    slice->setContentSize({100, 60});
    expectNear(at({160, 73}), green);  // the green strip isn't stretched: it is still 5 points high
    expectNear(at({160, 77}), red);
    expectNear(at({249, 128}), blue);

    ProgressBar* const bar = onStage(ProgressBar::create(Sprite::create(flag())), {300, 100});
    bar->setPercentage(75);
    expectNear(at({304, 104}), blue);
    expectNear(at({306, 104}), nothing);
    bar->setMidpoint({1, 0.5f});
    expectNear(at({306, 104}), blue);
    expectNear(at({294, 104}), nothing);
    bar->sprite()->setFlippedX(true);
    expectNear(at({306, 104}), red);
}

/// Text is aligned to whole screen pixels. Otherwise, it would look blurred during slow scrolling.
TEST_F(Rendering, AlignsTextToScreenPixels) {
    TextLabel* const label = onStage(TextLabel::create("清楚 Sharp", "", 14), {100, 100});
    frames(1);
    const auto sharp = Graphics::pixels();
    label->setPosition({100.1f, 99.9f});
    frames(1);
    EXPECT_EQ(Graphics::pixels(), sharp);
}

TEST_F(Rendering, ScaledTextHasNoDarkEdges) {
    square({255, 255, 255}, {240, 160})->setScale(30);
    for (const float scale : {0.4f, 1.5f, 3.0f}) {
        TextLabel* const label = onStage(TextLabel::create("白字 White", "", 14), {240, 160});
        label->setScale(scale);
        frames(1);
        EXPECT_THAT(Graphics::pixels(), testing::Each(testing::Ge(254))) << scale;
        label->setColor({0, 0, 0});
        frames(1);
        EXPECT_THAT(Graphics::pixels(), testing::Contains(testing::Lt(60))) << "the label must be visible";
        label->removeFromParent();
    }
}

TEST_F(Rendering, RestoresPictureAfterContextLoss) {
    square({0, 200, 0}, {100, 100});
    auto* const label = onStage(TextLabel::create("■■■", "", 40), {240, 200});
    (void)label;
    const Color text = at({240, 200});
    Graphics::loseContext();
    frames(2);  // without a graphics context, nothing is drawn
    Graphics::restore();
    expectNear(at({100, 100}), {0, 200, 0});
    EXPECT_EQ(at({240, 200}), text);
    EXPECT_NE(text, (Color{0, 0, 0}));
}

TEST_F(Rendering, AppliesShadersAndIgnoresBrokenOnes) {
    Sprite* const red = square({255, 0, 0}, {100, 100});
    red->effects().shader = Shader::create("", R"(
        precision mediump float;
        uniform sampler2D u_texture;
        varying vec2 v_texCoord;
        void main() { gl_FragColor = texture2D(u_texture, v_texCoord).grba; })");
    const Color turned = at({100, 100});
    if (red->effects().shader->works()) expectNear(turned, {0, 255, 0});
    TextLabel* const text = onStage(TextLabel::create("■■■", "", 40), {240, 200});
    const Color plainly = at({240, 200});
    text->effects().shader = red->effects().shader;
    expectNear(at({240, 200}), plainly);
    clearSystemLog();
    red->effects().shader = Shader::create("", "no program at all");
    expectNear(at({100, 100}), {255, 0, 0});
    EXPECT_FALSE(red->effects().shader->works());
    EXPECT_FALSE(systemLogLines().empty());
}

/// Draws a half-transparent snapshot through a mask. The mask must already be applied in the first frame, although its
/// texture hasn't been used before.
TEST_F(Rendering, AppliesMaskFromFirstFrame) {
    square({255, 255, 255}, {100, 100})->setScale(3);
    Sprite* const soft = Sprite::create(plain(255, 0, 0));
    soft->setPosition({10, 10});
    soft->setOpacity(128);
    auto* const snapshot = RenderTexture::create(20, 20);
    snapshot->clear({}, 0);
    snapshot->paint(soft);
    Sprite* const masked = onStage(Sprite::create(snapshot->texture()), {100, 100});
    expectNear(at({100, 100}), {255, 127, 127});

    masked->effects().textures["u_mask"] = flag();
    masked->effects().shader = Shader::create("", R"(
        precision mediump float;
        uniform sampler2D u_texture;
        uniform sampler2D u_mask;
        varying vec2 v_texCoord;
        void main() {
            vec4 picture = texture2D(u_texture, v_texCoord);
            gl_FragColor = vec4(picture.rgb / picture.a, picture.a * texture2D(u_mask, v_texCoord).r);
        })");
    expectNear(at({93, 104}), {255, 127, 127});
    expectNear(at({107, 104}), {255, 255, 255});
}

TEST_F(Rendering, CutsHoleIntoRenderTexture) {
    square({255, 255, 255}, {240, 160})->setScale(30);
    auto* const darkness = onStage(RenderTexture::create(480, 320), {240, 160});
    Sprite* const hole = Sprite::create(plain(255, 255, 255));
    hole->setPosition({100, 100});
    hole->effects().blend = {BlendFactor::kZero, BlendFactor::kOneMinusSourceAlpha};
    hole->effects().writesColor = false;
    darkness->clear({0, 0, 0}, 0.5f);
    darkness->paint(hole);
    expectNear(at({100, 100}), {255, 255, 255});
    expectNear(at({130, 100}), {127, 127, 127});
}

TEST_F(Rendering, PreparedTexturesNeedNoFileAccess) {
    const auto folder = support::makeFolder("pictures");
    Files::instance().setPackageRoot(folder);
    std::ofstream(folder / "red.png") << encodePng(
        {2, 2, {255, 0, 0, 255, 255, 0, 0, 255, 255, 0, 0, 255, 255, 0, 0, 255}});
    const Ref<SpriteFrame> red = TextureCache::instance().frame("red.png");
    TextureCache::instance().prepare();
    std::filesystem::remove_all(folder);  // the picture must not be read from its file again
    onStage(Sprite::create(red.get()), {100, 100})->setScale(20);
    expectNear(at({100, 100}), {255, 0, 0});
}

TEST_F(Rendering, DrawsParticlesAtTheirPositions) {
    Particles* const sparks = onStage(Particles::create(), {100, 100});
    for (const auto& [name, value] : {std::pair("direction", "-90"),
                                      {"spread", "0"},
                                      {"speed", "100"},
                                      {"life", "9"},
                                      {"start_size", "60"},
                                      {"end_size", "60"}})
        ASSERT_TRUE(sparks->setLayoutProperty(name, LayoutValue(value)));
    sparks->stop();
    sparks->burst();
    frames(60);
    EXPECT_GT(at({100, 10}).r, 200);
    EXPECT_EQ(at({100, 110}), (Color{0, 0, 0}));
    EXPECT_EQ(at({170, 100}), (Color{0, 0, 0}));
}

TEST_F(Rendering, BatchesSpritesWithSameTexture) {
    Texture* const shared = plain(9, 9, 9);
    for (int i = 0; i < 500; ++i) {
        Sprite* const sprite = onStage(Sprite::create(shared), {float(i % 480), float(i % 320)});
        if (i >= 250) sprite->effects().blend = kAdditive;
    }
    frames(1);
    EXPECT_LE(Graphics::drawCalls(), 3);
}

}  // namespace
