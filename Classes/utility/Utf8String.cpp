#include "utility/Utf8String.h"

#include <algorithm>

namespace qorv::utility {
namespace {

/// Returns the byte position of the character that follows the one at `position`.
std::size_t nextCharacter(const std::string& text, std::size_t position) {
    const auto isContinuationByte = [](char byte) { return (static_cast<unsigned char>(byte) & 0xC0) == 0x80; };
    ++position;
    while (position < text.size() && isContinuationByte(text[position])) ++position;
    return position;
}

/// Returns whether the character at `position` is a Latin letter, digit or punctuation mark. Accented letters and
/// combining accents count as Latin, too: they have two bytes, while Chinese characters have at least three.
bool isLatinAt(const std::string& text, std::size_t position) {
    return static_cast<unsigned char>(text[position]) < 0xE0;
}

char toLower(char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; }

}  // namespace

unsigned Utf8String::length(const std::string& text) {
    unsigned characterCount = 0;
    for (std::size_t position = 0; position < text.size(); position = nextCharacter(text, position)) ++characterCount;
    return characterCount;
}

void Utf8String::resize(std::string& text, unsigned characters) {
    const unsigned oldLength = length(text);
    if (oldLength < characters) return text.resize(text.size() + characters - oldLength);  // appends null bytes
    std::size_t endPosition = 0;
    for (unsigned i = 0; i < characters; ++i) endPosition = nextCharacter(text, endPosition);
    text.resize(endPosition);
}

std::string Utf8String::excerptOf(const std::string& text, unsigned maxWidth) {
    unsigned width = 0;
    std::size_t lastWordEnd = 0;  // last position where the text can be cut without splitting a Latin word
    bool isPreviousLatin = true;
    for (std::size_t position = 0; position < text.size(); position = nextCharacter(text, position)) {
        const bool isLatin = isLatinAt(text, position);
        if (text[position] == ' ' || !isLatin || !isPreviousLatin) lastWordEnd = position;
        isPreviousLatin = isLatin;
        width += isLatin ? 1 : 2;
        if (width <= maxWidth) continue;

        const std::string beginning = text.substr(0, lastWordEnd != 0 ? lastWordEnd : position);
        const std::size_t lastCharacter = beginning.find_last_not_of(" ,.:;");
        return beginning.substr(0, lastCharacter + 1) + "...";
    }
    return text;
}

bool Utf8String::compareIgnoreCase(const std::string& a, const std::string& b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return toLower(x) == toLower(y); });
}

}  // namespace qorv::utility
