// Locale-independent conversion between numbers and text. The C library's functions use a decimal comma in some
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
std::optional<Number> parseNumber(std::string_view text) {
    Number number{};
    const char* const textEnd = text.data() + text.size();
    const auto [parsedEnd, error] = std::from_chars(text.data(), textEnd, number);
    if (error != std::errc() || parsedEnd != textEnd) return std::nullopt;
    return number;
}

/// Parses a list of numbers such as "12,34". Returns an empty vector unless it contains exactly `count` finite numbers.
inline std::vector<float> parseNumbers(std::string_view text, std::size_t count, char separator = ',') {
    std::vector<float> numbers;
    const char* position = text.data();
    const char* const textEnd = text.data() + text.size();
    while (position != textEnd) {
        float number = 0;
        const auto [numberEnd, error] = std::from_chars(position, textEnd, number);
        if (error != std::errc() || !std::isfinite(number)) return {};
        numbers.push_back(number);
        position = numberEnd;
        if (position == textEnd) break;
        if (*position != separator) return {};
        ++position;
        if (position == textEnd) return {};  // the text ends with a separator
    }
    return numbers.size() == count ? numbers : std::vector<float>();
}

/// Formats a number, rounded to the given number of decimal places.
inline std::string formatDecimal(double number, int decimals) {
    constexpr std::size_t kMaxIntegerLength = 320;  // enough for all digits of a double before the decimal point
    std::string text(kMaxIntegerLength + std::size_t(decimals), '\0');
    const auto [end, error] =
        std::to_chars(text.data(), text.data() + text.size(), number, std::chars_format::fixed, decimals);
    text.resize(std::size_t(end - text.data()));
    return text;
}

}  // namespace engine
