// Conversion between numbers and text, independent of the locale. The C library's functions use a decimal comma in some
// locales.
#pragma once
#include <charconv>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Parses the whole text as a decimal number. Returns `nullopt` if the text contains anything else.
template <class Number>
std::optional<Number> numberFrom(std::string_view text) {
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

/// Parses a list of numbers such as "12,34". Returns an empty vector unless it contains exactly `count` finite numbers.
inline std::vector<float> numbersFrom(std::string_view text, std::size_t count, char separator = ',') {
    std::vector<float> result;
    const char* at = text.data();
    const char* const end = text.data() + text.size();
    while (at != end) {
        float number = 0;
        const auto [after, error] = std::from_chars(at, end, number);
        if (error != std::errc() || !std::isfinite(number)) return {};
        result.push_back(number);
        at = after;
        if (at == end) break;
        if (*at != separator || ++at == end) return {};
    }
    return result.size() == count ? result : std::vector<float>();
}

/// Formats a number, rounded to the given number of decimal places.
inline std::string withDecimals(double number, int decimals) {
    constexpr std::size_t kLongest = 320;  // enough for all digits of a double before the decimal point
    std::string text(kLongest + std::size_t(decimals), '\0');
    char* const end = text.data() + text.size();
    text.resize(
        std::size_t(std::to_chars(text.data(), end, number, std::chars_format::fixed, decimals).ptr - text.data()));
    return text;
}

}  // namespace engine
