// The texts that ship: each can be filled by the code that asks for it, in each language.
#include <gmock/gmock.h>
#include <json/json.h>

#include <boost/format.hpp>
#include <filesystem>
#include <fstream>
#include <map>

namespace {

using Texts = std::map<std::string, std::string>;

Texts textsOf(const std::string& language) {
    Json::Value document;
    std::ifstream("../package/DLC/languages/" + language + ".json") >> document;
    Texts texts;
    for (const std::string& key : document.getMemberNames()) texts[key] = document[key].asString();
    return texts;
}

/// How many arguments a pattern takes; -1 when it is none, as with a stray percent sign.
int places(const std::string& pattern) {
    try {
        return boost::format(pattern).expected_args();
    } catch (const boost::io::format_error&) {
        return -1;
    }
}

TEST(Texts, PatternsTakeTheSameArgumentsInEachLanguage) {
    const Texts chinese = textsOf("zh"), english = textsOf("en");
    for (const auto& [key, text] : chinese) {
        if (!key.starts_with("PATTERN_")) continue;
        EXPECT_GE(places(text), 0) << key << ": " << text;
        EXPECT_EQ(places(text), places(english.at(key))) << key << ": " << text << ", " << english.at(key);
    }
}

TEST(Texts, TheCodeFindsEachKeyThatItAsksFor) {
    const Texts texts = textsOf("en");
    for (const auto& entry : std::filesystem::recursive_directory_iterator(PROJECT_FOLDER "/Classes")) {
        if (!entry.is_regular_file()) continue;
        std::ifstream file(entry.path());
        const std::string code(std::istreambuf_iterator<char>(file), {});
        for (const std::string asks : {"localizedString(\"", "formatText(\""})
            for (std::size_t at = code.find(asks); at != std::string::npos; at = code.find(asks, at + 1)) {
                const std::size_t begin = at + asks.size();
                const std::string key = code.substr(begin, code.find('"', begin) - begin);
                EXPECT_TRUE(texts.contains(key)) << entry.path().filename() << " asks for " << key;
            }
    }
}

}  // namespace
