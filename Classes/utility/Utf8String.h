// Functions for UTF-8 strings that count characters instead of bytes.
#pragma once
#include <string>

namespace qorv::utility {

struct Utf8String {
    static unsigned length(const std::string& text);
    /// Truncates the text to the given number of characters, or pads it with null bytes if it is shorter.
    static void resize(std::string& text, unsigned characters);
    /// Maximum width of a description in a list, measured in Latin letters. A Chinese character counts as two.
    static constexpr unsigned kExcerptWidth = 32;
    /// Shortens a description for a list: if the text is wider than `maxWidth`, truncates it and appends "...". Doesn't
    /// split Latin words, unless the text starts with a word that is too long.
    static std::string excerptOf(const std::string& text, unsigned maxWidth = kExcerptWidth);
    /// Returns whether the strings are equal. ASCII letters are compared case-insensitively.
    static bool compareIgnoreCase(const std::string& a, const std::string& b);
};

}  // namespace qorv::utility
