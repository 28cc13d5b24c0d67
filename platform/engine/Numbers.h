#pragma once
#include <charconv>
#include <optional>
#include <string_view>

namespace engine {

/// The text as a decimal number; empty when it is none, or has anything else in it.
template <class Number>
std::optional<Number> numberFrom(std::string_view text) {
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

}  // namespace engine
