// Functions for UTF-8 strings that count characters instead of bytes.
#pragma once
#include <string>

namespace qorv::utility {

struct Utf8String {
    static unsigned length(const std::string& text);
    /// Shortens the text to the given number of characters. If the text is shorter, appends null bytes.
    static void resize(std::string& text, unsigned characters);
    /// The width of 16 Chinese characters. Lists only show this much of a description.
    static constexpr unsigned kExcerptWidth = 32;
    /// Shortens a description for a list: if it is wider than `maxWidth`, returns its beginning and "...". A Latin
    /// letter has the width 1, a Chinese character the width 2. Doesn't divide a Latin word, unless the text starts
    /// with a word that is too long.
    static std::string excerptOf(const std::string& text, unsigned maxWidth = kExcerptWidth);
    /// Returns whether the strings are equal. ASCII letters are compared case-insensitively.
    static bool compareIgnoreCase(const std::string& a, const std::string& b);
};

}  // namespace qorv::utility
