// Numbers as texts, alike on every device: the C library reads and writes decimal commas where the country does.
#pragma once
#include <charconv>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// The text as a decimal number; empty when it is none, or has anything else in it.
template <class Number>
std::optional<Number> numberFrom(std::string_view text) {
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

/// The numbers of a text like "12,34"; empty when it is not exactly `count` of them, all finite.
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

/// Rounded to that many decimals.
inline std::string withDecimals(double number, int decimals) {
    constexpr std::size_t kLongest = 320;  // without them
    std::string text(kLongest + std::size_t(decimals), '\0');
    char* const end = text.data() + text.size();
    text.resize(
        std::size_t(std::to_chars(text.data(), end, number, std::chars_format::fixed, decimals).ptr - text.data()));
    return text;
}

}  // namespace engine
