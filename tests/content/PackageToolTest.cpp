// Tests for the packaging tool. Each test packages a small content folder and checks the resulting files or error
// messages.
#include <gmock/gmock.h>

#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "BuildSettings.h"
#include "Entity/Game/ShopData/RedeemItem.pb.h"
#include "engine/Image.h"
#include "protobuf/Messages.h"
#include "support/Folder.h"

namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;

// Relative to the working directory, so the tests must be started from a folder next to tools.
constexpr const char* kTool = "../tools/package";

// Gives each test its own temporary folder, with the input in "content" and the result in
// "package". A test writes input files, runs the tool once or several times and compares the
// packaged files or the error messages. Both subfolders stay in place between runs, which the
// tests of repeated packaging depend on.
class PackageTool : public testing::Test {
protected:
    PackageTool() { fs::create_directories(folder_ / "content"); }
    ~PackageTool() override { fs::remove_all(folder_); }

    // Creates missing parent folders, so names may contain slashes. An existing file is replaced,
    // which is how tests change content between two runs.
    void writeContentFile(const std::string& name, const std::string& text) const {
        const fs::path path = folder_ / "content" / name;
        fs::create_directories(path.parent_path());
        // The temporary stream is closed at the end of this statement, so the text is complete on
        // disk before the tool starts.
        std::ofstream(path) << text;
    }
    void removeContentFile(const std::string& name) const { fs::remove(folder_ / "content" / name); }
    /// Runs the packaging tool. Returns its error messages, with paths relative to the content folder.
    std::vector<std::string> runPackageTool() const {
        // popen reads only the standard output, so the error output is redirected into it.
        const std::string command =
            std::string(kTool) + " " + (folder_ / "content").string() + " " + (folder_ / "package").string() + " 2>&1";
        std::FILE* const output = popen(command.c_str(), "r");
        std::vector<std::string> lines;
        const std::string contentPath = (folder_ / "content/").string();
        char line[1000];
        while (std::fgets(line, sizeof line, output)) {
            // Drops the line break that fgets keeps. This relies on every message ending with one
            // and being shorter than the buffer.
            lines.emplace_back(line, std::strlen(line) - 1);
            // For example, "/tmp/x/content/texts/a.json:2: error" becomes "texts/a.json:2: error",
            // which doesn't depend on the temporary folder.
            if (lines.back().starts_with(contentPath)) lines.back().erase(0, contentPath.size());
        }
        // The tool must print messages exactly when it fails. Because each run checks this, an
        // empty result also means that the tool reported success.
        const bool failed = pclose(output) != 0;
        EXPECT_EQ(failed, !lines.empty());
        return lines;
    }
    fs::path packagedPath(const std::string& name) const { return folder_ / "package" / name; }
    // Reads the bytes unchanged, since many packaged files are binary. A missing file fails the
    // test and gives an empty string.
    std::string readPackagedFile(const std::string& name) const {
        std::ifstream file(packagedPath(name), std::ios::binary);
        EXPECT_TRUE(file) << name;
        return {std::istreambuf_iterator<char>(file), {}};
    }

private:
    // Initialized before the constructor's body runs, which already creates a subfolder in it.
    fs::path folder_ = support::createTemporaryFolder("package_test");
};

// The style "large" builds on "body": it keeps the gold color and replaces the font size 13 with
// 20.
constexpr const char* kStyles = R"(color gold=#f2c667
style body font_size=13 color=$gold
style large body font_size=20
)";

TEST_F(PackageTool, WritesALayoutForEachLanguage) {
    writeContentFile("styles.txt", kStyles);
    writeContentFile("texts/a.json", R"({"OK": {"zh": "确定", "en": "OK"}})");
    // The title is empty by default, and the text node is written only if there is one. The nodes
    // that a layout places in the window end up inside the node "inside".
    writeContentFile("fragments/a.txt", R"(fragment window size title=
  Node size={size}
    Text if={title} style=large text={title} at={width/2},{height-12.5}
    Node id=inside
      children
)");
    // The window is 300x200, so its title must be at 300 / 2 = 150 and 200 - 12.5 = 187.5. The
    // text's own font size 9 takes precedence over the 13 of its style. Texts with "||" hold the
    // Chinese version first and the English one second.
    writeContentFile("interface/shop/main_ui.layout", R"(window size=300x200 title=@OK at=240,160
  Text style=body font_size=9 text="返 回 || Go back"
  file:interface/common/purse
  states inside visible open=yes else=no
  states inside opacity shut=20
  timeline open,shut
    inside color 0=$gold,out 1=#ffffff
)");
    ASSERT_THAT(runPackageTool(), ElementsAre());
    // The states become keys at time 0 in each timeline. "visible" is yes in "open" and no in
    // "shut" because of its else value, while "opacity" has no else value and appears only in
    // "shut". The color animation is written to both timelines, and the included file gets the
    // folder of the language.
    EXPECT_EQ(readPackagedFile("interface/en/shop/main_ui.layout"), R"(Node size=300x200 at=240,160
  Text color=#f2c667 font_size=20 text=OK at=150,187.5
  Node id=inside
    Text color=#f2c667 font_size=9 text="Go back"
    file:interface/en/common/purse
  timeline open
    inside color 0=#f2c667,out 1=#ffffff
    inside visible 0=yes
  timeline shut
    inside color 0=#f2c667,out 1=#ffffff
    inside visible 0=no
    inside opacity 0=20
)");
    EXPECT_THAT(readPackagedFile("interface/zh/shop/main_ui.layout"), HasSubstr("text=\"返 回\""));
    EXPECT_EQ(readPackagedFile("languages/zh.json"), R"({"OK":"确定"})");
}

TEST_F(PackageTool, EncodesTablesWithLocalizedTexts) {
    // The first line tells the tool which message type the table has, so that it can encode the
    // text as binary data.
    writeContentFile("tables/information/item/redeem_items.txtpb",
                     R"(# proto-message: qorv.pb.entity.game.shop_data.RedeemItem.All
items { redeem_class_id: 1 item_class_id: 2 avatar_class_id: 3 title: "圣杯 || Grail" description: "" credit: 5 count: 1 }
)");
    ASSERT_THAT(runPackageTool(), ElementsAre());
    qorv::pb::entity::game::shop_data::RedeemItem_All table;
    ASSERT_TRUE(qorv::pb::parse(readPackagedFile("en/information/item/redeem_items.bin"), table));
    EXPECT_EQ(table.items(0).title(), "Grail");
}

TEST_F(PackageTool, DrawsPicturesThatEngineCanDecode) {
    // Covers both kinds of output: red.png is placed in a shared atlas, while the hero's picture
    // becomes a file of its own with a separate description of its cropped area.
    writeContentFile("pictures/a.txt", R"(symbol dot color
  circle radius=4 fill={color}
picture red.png 20x10
  dot color=#ff0000
picture avatar/hero/7/t.pvr.ccz 100x60
  box size=100x60 fill=#0000ff
  crop xl at=-20,10 size=40x20 scale=0.5
)");
    ASSERT_THAT(runPackageTool(), ElementsAre());
    // The pictures must be readable with the key from the build settings, so the tool has to write
    // them with the same one.
    const engine::TextureKey key = qorv::build_settings::kTextureKeyParts;

    // Pictures have two pixels per unit, so a width of 100 becomes 200. The crop is centered 20
    // units left of and 10 above the middle of the 100x60 picture, at 30,20 from the upper left
    // corner. With a size of 40x20, it starts at 10,10, which gives 20,20,80,40 in pixels.
    const auto hero = engine::decodeImage(readPackagedFile("en/avatar/hero/7/t.pvr.ccz"), key);
    ASSERT_TRUE(hero);
    EXPECT_EQ(hero->width, 200);
    EXPECT_THAT(std::vector(hero->pixels.begin(), hero->pixels.begin() + 4), ElementsAre(0, 0, 255, 255));
    // The cropped area: x, y, width and height, in pixels from the upper left corner.
    EXPECT_THAT(readPackagedFile("zh/avatar/hero/7/t.bin"), HasSubstr("\"20,20,80,40\""));

    // Reads the first texture of the atlas and its first entry: the picture's name, followed by
    // its position and size in the texture in pixels.
    std::istringstream atlas(readPackagedFile("textures/atlas.txt"));
    std::string keyword, textureFile, name;
    int x = 0, y = 0, width = 0, height = 0;
    atlas >> keyword >> textureFile >> name >> x >> y >> width >> height;
    EXPECT_EQ(name, "red.png");
    EXPECT_EQ(width, 40);
    const auto sharedTexture = engine::decodeImage(readPackagedFile(textureFile), key);
    ASSERT_TRUE(sharedTexture);
    // Returns the four color components of a pixel, counted from the picture's corner. The
    // picture's position in the texture is added first, and each pixel takes four bytes.
    const auto pixelAt = [&](int column, int row) {
        const auto pixel = sharedTexture->pixels.begin() + 4 * ((y + row) * sharedTexture->width + x + column);
        return std::vector(pixel, pixel + 4);
    };
    // The picture has 40x20 pixels, so 20,10 is the center of the dot. The dot's radius is 8
    // pixels, so the pixel near the corner lies outside it and must be transparent.
    EXPECT_THAT(pixelAt(20, 10), ElementsAre(255, 0, 0, 255));
    EXPECT_EQ(pixelAt(1, 1)[3], 0);
}

TEST_F(PackageTool, RedrawsOnlyChangedPicturesAndDeletesRemovedFiles) {
    writeContentFile("pictures/a.txt",
                     "picture one/a.png 4x4\n  box fill=#ff0000\npicture one/b.png 4x4\n  box fill=#00ff00\n");
    writeContentFile("interface/a.layout", "Node\n");
    ASSERT_THAT(runPackageTool(), ElementsAre());
    // Encrypted files differ each time they are written, so an unchanged file proves that the picture wasn't redrawn.
    const std::string unchangedPicture = readPackagedFile("one/a.png");
    // Only the second picture changes, from green to blue. Both are in the same file, so the tool
    // has to compare single pictures rather than files.
    writeContentFile("pictures/a.txt",
                     "picture one/a.png 4x4\n  box fill=#ff0000\npicture one/b.png 4x4\n  box fill=#0000ff\n");
    removeContentFile("interface/a.layout");
    // Must be read before the next run, which replaces the file.
    const std::string oldPicture = readPackagedFile("one/b.png");
    ASSERT_THAT(runPackageTool(), ElementsAre());
    EXPECT_EQ(readPackagedFile("one/a.png"), unchangedPicture);
    EXPECT_NE(readPackagedFile("one/b.png"), oldPicture);
    // The layout's source is gone, so its packaged version must be gone too.
    EXPECT_FALSE(fs::exists(packagedPath("interface/en/a.layout")));
}

TEST_F(PackageTool, RedrawsThePicturesThatUseAChangedColor) {
    // Only the first picture uses the color "ink", which changes below. The text of both pictures
    // stays the same, so the tool must follow the color names to notice the change.
    writeContentFile("pictures/a.txt",
                     "picture one/a.png 4x4\n  box fill=$red/50..$ink\npicture one/b.png 4x4\n  box fill=$red_dark\n");
    writeContentFile("styles.txt", "color red=#ff0000 red_dark=#800000 ink=#000000\n");
    ASSERT_THAT(runPackageTool(), ElementsAre());
    const std::string oldPictureA = readPackagedFile("one/a.png"), oldPictureB = readPackagedFile("one/b.png");
    writeContentFile("styles.txt", "color red=#ff0000 red_dark=#800000 ink=#111111\n");
    ASSERT_THAT(runPackageTool(), ElementsAre());
    EXPECT_NE(readPackagedFile("one/a.png"), oldPictureA);
    EXPECT_EQ(readPackagedFile("one/b.png"), oldPictureB);
}

// Red is packaged, then blue in a run that fails because of a broken text file, then red again. If
// the tool compared the content only with the last successful run, it would find red unchanged and
// leave the blue picture in the package.
TEST_F(PackageTool, RedrawsRevertedPictureAfterFailedRun) {
    constexpr const char* kRed = "picture one/a.png 4x4\n  box fill=#ff0000\n";
    writeContentFile("pictures/a.txt", kRed);
    ASSERT_THAT(runPackageTool(), ElementsAre());
    writeContentFile("pictures/a.txt", "picture one/a.png 4x4\n  box fill=#0000ff\n");
    writeContentFile("texts/a.json", "{");
    EXPECT_FALSE(runPackageTool().empty());
    // The failed run has already written the blue picture, so the file no longer matches the last
    // successful run.
    const std::string bluePicture = readPackagedFile("one/a.png");
    writeContentFile("pictures/a.txt", kRed);
    removeContentFile("texts/a.json");
    ASSERT_THAT(runPackageTool(), ElementsAre());
    EXPECT_NE(readPackagedFile("one/a.png"), bluePicture);
}

TEST_F(PackageTool, DoesNotOverwriteUnrelatedFolder) {
    // Creates the target folder with a foreign file before the tool has ever written to it.
    fs::create_directories(packagedPath("letters"));
    std::ofstream(packagedPath("letters/dear.txt")) << "Dear";
    EXPECT_THAT(runPackageTool(), ElementsAre(HasSubstr("don't belong to a package")));
    // Reporting the error isn't enough: the foreign file must also still be there.
    EXPECT_EQ(readPackagedFile("letters/dear.txt"), "Dear");
}

// One faulty content file and the beginning of the message it must cause. Only the beginning is
// compared, so an entry can leave out details such as the wording of a parser's error.
struct InvalidContent {
    const char* file;
    const char* text;
    const char* expectedError;
};
constexpr InvalidContent kInvalidContents[] = {
    {"texts/a.json", "{\"A\": {\"zh\": \"a\", \"en\": \"a\"},\n\"B\": {\"zh\": \"b\"}}",
     "texts/a.json:2: error: missing text of B: en"},
    {"texts/a.json", "{\"A\": {\n", "texts/a.json:2: error: "},
    {"texts/a.json", "[1]", "texts/a.json:1: error: expected: "},
    {"interface/a.layout", "Node\n  Text text=@NONE\n", "interface/a.layout:2: error: unknown text key: NONE"},
    {"interface/a.layout", "Node\n  Sprite frame=none.png\n",
     "interface/a.layout:2: error: unknown picture: frame=none.png"},
    {"interface/a.layout", "Node style=none\n", "interface/a.layout:1: error: unknown style: none"},
    {"interface/a.layout", "Node\n  timeline t\n    self color 0=$none\n",
     "interface/a.layout:3: error: unknown colour: none"},
    {"interface/a.layout", "Node\nNode\n", "interface/a.layout:2: error: a layout must have exactly one node"},
    {"interface/a.layout", "Node\n  badge\n", "interface/a.layout:2: error: badge requires the parameter size"},
    {"tables/a.txtpb", "items {}\n", "tables/a.txtpb:1: error: the first line must be"},
    {"tables/a.txtpb", "# proto-message: qorv.None\n", "tables/a.txtpb:1: error: unknown message type: qorv.None"},
    {"tables/a.txtpb", "# proto-message: qorv.pb.entity.game.shop_data.RedeemItem.Information\nredeem_class_id: x\n",
     "tables/a.txtpb:2: error: "},
    {"tables/a.txtpb",
     "# proto-message: qorv.pb.entity.game.shop_data.RedeemItem.All\n\nitems { redeem_class_id: 1 }\n",
     "tables/a.txtpb:3: error: missing field of qorv.pb.entity.game.shop_data.RedeemItem.Information: item_class_id"},
    {"pictures/a.txt", "picture a.png 4x4\n  cube\n", "pictures/a.txt:2: error: unknown shape or symbol: cube"},
    {"pictures/a.txt", "picture avatar/a.png 4x4\n  crop x at=1,1 size=2x2 scale=x\n",
     "pictures/a.txt:2: error: expected: crop"},
    {"pictures/a.txt", "picture a.png 4x4\n  box sise=3x3\n", "pictures/a.txt:2: error: unknown property of box: sise"},
    {"sounds/a.txt", "instrument lyre strings\n", "sounds/a.txt:1: error: expected: instrument "},
    {"sounds/a.txt", "scale 2 2 1 2 2 2 1 tonic=16\neffect win\n  lyre 1\n",
     "sounds/a.txt:3: error: unknown instrument: lyre"},
    {"sounds/a.txt", "effect win\n  lyre 1 | 8\n", "sounds/a.txt:2: error: invalid note: 8"},
    {"sounds/a.txt", "music town\n  phrase a\n    lyre 1 | 2\n  phrase b\n    lyre 1 | 2 | 3\n  play a+b\n",
     "sounds/a.txt:6: error: a+b: the numbers of bars don't match"},
    {"sounds/a.txt", "effect upgrade\n  lyre 1\n",
     "sounds:0: error: missing sounds: music/title music/town music/campaign music/battle "
     "effect/button effect/gain"},
};

TEST_F(PackageTool, ReportsFileAndLineOfErrors) {
    // Provides the fragment for the entry that uses "badge" without its size. It is valid itself,
    // so it doesn't disturb the other entries.
    writeContentFile("fragments/a.txt", "fragment badge size\n  Node size={size}\n");
    for (const InvalidContent& invalidContent : kInvalidContents) {
        writeContentFile(invalidContent.file, invalidContent.text);
        // Other messages may appear as well, since one mistake can lead to several errors.
        EXPECT_THAT(runPackageTool(), testing::Contains(testing::StartsWith(invalidContent.expectedError)))
            << invalidContent.text;
        // Otherwise the mistake would remain in the content folder while later entries are tested.
        removeContentFile(invalidContent.file);
    }
}

}  // namespace
