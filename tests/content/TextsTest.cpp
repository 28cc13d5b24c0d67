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

Texts readTexts(const std::string& language) {
    Json::Value document;
    std::ifstream("../package/DLC/languages/" + language + ".json") >> document;
    Texts texts;
    for (const std::string& key : document.getMemberNames()) texts[key] = document[key].asString();
    return texts;
}

/// Returns the number of arguments that a format string takes, or -1 if it is invalid, for example because of a stray
/// percent sign.
int countArguments(const std::string& pattern) {
    int nextArgument = 0, maxArgument = 0;
    for (std::size_t position = pattern.find('%'); position != std::string::npos;
         position = pattern.find('%', position + 1)) {
        const std::size_t number = position + 1;
        position = pattern.find_first_not_of("0123456789.", number);
        if (position == std::string::npos) return -1;
        if (pattern[position] == '%')  // "%2%" takes the second argument, and "%%" none
            maxArgument = std::max(maxArgument, std::atoi(pattern.c_str() + number));
        else if (std::string_view("dfisu").find(pattern[position]) !=
                 std::string_view::npos)  // "%s" takes the next argument
            maxArgument = std::max(maxArgument, ++nextArgument);
        else
            return -1;
    }
    return maxArgument;
}

TEST(Texts, FormatArgumentsMatchInAllLanguages) {
    const Texts chinese = readTexts("zh"), english = readTexts("en");
    for (const auto& [key, text] : chinese) {
        const bool isPattern = key.starts_with("PATTERN_");
        EXPECT_TRUE(!isPattern || countArguments(text) >= 0) << key << " is not a valid format string: " << text;
        EXPECT_EQ(countArguments(text), countArguments(english.at(key)))
            << key << ": " << text << ", " << english.at(key);
    }
}

/// Words in the code that look like text keys but aren't.
const std::set<std::string> kExceptions = {"CNY"};

/// Returns whether the text looks like a text key: capital letters, digits and underscores. A key may end in "_%u",
/// which the code replaces with a number.
bool looksLikeKey(std::string_view text) {
    while (text.ends_with("_%u")) text.remove_suffix(3);
    return text.size() >= 3 && std::isupper(text.front()) &&
           std::all_of(text.begin(), text.end(), [](char c) { return std::isupper(c) || std::isdigit(c) || c == '_'; });
}

TEST(Texts, TextKeysUsedInCodeExist) {
    const Texts texts = readTexts("en");
    for (const auto& entry : std::filesystem::recursive_directory_iterator(PROJECT_FOLDER "/Classes")) {
        if (entry.path().extension() != ".cpp") continue;
        std::ifstream file(entry.path());
        for (std::string line; std::getline(file, line);) {
            if (line.find("LOG_") != std::string::npos || line.find("//") != std::string::npos) continue;
            for (std::size_t openingQuote = line.find('"'); openingQuote != std::string::npos;) {
                const std::size_t closingQuote = line.find('"', openingQuote + 1);
                if (closingQuote == std::string::npos) break;
                const std::string word = line.substr(openingQuote + 1, closingQuote - openingQuote - 1);
                const bool isKey = looksLikeKey(word) && !kExceptions.contains(word);
                EXPECT_TRUE(!isKey || texts.contains(word))
                    << entry.path().filename() << " uses an unknown text key: " << word;
                openingQuote = line.find('"', closingQuote + 1);
            }
        }
    }
}

}  // namespace
