// Functions for UTF-8 strings that count characters instead of bytes.
#pragma once
#include <string>

namespace qorv::utility {

struct Utf8String {
    static unsigned length(const std::string& text);
    /// Shortens the text to the given number of characters. If the text is shorter, appends null bytes.
    static void resize(std::string& text, unsigned characters);
    /// Shortens a description for a list: cuts it off after 16 Chinese characters, or after the same width of Latin
    /// words, and appends "...". A Latin character is half as wide as a Chinese one.
    static std::string beginningOf(std::string text);
    /// Returns whether the strings are equal. ASCII letters are compared case-insensitively.
    static bool compareIgnoreCase(const std::string& a, const std::string& b);
};

}  // namespace qorv::utility
