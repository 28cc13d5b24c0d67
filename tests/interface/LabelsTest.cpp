// Tests for text that is shortened to fit into a label, and for durations that are displayed as text.
#include "utility/Labels.h"

#include "interface/Screen.h"
#include "utility/Duration.h"

using namespace qorv;

namespace {

using Labels = Interface;

TEST_F(Labels, ElidesTextThatIsTooWide) {
    engine::Font* const font = engine::Font::load("", 13);
    const auto widthOf = [&](const std::string& text) {
        float width = 0;
        for (const char32_t character : engine::decodeUtf8(text)) width += font->glyph(character).advance;
        return width;
    };
    const float width = widthOf("奥林匹斯");
    for (const std::string text : {"", "奥林匹斯", "Olymp"}) EXPECT_EQ(elidedText(width, text, font), text);
    EXPECT_EQ(elidedText(width, "奥林匹斯山", font), "奥林匹...");
    for (const std::string text : {"The Eternal City of Athens", "奥德赛😀😀😀😀"}) {
        const std::string shown = elidedText(width, text, font);
        EXPECT_TRUE(shown.ends_with("...")) << shown;
        EXPECT_LE(widthOf(shown), width) << shown;
    }
}

TEST(DurationLabels, ShowsDaysAsHours) {
    const std::pair<std::int64_t, const char*> kCases[] = {{0, "00:00:00"},
                                                           {-5, "00:00:00"},
                                                           {59, "00:00:59"},
                                                           {3725, "01:02:05"},
                                                           {90000, "25:00:00"},
                                                           {360000, "100:00:00"},
                                                           {1ll << 32, "1193046:28:16"}};
    for (const auto& [seconds, text] : kCases) EXPECT_EQ(utility::durationText(seconds), text);
}

}  // namespace
