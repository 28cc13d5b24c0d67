#include "Reader.h"

#include <algorithm>

namespace package {

std::vector<std::string_view> split(std::string_view text, std::string_view separator) {
    std::vector<std::string_view> parts;
    for (std::size_t begin = 0; begin <= text.size();) {
        const std::size_t end = std::min(text.find(separator, begin), text.size());
        if (end > begin) parts.push_back(text.substr(begin, end - begin));
        begin = end + separator.size();
    }
    return parts;
}

std::string Reader::text(const char* name, const std::string& defaultValue) {
    const std::string* const value = useProperty(name);
    return value ? *value : defaultValue;
}

std::vector<float> Reader::numbers(const char* name, std::vector<float> defaultValue) {
    return read(name, std::move(defaultValue), [](std::string_view text) -> std::optional<std::vector<float>> {
        std::vector<float> numbers;
        for (const std::string_view item : split(text, ",")) {
            const auto number = engine::parseNumber<float>(item);
            if (!number) return std::nullopt;
            numbers.push_back(*number);
        }
        return numbers;
    });
}

std::pair<float, float> Reader::range(const char* name, float defaultValue) {
    return read(name, std::pair(defaultValue, defaultValue), [](std::string_view text) {
        const auto parts = split(text, "..");
        const auto start = parts.empty() ? std::nullopt : engine::parseNumber<float>(parts.front());
        const auto end = parts.empty() ? std::nullopt : engine::parseNumber<float>(parts.back());
        return start && end ? std::optional(std::pair(*start, *end)) : std::nullopt;
    });
}

void Reader::reportUnknownProperties() const {
    for (const auto& [name, value] : line_.properties)
        if (!usedNames_.contains(name))
            reportError(location_, "unknown property of " + line_.words.front() + ": " + name);
}

const std::string* Reader::useProperty(const char* name) {
    usedNames_.insert(name);
    return property(line_, name);
}

}  // namespace package
