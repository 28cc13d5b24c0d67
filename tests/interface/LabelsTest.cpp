// Tests for text that is truncated to fit into a label, and for durations that are displayed as text.
#include "utility/Labels.h"

#include "interface/Screen.h"
#include "utility/Duration.h"
#include "utility/Utf8String.h"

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
    const float maxWidth = widthOf("奥林匹斯");
    for (const std::string text : {"", "奥林匹斯", "Olymp"}) EXPECT_EQ(elidedText(maxWidth, text, font), text);
    EXPECT_EQ(elidedText(maxWidth, "奥林匹斯山", font), "奥林匹...");
    for (const std::string text : {"The Eternal City of Athens", "奥德赛😀😀😀😀"}) {
        const std::string elided = elidedText(maxWidth, text, font);
        EXPECT_TRUE(elided.ends_with("...")) << elided;
        EXPECT_LE(widthOf(elided), maxWidth) << elided;
    }
}

TEST(Descriptions, AreCutBetweenWords) {
    const std::pair<const char*, const char*> kCases[] = {
        {"", ""},
        {"金币用来强化装备和升级技能并抵扣", "金币用来强化装备和升级技能并抵扣"},
        {"金币用来强化装备和升级技能并抵扣。", "金币用来强化装备和升级技能并抵扣..."},
        {"A branch of the old oak, it talks", "A branch of the old oak, it..."},
        {"A branch of the old oak is mine. Really", "A branch of the old oak is mine..."},
        {"A branch of the old oak,   untouched by time", "A branch of the old oak..."},
        {"Supercalifragilisticexpialidocious", "Supercalifragilisticexpialidocio..."},
        // Words with accented letters or combining accents aren't split.
        {"The citadel of the brave Andr\u00e9e\u0301e", "The citadel of the brave..."},
        // Mixed texts can be cut next to any Chinese character.
        {"内有 100 钻石和 VIP 专享的远征补给箱Chest", "内有 100 钻石和 VIP 专享的远征补..."},
        {"金币用来强化装备和升级技能Treasures", "金币用来强化装备和升级技能..."},
    };
    for (const auto& [text, beginning] : kCases) EXPECT_EQ(utility::Utf8String::excerptOf(text), beginning);
}

TEST(DurationLabels, ShowsDaysAsHours) {
    const std::pair<std::int64_t, const char*> kCases[] = {{0, "00:00:00"},
                                                           {-5, "00:00:00"},
                                                           {59, "00:00:59"},
                                                           {3725, "01:02:05"},
                                                           {90000, "25:00:00"},
                                                           {360000, "100:00:00"},
                                                           {1ll << 32, "1193046:28:16"}};
    for (const auto& [seconds, expectedText] : kCases) EXPECT_EQ(utility::formatDuration(seconds), expectedText);
}

}  // namespace
