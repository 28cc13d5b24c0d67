// What the pixels of a frame say.
#include "support/Stage.h"
#include "engine/Graphics.h"
#include "engine/Image.h"
#include "engine/Renderer.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"
#include "engine/SystemLog.h"
#include "engine/Text.h"

using namespace engine;

namespace {

Texture* plain(std::uint8_t r, std::uint8_t g, std::uint8_t b, int size = 40) {
    std::vector<std::uint8_t> pixels;
    for (int i = 0; i < size * size; ++i) pixels.insert(pixels.end(), {r, g, b, 255});
    return Texture::createFromPixels(size, size, pixels);
}

class Pixels : public Stage {
protected:
    void SetUp() override {
        if (!Graphics::start()) GTEST_SKIP() << "no graphics on this machine";
    }
    /// The colour at a point of the stage, after another frame.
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
    /// 20 points wide and high.
    Sprite* square(Color color, Point place) {
        return onStage(Sprite::create(plain(color.r, color.g, color.b)), place);
    }
};

TEST_F(Pixels, MixColourAndOpacityOfAllThatIsAbove) {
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
    parent->addChild(white, -1);  // behind it
    white->setPosition({108, 100});
    white->setColor({0, 0, 255});
    expectNear(at({115, 100}), {0, 0, 128});
    expectNear(at({105, 100}), {128, 0, 64});
}

TEST_F(Pixels, AreClippedByTurnedAndNestedScrollViews) {
    Node* const content = Node::create();
    content->setContentSize({200, 200});
    Sprite* const red = Sprite::create(plain(255, 0, 0, 400));
    red->setPosition({100, 100});
    content->addChild(red);
    onStage(ScrollView::create({50, 50}, content), {200, 100})->setAnchor({0, 0});
    expectNear(at({225, 125}), {255, 0, 0});
    expectNear(at({255, 125}), {0, 0, 0});
}

TEST_F(Pixels, ComeBackAfterALostContext) {
    square({0, 200, 0}, {100, 100});
    auto* const label = onStage(TextLabel::create("■■■", "", 40), {240, 200});
    (void)label;
    const Color text = at({240, 200});
    Graphics::loseContext();
    frames(2);  // nothing is drawn, and nothing breaks
    Graphics::restore();
    expectNear(at({100, 100}), {0, 200, 0});
    EXPECT_EQ(at({240, 200}), text);
    EXPECT_NE(text, (Color{0, 0, 0}));
}

TEST_F(Pixels, FollowAShaderAndDoWithoutABrokenOne) {
    Sprite* const red = square({255, 0, 0}, {100, 100});
    red->effects().shader = Shader::create("", R"(
        precision mediump float;
        uniform sampler2D u_texture;
        varying vec2 v_texCoord;
        void main() { gl_FragColor = texture2D(u_texture, v_texCoord).grba; })");
    const Color turned = at({100, 100});
    if (red->effects().shader->works()) expectNear(turned, {0, 255, 0});
    clearSystemLog();
    red->effects().shader = Shader::create("", "no program at all");
    expectNear(at({100, 100}), {255, 0, 0});
    EXPECT_FALSE(red->effects().shader->works());
    EXPECT_FALSE(systemLogLines().empty());
}

TEST_F(Pixels, CutAHoleIntoARenderTexture) {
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

TEST_F(Pixels, OfOneTextureGoOutTogether) {
    Texture* const shared = plain(9, 9, 9);
    for (int i = 0; i < 500; ++i) onStage(Sprite::create(shared), {float(i % 480), float(i % 320)});
    frames(1);
    EXPECT_LE(Graphics::drawCalls(), 3);
}

TEST(Pictures, AreReadByWhoeverHasTheKey) {
    Image image{3, 2, std::vector<std::uint8_t>(24, 200)};
    image.pixels[5] = 7;
    const TextureKey key = {1, 2, 3, 4};
    const std::string packed = packTexture(image, key);
    ASSERT_TRUE(decodeImage(packed, key));
    EXPECT_EQ(decodeImage(packed, key)->pixels, image.pixels);
    EXPECT_FALSE(decodeImage(packed, {1, 2, 3, 5}));
    EXPECT_EQ(decodeImage(encodePng(image), key)->pixels, image.pixels);
    for (std::size_t cut : {0ul, 5ul, packed.size() / 2, packed.size() - 1})
        EXPECT_FALSE(decodeImage(packed.substr(0, cut), key));
    std::string damaged = packed;
    damaged[damaged.size() / 2] ^= 1;
    EXPECT_FALSE(decodeImage(damaged, key));
    EXPECT_FALSE(decodeImage("GIF89a something else", key));
}

}  // namespace
