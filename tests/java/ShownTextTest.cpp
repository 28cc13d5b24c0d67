/*
 * Checks which label findVisibleLabel returns when a scene holds several candidates, or when
 * images, scroll views or the screen edge hide them. Each test builds a small scene from real
 * nodes, then changes one condition at a time and searches again. Nodes stay in the scene between
 * the steps, so the order of the steps matters.
 */
#include "java/VisibleLabels.h"

#include <fstream>

#include "engine/Files.h"
#include "engine/Image.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "support/Folder.h"
#include "support/Stage.h"

using namespace engine;

namespace {

class ShownText : public Stage {
protected:
    static TextLabel* createLabel(const std::string& text) {
        TextLabel* const label = TextLabel::create();
        label->setText(text);
        return label;
    }
    /// Creates an image whose left half is transparent. Its right half has the given opacity.
    static Sprite* createPicture(std::uint8_t opacity) {
        return Sprite::create(Texture::createFromPixels(2, 1, {9, 9, 9, 0, 9, 9, 9, opacity}));
    }
    /// Adds an image that covers the whole scene, like the dark background of a popup.
    void coverScene(Node* picture, int z = 0) const {
        // The picture has no position of its own, so the anchor must be its lower left corner for
        // it to cover the scene from the origin.
        picture->setContentSize(scene()->contentSize());
        picture->setAnchor({0, 0});
        scene()->addChild(picture, z);
    }
};

TEST_F(ShownText, PrefersExactMatchThenTopmostLabel) {
    addToScene(createLabel("Play"), {100, 100});
    addToScene(createLabel("Players"), {100, 200});
    // "Players" also contains this text and was added later, but the exact match wins.
    EXPECT_EQ(findVisibleLabel("Play")->text(), "Play");
    // Both labels match only in part, so the one added last, which is drawn on top, is returned.
    EXPECT_EQ(findVisibleLabel("Pl")->text(), "Players");
    EXPECT_FALSE(findVisibleLabel("Play again"));
}

TEST_F(ShownText, IgnoresLabelsBehindOpaqueImages) {
    TextLabel* const left = addToScene(createLabel("left"), {100, 160});
    TextLabel* const right = addToScene(createLabel("right"), {400, 160});
    // The negative z puts this image behind the labels. The later ones use z 0 and are added after
    // the labels, so they are drawn in front.
    coverScene(createPicture(255), -1);
    EXPECT_TRUE(findVisibleLabel("right")) << "the image is drawn behind the label";
    coverScene(createPicture(100));
    EXPECT_TRUE(findVisibleLabel("right")) << "a semi-transparent image must not hide the label";
    Sprite* const darkPicture = createPicture(255);
    coverScene(darkPicture);
    EXPECT_FALSE(findVisibleLabel("right"));
    EXPECT_EQ(findVisibleLabel("left"), left) << "the left half of the image is transparent";
    // The pixels keep their opacity of 255, so the search must take the node's opacity into
    // account too.
    darkPicture->setOpacity(20);  // almost transparent, as at the end of a fade-out
    EXPECT_EQ(findVisibleLabel("right"), right);
    // The search may also start at the matching label itself.
    EXPECT_EQ(findVisibleLabel(right, "right"), right);
}

TEST_F(ShownText, IgnoresImagesReplacedByUpdate) {
    const std::filesystem::path folder = support::createTemporaryFolder("shown_text");
    Files::instance().setPackageRoot(folder);
    const auto installPicture = [&](std::uint8_t opacity) {
        // The temporary stream closes at the end of this statement, so the file is complete before
        // the content is invalidated.
        std::ofstream(folder / "dark.png") << encodePng({1, 1, {9, 9, 9, opacity}});
        Files::instance().invalidateContent();
    };
    installPicture(255);
    addToScene(createLabel("text"), {100, 160});
    coverScene(Sprite::create(TextureCache::instance().frame("dark.png")));
    EXPECT_FALSE(findVisibleLabel("text"));
    // The sprite isn't created again. The search must judge it by the new pixels, not by those it
    // was created with.
    installPicture(0);
    EXPECT_TRUE(findVisibleLabel("text"));
    std::filesystem::remove_all(folder);
}

TEST_F(ShownText, IgnoresLabelsOutsideScreenOrScrollView) {
    Node* const rows = Node::create();
    rows->setContentSize({100, 200});
    for (const auto& [text, y] : {std::pair("first", 190.f), {"last", 10.f}}) {
        TextLabel* const row = createLabel(text);
        row->setPosition({50, y});
        rows->addChild(row);
    }
    // The view shows 100 of the 200 units of content and starts at the top, so the row at y = 190
    // is visible and the one at y = 10 isn't. Offset 0 shows the lower half.
    ScrollView* const list = addToScene(ScrollView::create({100, 100}, rows));
    EXPECT_TRUE(findVisibleLabel("first"));
    EXPECT_FALSE(findVisibleLabel("last"));
    list->setOffset({0, 0});
    EXPECT_TRUE(findVisibleLabel("last"));
    addToScene(createLabel("outside"), {600, 100});
    EXPECT_FALSE(findVisibleLabel("outside"));
}

}  // namespace
