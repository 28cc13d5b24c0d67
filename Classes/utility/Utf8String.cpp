#include "utility/Utf8String.h"

#include <algorithm>

namespace qorv::utility {
namespace {

/// Returns the byte position of the character after the one at `at`.
std::size_t next(const std::string& text, std::size_t at) {
    for (++at; at < text.size() && (static_cast<unsigned char>(text[at]) & 0xC0) == 0x80;) ++at;
    return at;
}

/// Returns whether the character at `at` is a Latin letter, digit or punctuation mark. Accented letters and combining
/// accents count as Latin, too: they have two bytes, while Chinese characters have at least three.
bool isLatinAt(const std::string& text, std::size_t at) { return static_cast<unsigned char>(text[at]) < 0xE0; }

char lower(char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; }

}  // namespace

unsigned Utf8String::length(const std::string& text) {
    unsigned count = 0;
    for (std::size_t at = 0; at < text.size(); at = next(text, at)) ++count;
    return count;
}

void Utf8String::resize(std::string& text, unsigned characters) {
    if (characters == 0) return text.clear();
    const unsigned count = length(text);
    if (count < characters) return text.resize(text.size() + characters - count);
    std::size_t end = 0;
    for (unsigned i = 0; i < characters; ++i) end = next(text, end);
    text.resize(end);
}

std::string Utf8String::beginningOf(const std::string& text, unsigned maxWidth) {
    unsigned width = 0;
    std::size_t cut = 0;  // the last position so far that isn't inside a Latin word
    bool isPreviousLatin = true;
    for (std::size_t at = 0; at < text.size(); at = next(text, at)) {
        const bool isLatin = isLatinAt(text, at);
        if (text[at] == ' ' || !isLatin || !isPreviousLatin) cut = at;
        isPreviousLatin = isLatin;
        width += isLatin ? 1 : 2;
        if (width <= maxWidth) continue;

        const std::string beginning = text.substr(0, cut != 0 ? cut : at);
        return beginning.substr(0, beginning.find_last_not_of(" ,.:;") + 1) + "...";
    }
    return text;
}

bool Utf8String::compareIgnoreCase(const std::string& a, const std::string& b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return lower(x) == lower(y); });
}

}  // namespace qorv::utility
