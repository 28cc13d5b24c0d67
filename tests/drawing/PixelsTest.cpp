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

// The default of 40 pixels gives a sprite of 20 points. The pixels are fully opaque.
Texture* createPlainTexture(std::uint8_t r, std::uint8_t g, std::uint8_t b, int size = 40) {
    std::vector<std::uint8_t> pixels;
    for (int i = 0; i < size * size; ++i) pixels.insert(pixels.end(), {r, g, b, 255});
    return Texture::createFromPixels(size, size, pixels);
}

class Rendering : public Stage {
protected:
    void SetUp() override {
        // Without a graphics context the tests are skipped rather than failed.
        if (!Graphics::start()) GTEST_SKIP() << "no graphics on this machine";
    }
    /// Draws another frame and returns the colour at this point on the screen.
    static Color colorAt(Point point) {
        // The new frame makes changes to the scene visible that were made since the last one. It
        // also lets time pass, which matters for moving nodes.
        runFrames(1);
        const auto pixels = Graphics::pixels();
        // Each point covers 2 x 2 pixels. Points are measured from the bottom of the screen, pixel rows from the top.
        const auto x = std::size_t(point.x * 2), y = std::size_t((320 - point.y) * 2);
        // Each pixel has 4 bytes. The point {100, 100} is column 200 of pixel row 440. A point
        // needs a y above 0, because 0 would give row 640, just below the last one.
        const auto* const pixel = &pixels[(y * std::size_t(Graphics::width()) + x) * 4];
        return {pixel[0], pixel[1], pixel[2]};
    }
    // The tolerance of 3 absorbs rounding during blending, for example 127 instead of 128 at half
    // opacity.
    static void expectNear(Color actualColor, Color expectedColor) {
        EXPECT_NEAR(actualColor.r, expectedColor.r, 3);
        EXPECT_NEAR(actualColor.g, expectedColor.g, 3);
        EXPECT_NEAR(actualColor.b, expectedColor.b, 3);
    }
    /// Adds a sprite of 20 x 20 points in this colour.
    Sprite* addSquare(Color color, Point position) {
        return addToScene(Sprite::create(createPlainTexture(color.r, color.g, color.b)), position);
    }
};

TEST_F(Rendering, CombinesNodeColourWithParentOpacity) {
    // The reference keeps the sprite alive between its removal from the scene and its addition to
    // the new parent.
    const Ref<Sprite> red = addSquare({255, 0, 0}, {100, 100});
    expectNear(colorAt({100, 100}), {255, 0, 0});
    // The square is centred on its position and reaches from 90 to 110, so this point shows the
    // background.
    expectNear(colorAt({112, 100}), {0, 0, 0});
    Node* const parent = addToScene(Node::create());
    red->removeFromParent();
    parent->addChild(red.get());
    parent->setOpacity(128);
    parent->setColor({255, 255, 255});
    expectNear(colorAt({100, 100}), {128, 0, 0});
    Sprite* const white = Sprite::create(createPlainTexture(255, 255, 255));
    parent->addChild(white, -1);  // behind the red sprite
    white->setPosition({108, 100});
    white->setColor({0, 0, 255});
    // The tinted square reaches from 98 to 118, and the red one ends at 110. Here blue alone is
    // blended half with black.
    expectNear(colorAt({115, 100}), {0, 0, 128});
    // Here the half-transparent red lies over the blue square: half of 255 red plus half of the
    // 128 blue below it gives {128, 0, 64}.
    expectNear(colorAt({105, 100}), {128, 0, 64});
}

TEST_F(Rendering, ClipsToAllEnclosingScrollViews) {
    // With the anchor {0, 0}, the position is the lower left corner of the view. The content is
    // 200 x 200 points and thus larger than both views.
    const auto createScrollView = [](Node* child, Point position, float size) {
        Node* const content = Node::create();
        content->setContentSize({200, 200});
        content->addChild(child);
        ScrollView* const view = ScrollView::create({size, size}, content);
        view->setPosition(position);
        view->setAnchor({0, 0});
        return view;
    };
    Sprite* const picture = Sprite::create(createPlainTexture(255, 0, 0, 400));
    picture->setPosition({100, 100});
    // The inner view is 50 points wide, but only its left 30 points are inside the outer view.
    ScrollView* const innerView = createScrollView(picture, {70, 170}, 50);
    // The outer view covers 200 to 300 horizontally and 100 to 200 vertically, and at first shows
    // the top of its content. The inner view therefore begins at {270, 170} on the screen, and its
    // visible part ends at {300, 200}. Each black point below lies 5 points beyond another side of
    // that area.
    addToScene(createScrollView(innerView, {}, 100), {200, 100});
    const Color black{0, 0, 0}, red{255, 0, 0};
    expectNear(colorAt({275, 175}), red);
    expectNear(colorAt({265, 175}), black);
    expectNear(colorAt({275, 165}), black);
    expectNear(colorAt({305, 175}), black);
    expectNear(colorAt({275, 205}), black);
}

/// Returns a picture with a red left half, a blue right half, and a green strip along its lower edge.
Texture* createFlagTexture() {
    std::vector<std::uint8_t> pixels;
    for (int y = 0; y < 40; ++y)
        for (int x = 0; x < 40; ++x) {
            // Pixel rows run from the top down, so the strip fills the last 10 rows, which are 5
            // points high.
            const bool isBottomStrip = y >= 30, isLeftHalf = x < 20;
            const Color color = isBottomStrip ? Color{0, 255, 0} : isLeftHalf ? Color{255, 0, 0} : Color{0, 0, 255};
            pixels.insert(pixels.end(), {color.r, color.g, color.b, 255});
        }
    return Texture::createFromPixels(40, 40, pixels);
}

TEST_F(Rendering, DrawsFlippedRotatedAndStretchedSprites) {
    const Color red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255}, black{0, 0, 0};
    // The sprite covers 90 to 110 in both directions, with the green strip from 90 to 95
    // vertically.
    Sprite* const sprite = addToScene(Sprite::create(createFlagTexture()), {100, 100});
    expectNear(colorAt({93, 104}), red);
    expectNear(colorAt({107, 104}), blue);
    expectNear(colorAt({100, 92}), green);
    sprite->setFlippedX(true);
    expectNear(colorAt({93, 104}), blue);
    sprite->setFlippedY(true);
    expectNear(colorAt({100, 108}), green);
    sprite->setFlippedX(false);
    sprite->setFlippedY(false);
    sprite->setRotation(90);  // clockwise, so the green strip is now on the left
    expectNear(colorAt({92, 100}), green);
    // The turn has brought the left half of the picture to the top.
    expectNear(colorAt({104, 107}), red);

    NineSlice* const nineSlice = addToScene(NineSlice::create(SpriteFrame::create(createFlagTexture())), {200, 100});
    // The inset of 5 points matches the height of the green strip, which keeps the strip in the
    // border that isn't stretched vertically. At its new size the picture reaches from {150, 70}
    // to {250, 130}.
    nineSlice->setInsets(2, 2, 2, 5);
    nineSlice->setContentSize({100, 60});
    expectNear(colorAt({160, 73}), green);  // the green strip isn't stretched: it is still 5 points high
    expectNear(colorAt({160, 77}), red);
    expectNear(colorAt({249, 128}), blue);

    ProgressBar* const bar = addToScene(ProgressBar::create(Sprite::create(createFlagTexture())), {300, 100});
    // The bar is 20 points wide and starts at 290, so 75 percent ends at 305, between the two
    // points checked.
    bar->setPercentage(75);
    expectNear(colorAt({304, 104}), blue);
    expectNear(colorAt({306, 104}), black);
    // The bar now fills from its right edge and covers 295 to 310.
    bar->setMidpoint({1, 0.5f});
    expectNear(colorAt({306, 104}), blue);
    expectNear(colorAt({294, 104}), black);
    // Flipping changes the picture but not the side from which the bar fills: the point stays
    // covered and now shows the red half.
    bar->sprite()->setFlippedX(true);
    expectNear(colorAt({306, 104}), red);
}

/// Text is aligned to whole screen pixels, so that it stays sharp during slow scrolling.
TEST_F(Rendering, AlignsTextToScreenPixels) {
    TextLabel* const label = addToScene(TextLabel::create("清楚 Sharp", "", 14), {100, 100});
    runFrames(1);
    const auto alignedPixels = Graphics::pixels();
    // The label moves by 0.2 pixels in each direction, which is too little to reach the next whole
    // pixel. The entire frame must stay identical.
    label->setPosition({100.1f, 99.9f});
    runFrames(1);
    EXPECT_EQ(Graphics::pixels(), alignedPixels);
}

TEST_F(Rendering, ScaledTextHasNoDarkEdges) {
    // The square becomes 600 points wide and fills the whole screen with white.
    addSquare({255, 255, 255}, {240, 160})->setScale(30);
    for (const float scale : {0.4f, 1.5f, 3.0f}) {
        TextLabel* const label = addToScene(TextLabel::create("白字 White", "", 14), {240, 160});
        label->setScale(scale);
        runFrames(1);
        // White text on white must be invisible. If the transparent pixels around the letters were
        // black, scaling would mix them into the edges and show up as darker values.
        EXPECT_THAT(Graphics::pixels(), testing::Each(testing::Ge(254))) << scale;
        // The check above would also pass if no text were drawn, so the same label is made black
        // to prove that it is there.
        label->setColor({0, 0, 0});
        runFrames(1);
        EXPECT_THAT(Graphics::pixels(), testing::Contains(testing::Lt(60))) << "the label must be visible";
        label->removeFromParent();
    }
}

TEST_F(Rendering, RestoresPictureAfterContextLoss) {
    addSquare({0, 200, 0}, {100, 100});
    // The solid blocks make sure that the checked point lies on the text and not in a gap between
    // strokes.
    addToScene(TextLabel::create("■■■", "", 40), {240, 200});
    const Color textColor = colorAt({240, 200});
    Graphics::loseContext();
    runFrames(2);  // must not crash without a graphics context
    Graphics::restore();
    expectNear(colorAt({100, 100}), {0, 200, 0});
    EXPECT_EQ(colorAt({240, 200}), textColor);
    // If the text had been black from the start, the comparison after the restore would prove
    // nothing.
    EXPECT_NE(textColor, (Color{0, 0, 0}));
}

TEST_F(Rendering, AppliesShadersAndIgnoresBrokenOnes) {
    Sprite* const sprite = addSquare({255, 0, 0}, {100, 100});
    // The shader swaps red and green, so the red square must turn green.
    sprite->mutableRenderState().shader = Shader::create("", R"(
        precision mediump float;
        uniform sampler2D u_texture;
        varying vec2 v_texCoord;
        void main() { gl_FragColor = texture2D(u_texture, v_texCoord).grba; })");
    const Color shadedColor = colorAt({100, 100});
    // The shader is asked only after a frame was drawn with it. Where it can't be used, the check
    // of the colour is left out.
    if (sprite->mutableRenderState().shader->isUsable()) expectNear(shadedColor, {0, 255, 0});
    TextLabel* const label = addToScene(TextLabel::create("■■■", "", 40), {240, 200});
    const Color textColor = colorAt({240, 200});
    label->mutableRenderState().shader = sprite->mutableRenderState().shader;
    expectNear(colorAt({240, 200}), textColor);
    clearSystemLog();
    // A shader that can't be compiled must not hide the sprite: it is drawn as if it had none, and
    // the failure is logged. The log is cleared first, so that older lines can't satisfy the
    // check.
    sprite->mutableRenderState().shader = Shader::create("", "no program at all");
    expectNear(colorAt({100, 100}), {255, 0, 0});
    EXPECT_FALSE(sprite->mutableRenderState().shader->isUsable());
    EXPECT_FALSE(systemLogLines().empty());
}

/// Draws a half-transparent snapshot through a mask. The mask must be applied from the first frame, even though its
/// texture hasn't been used before.
TEST_F(Rendering, AppliesMaskFromFirstFrame) {
    addSquare({255, 255, 255}, {100, 100})->setScale(3);
    Sprite* const translucentRed = Sprite::create(createPlainTexture(255, 0, 0));
    translucentRed->setPosition({10, 10});
    translucentRed->setOpacity(128);
    // The snapshot measures 20 x 20 points, and the red sprite at {10, 10} fills it completely. It
    // is cleared to full transparency first, so its opacity comes from the sprite alone.
    auto* const snapshot = RenderTexture::create(20, 20);
    snapshot->clear({}, 0);
    snapshot->paint(translucentRed);
    Sprite* const masked = addToScene(Sprite::create(snapshot->texture()), {100, 100});
    // Half red over white gives {255, 127, 127}. If the opacity were applied twice, red would be
    // darker than 255.
    expectNear(colorAt({100, 100}), {255, 127, 127});

    // The name must be that of the sampler in the shader below.
    masked->mutableRenderState().textures["u_mask"] = createFlagTexture();
    // Colours in the snapshot are already multiplied by their opacity, so the shader divides by it
    // before it scales the opacity by the red value of the mask. That value is 1 in the red half
    // of the flag and 0 in the blue half, where the white square behind must show through.
    masked->mutableRenderState().shader = Shader::create("", R"(
        precision mediump float;
        uniform sampler2D u_texture;
        uniform sampler2D u_mask;
        varying vec2 v_texCoord;
        void main() {
            vec4 picture = texture2D(u_texture, v_texCoord);
            gl_FragColor = vec4(picture.rgb / picture.a, picture.a * texture2D(u_mask, v_texCoord).r);
        })");
    expectNear(colorAt({93, 104}), {255, 127, 127});
    expectNear(colorAt({107, 104}), {255, 255, 255});
}

TEST_F(Rendering, CutsHoleIntoRenderTexture) {
    addSquare({255, 255, 255}, {240, 160})->setScale(30);
    // The texture is as large as the screen and centred on it, so positions inside it equal
    // positions on the screen.
    auto* const darkness = addToScene(RenderTexture::create(480, 320), {240, 160});
    Sprite* const hole = Sprite::create(createPlainTexture(255, 255, 255));
    hole->setPosition({100, 100});
    // What is already there is multiplied by one minus the opacity of the hole, and nothing is
    // added. The hole is fully opaque, so the result is 0.
    hole->mutableRenderState().blend = {BlendFactor::kZero, BlendFactor::kOneMinusSourceAlpha};
    // Colour is left as it is, so the hole changes just the opacity of the darkness.
    hole->mutableRenderState().writesColor = false;
    darkness->clear({0, 0, 0}, 0.5f);
    darkness->paint(hole);
    expectNear(colorAt({100, 100}), {255, 255, 255});
    expectNear(colorAt({130, 100}), {127, 127, 127});
}

TEST_F(Rendering, PreparedTexturesNeedNoFileAccess) {
    const auto folder = support::createTemporaryFolder("pictures");
    Files::instance().setPackageRoot(folder);
    // The temporary stream is closed at the end of this statement, so the file is complete before
    // it is loaded below.
    std::ofstream(folder / "red.png") << encodePng(
        {2, 2, {255, 0, 0, 255, 255, 0, 0, 255, 255, 0, 0, 255, 255, 0, 0, 255}});
    // The reference keeps the texture in use, so that the upload includes it and it stays in
    // memory until it is drawn.
    const Ref<SpriteFrame> red = TextureCache::instance().frame("red.png");
    TextureCache::instance().uploadUsedTextures();
    std::filesystem::remove_all(folder);  // the picture must not be read from its file again
    // The picture is 2 pixels wide, which is 1 point, so it needs the scale 20 to cover the
    // checked point clearly.
    addToScene(Sprite::create(red.get()), {100, 100})->setScale(20);
    expectNear(colorAt({100, 100}), {255, 0, 0});
}

TEST_F(Rendering, DrawsParticlesAtTheirPositions) {
    // The particles fly straight down without spread. At a speed of 100 and 60 frames per second
    // they end about 100 points lower, at the bottom edge. Their constant size of 60 makes them
    // reach up to about 30, which covers {100, 10}, and the life of 9 keeps them from ending
    // before the check.
    Particles* const sparks = addToScene(Particles::create(), {100, 100});
    for (const auto& [name, value] : {std::pair("direction", "-90"),
                                      {"spread", "0"},
                                      {"speed", "100"},
                                      {"life", "9"},
                                      {"start_size", "60"},
                                      {"end_size", "60"}})
        ASSERT_TRUE(sparks->setLayoutProperty(name, LayoutValue(value)));
    // Stopping first leaves only the particles of the burst, which have the same age. A running
    // emitter would add fresh ones at the start, and {100, 110} would not be black.
    sparks->stop();
    sparks->burst();
    runFrames(60);
    EXPECT_GT(colorAt({100, 10}).r, 200);
    EXPECT_EQ(colorAt({100, 110}), (Color{0, 0, 0}));
    EXPECT_EQ(colorAt({170, 100}), (Color{0, 0, 0}));
}

TEST_F(Rendering, BatchesSpritesWithSameTexture) {
    Texture* const shared = createPlainTexture(9, 9, 9);
    for (int i = 0; i < 500; ++i) {
        Sprite* const sprite = addToScene(Sprite::create(shared), {float(i % 480), float(i % 320)});
        // The first 250 sprites and the last 250 differ in blending, which can't change within a
        // draw call. Two calls are therefore enough for 500 sprites, and the limit leaves room for
        // one more.
        if (i >= 250) sprite->mutableRenderState().blend = kAdditive;
    }
    runFrames(1);
    EXPECT_LE(Graphics::drawCalls(), 3);
}

}  // namespace
