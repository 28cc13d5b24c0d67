// Tests that all translations of a text take the same number of arguments, and that every text key in the code exists.
#include <gmock/gmock.h>
#include <json/json.h>

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>

namespace {

using Texts = std::map<std::string, std::string>;

Texts textsOf(const std::string& language) {
    Json::Value document;
    std::ifstream("../package/DLC/languages/" + language + ".json") >> document;
    Texts texts;
    for (const std::string& key : document.getMemberNames()) texts[key] = document[key].asString();
    return texts;
}

/// Returns the number of arguments that a format string takes, or -1 if it is invalid, for example because of a stray
/// percent sign.
int places(const std::string& pattern) {
    int next = 0, highest = 0;
    for (std::size_t at = pattern.find('%'); at != std::string::npos; at = pattern.find('%', at + 1)) {
        const std::size_t number = at + 1;
        at = pattern.find_first_not_of("0123456789.", number);
        if (at == std::string::npos) return -1;
        if (pattern[at] == '%')  // "%2%" takes the second argument, and "%%" none
            highest = std::max(highest, std::atoi(pattern.c_str() + number));
        else if (std::string_view("dfisu").find(pattern[at]) != std::string_view::npos)  // "%s" takes the next one
            highest = std::max(highest, ++next);
        else
            return -1;
    }
    return highest;
}

TEST(Texts, FormatArgumentsMatchInAllLanguages) {
    const Texts chinese = textsOf("zh"), english = textsOf("en");
    for (const auto& [key, text] : chinese) {
        const bool isPattern = key.starts_with("PATTERN_");
        EXPECT_TRUE(!isPattern || places(text) >= 0) << key << " is not a valid format string: " << text;
        EXPECT_EQ(places(text), places(english.at(key))) << key << ": " << text << ", " << english.at(key);
    }
}

/// Words in the code that look like text keys but aren't.
const std::set<std::string> kNoKeys = {"CNY"};

/// Returns whether the text looks like a text key: capital letters, digits and underscores. A key may end in "_%u",
/// which the code replaces with a number.
bool looksLikeKey(std::string_view text) {
    while (text.ends_with("_%u")) text.remove_suffix(3);
    return text.size() >= 3 && std::isupper(text.front()) &&
           std::all_of(text.begin(), text.end(), [](char c) { return std::isupper(c) || std::isdigit(c) || c == '_'; });
}

TEST(Texts, TextKeysUsedInCodeExist) {
    const Texts texts = textsOf("en");
    for (const auto& entry : std::filesystem::recursive_directory_iterator(PROJECT_FOLDER "/Classes")) {
        if (entry.path().extension() != ".cpp") continue;
        std::ifstream file(entry.path());
        for (std::string line; std::getline(file, line);) {
            if (line.find("LOG_") != std::string::npos || line.find("//") != std::string::npos) continue;
            for (std::size_t open = line.find('"'); open != std::string::npos;) {
                const std::size_t close = line.find('"', open + 1);
                if (close == std::string::npos) break;
                const std::string word = line.substr(open + 1, close - open - 1);
                const bool isKey = looksLikeKey(word) && !kNoKeys.contains(word);
                EXPECT_TRUE(!isKey || texts.contains(word))
                    << entry.path().filename() << " uses an unknown text key: " << word;
                open = line.find('"', close + 1);
            }
        }
    }
}

}  // namespace
