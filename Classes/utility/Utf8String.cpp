#include "utility/Utf8String.h"

#include <algorithm>

namespace qorv::utility {
namespace {

/// Returns the byte position of the character after the one at `at`.
std::size_t next(const std::string& text, std::size_t at) {
    for (++at; at < text.size() && (static_cast<unsigned char>(text[at]) & 0xC0) == 0x80;) ++at;
    return at;
}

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

std::string Utf8String::beginningOf(std::string text) {
    constexpr unsigned kMaxWidth = 32;
    unsigned width = 0;
    std::size_t end = 0;  // end of the last character that doesn't divide a Latin word
    for (std::size_t at = 0; at < text.size(); at = next(text, at)) {
        const bool isLatin = static_cast<unsigned char>(text[at]) < 0x80;
        if (text[at] == ' ' || !isLatin) end = at;
        width += isLatin ? 1 : 2;
        if (width > kMaxWidth) return text.substr(0, end != 0 ? end : at) + "...";
    }
    return text;
}

bool Utf8String::compareIgnoreCase(const std::string& a, const std::string& b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return lower(x) == lower(y); });
}

}  // namespace qorv::utility
