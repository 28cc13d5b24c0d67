// Tests for text layout: fonts, sizes and line breaks. They need no graphics context.
#include "engine/Text.h"

#include <gmock/gmock.h>

#include "device/Device.h"
#include "engine/Image.h"
#include "engine/SystemLog.h"

using namespace engine;

namespace {

class Text : public Device {
protected:
    // Measures through a label, because the content size follows from the layout alone and needs
    // no drawing. A wrap width of 0 means that lines break only at line feeds.
    static Size sizeOf(const std::string& text, float wrapWidth = 0) {
        TextLabel* const label = TextLabel::create(text, "", 14);
        label->setWrapWidth(wrapWidth);
        return label->contentSize();
    }
};

TEST_F(Text, FollowsChineseAndLatinLineBreakRules) {
    // Widths are measured and not written as constants, so the cases don't depend on the metrics
    // of the default font.
    const float characterWidth = sizeOf("中").width, lineHeight = sizeOf("中").height;
    // The cases cover the rules that a comma must not begin a line, an opening bracket must not
    // end one, and a Latin word stays whole unless it is longer than a line. Empty text still has
    // the height of one line.
    const struct {
        const char* text;
        float charactersPerLine;  // number of Chinese characters that fit on a line
        int expectedLines;
    } cases[] = {
        {"", 2, 1},
        {"中文中文", 2, 2},
        {"中文\n中", 0, 2},
        {"中文，中", 2, 3},   // lines: 中 / 文， / 中
        {"中（文中", 2, 3},   // lines: 中 / （文 / 中
        {"中文 中文", 2, 2},  // the space at the line break is ignored
        {"中文one中", 3, 2},  // lines: 中文 / one中
        {"one two one", 2, 3},
        {"Donaudampfschiff", 2, 5},  // a word that is longer than a line
        {"中", 0.1f, 1},
    };
    // At 0.1 characters per line not even one character fits. It must still be placed on the first
    // line, or the layout would never advance.
    for (const auto& [text, charactersPerLine, expectedLines] : cases)
        EXPECT_EQ(sizeOf(text, characterWidth * charactersPerLine).height, lineHeight * float(expectedLines)) << text;
    // With a wrap width, the label is as wide as that width, even if its text is shorter.
    EXPECT_EQ(sizeOf("中文", 200).width, 200);
    EXPECT_EQ(sizeOf("中文").width, characterWidth * 2);
}

TEST_F(Text, StopsAtNulAndSkipsControlCharacters) {
    // The length has to be given, because the constructor would otherwise stop at the first NUL:
    // two characters of 3 bytes each and 3 NULs make 9.
    EXPECT_EQ(sizeOf(std::string("名字\0\0\0", 9)), sizeOf("名字"));
    EXPECT_EQ(sizeOf("a\r\x01z"), sizeOf("az"));
    // These are the first two bytes of a character that needs three. The incomplete character must
    // take up space, and reading must end with the text.
    EXPECT_GT(sizeOf("broken \xE4\xB8").width, sizeOf("broken ").width);
}

TEST_F(Text, ReportsMissingGlyphOnceAndDrawsBox) {
    // Two equal characters in one label and a third at another size must lead to a single log
    // line, so the report depends on the character and not on the label or size.
    clearSystemLog();
    EXPECT_GT(sizeOf("😀😀").width, 10);
    EXPECT_GT(TextLabel::create("😀", "", 30)->contentSize().width, 10);
    EXPECT_THAT(systemLogLines(), testing::ElementsAre("no glyph for U+1F600"));
}

TEST_F(Text, BitmapDigitsHaveFixedWidthAndAdjustableSpacing) {
    writeFile("package/digits.png", encodePng({200, 60, std::vector<std::uint8_t>(200 * 60 * 4, 255)}));
    writeFile("package/digits.plist", "cells digits.png 40x30 0");  // the picture contains two rows of five digits
    TextLabel* const label = TextLabel::create("123", "digits.plist", 0);
    // A cell of 40 x 30 pixels is 20 x 15 points, so three digits are 60 points wide.
    EXPECT_EQ(label->contentSize(), (Size{60, 15}));
    // The spacing counts for each digit, including the last: 60 - 3 * 5 = 45.
    label->setLetterSpacing(-5);
    EXPECT_EQ(label->contentSize(), (Size{45, 15}));
    // Cells are counted from 0 along the rows. 7 is the third cell of the second row, so x = 2 *
    // 40 and y = 30, in pixels.
    EXPECT_EQ(label->font()->glyph('7').source, (Rect{{80, 30}, {40, 30}}));
    EXPECT_FALSE(label->font()->glyph(' ').texture);
}

TEST_F(Text, NewLabelsUseUpdatedFonts) {
    writeFile("package/digits.png", encodePng({200, 60, std::vector<std::uint8_t>(200 * 60 * 4, 255)}));
    writeFile("package/digits.plist", "cells digits.png 20x30 0");
    EXPECT_EQ(TextLabel::create("1", "digits.plist", 0)->contentSize().width, 10);
    const Ref<TextLabel> existingLabel = TextLabel::create("中", "", 14);
    const Size characterSize = existingLabel->contentSize();
    writeFile("package/digits.plist", "cells digits.png 40x30 0");
    // Without this call, the new label below could still get the font with the narrow cells.
    Files::instance().invalidateContent();
    EXPECT_EQ(TextLabel::create("1", "digits.plist", 0)->contentSize().width, 20);
    existingLabel->setText("中文");  // the existing label keeps its font
    EXPECT_EQ(existingLabel->contentSize().width, characterSize.width * 2);
}

TEST_F(Text, FallsBackToNextFontForMissingGlyphs) {
    // The files are tried in this order for each character. The first doesn't exist, which must
    // not be logged as long as another one has the glyph. The test needs both system fonts at
    // these paths.
    writeFile("package/names.font",
              "scalable nowhere.ttf /usr/share/fonts/truetype/wqy/wqy-microhei.ttc "
              "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf");
    clearSystemLog();
    EXPECT_TRUE(Font::load("names.font", 14)->glyph(U'😀').texture);
    EXPECT_THAT(systemLogLines(), testing::IsEmpty());
    EXPECT_EQ(TextLabel::create("中", "names.font", 14)->contentSize(), sizeOf("中"));
}

TEST_F(Text, InvalidFontFallsBackToDefault) {
    writeFile("package/text.png", "no picture");
    writeFile("package/good.png", encodePng({8, 8, std::vector<std::uint8_t>(8 * 8 * 4, 255)}));
    writeFile("package/damaged.ttf", "no font");
    // The descriptions include a missing cell height, a width of 0, and cells larger than the 8 x
    // 8 picture. The sizes of 2,000,000,000 fit into a 32-bit integer, but twice that doesn't, so
    // a careless calculation would overflow.
    for (const std::string description : {"", "nonsense", "scalable", "scalable nowhere.ttf damaged.ttf", "cells",
                                          "cells text.png 10x10 0", "cells text.png 0x10 0", "cells text.png 10 0",
                                          "cells good.png 2000000000x2000000000 0", "cells good.png 9x5 0"}) {
        clearSystemLog();
        writeFile("package/broken.font", description);
        EXPECT_FALSE(Font::load("broken.font", 12)) << description;
        // Other lines are allowed here, because a broken picture or font file may be reported in
        // addition.
        EXPECT_THAT(systemLogLines(), testing::Contains("cannot read broken.font")) << description;
    }
    // A label with an unreadable font must still be created, and it then has the size that the
    // default font gives.
    EXPECT_EQ(TextLabel::create("中", "broken.font", 14)->contentSize(), sizeOf("中"));
}

}  // namespace
