#include "java/ShownText.h"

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
    static TextLabel* label(const std::string& text) {
        TextLabel* const label = TextLabel::create();
        label->setText(text);
        return label;
    }
    /// Creates an image whose left half is transparent. Its right half has the given opacity.
    static Sprite* picture(std::uint8_t opacity) {
        return Sprite::create(Texture::createFromPixels(2, 1, {9, 9, 9, 0, 9, 9, 9, opacity}));
    }
    /// Adds an image that covers the whole scene, like the dark background of a popup.
    void cover(Node* picture, int z = 0) const {
        picture->setContentSize(scene()->contentSize());
        picture->setAnchor({0, 0});
        scene()->addChild(picture, z);
    }
};

TEST_F(ShownText, PrefersExactMatchThenTopmostLabel) {
    onStage(label("Play"), {100, 100});
    onStage(label("Players"), {100, 200});
    EXPECT_EQ(findShownText("Play")->text(), "Play");
    EXPECT_EQ(findShownText("Pl")->text(), "Players");
    EXPECT_FALSE(findShownText("Play again"));
}

TEST_F(ShownText, IgnoresLabelsBehindOpaqueImages) {
    TextLabel* const left = onStage(label("left"), {100, 160});
    TextLabel* const right = onStage(label("right"), {400, 160});
    cover(picture(255), -1);
    EXPECT_TRUE(findShownText("right")) << "the image is drawn behind the label";
    cover(picture(100));
    EXPECT_TRUE(findShownText("right")) << "a semi-transparent image must not hide the label";
    Sprite* const dark = picture(255);
    cover(dark);
    EXPECT_FALSE(findShownText("right"));
    EXPECT_EQ(findShownText("left"), left) << "the left half of the image is transparent";
    dark->setOpacity(20);  // almost transparent, as at the end of a fade-out
    EXPECT_EQ(findShownText("right"), right);
    EXPECT_EQ(findShownText(right, "right"), right);
}

TEST_F(ShownText, IgnoresImagesReplacedByUpdate) {
    const std::filesystem::path folder = support::makeFolder("shown_text");
    Files::instance().setPackageRoot(folder);
    const auto install = [&](std::uint8_t opacity) {
        std::ofstream(folder / "dark.png") << encodePng({1, 1, {9, 9, 9, opacity}});
        Files::instance().invalidateContent();
    };
    install(255);
    onStage(label("text"), {100, 160});
    cover(Sprite::create(TextureCache::instance().frame("dark.png")));
    EXPECT_FALSE(findShownText("text"));
    install(0);
    EXPECT_TRUE(findShownText("text"));
    std::filesystem::remove_all(folder);
}

TEST_F(ShownText, IgnoresLabelsOutsideScreenOrScrollView) {
    Node* const rows = Node::create();
    rows->setContentSize({100, 200});
    for (const auto& [text, y] : {std::pair("first", 190.f), {"last", 10.f}}) {
        TextLabel* const row = label(text);
        row->setPosition({50, y});
        rows->addChild(row);
    }
    ScrollView* const list = onStage(ScrollView::create({100, 100}, rows));
    EXPECT_TRUE(findShownText("first"));
    EXPECT_FALSE(findShownText("last"));
    list->setOffset({0, 0});
    EXPECT_TRUE(findShownText("last"));
    onStage(label("outside"), {600, 100});
    EXPECT_FALSE(findShownText("outside"));
}

}  // namespace
