#include "Reader.h"

#include <algorithm>

namespace package {

std::vector<std::string_view> split(std::string_view text, std::string_view separator) {
    std::vector<std::string_view> parts;
    for (std::size_t at = 0; at <= text.size();) {
        const std::size_t end = std::min(text.find(separator, at), text.size());
        if (end > at) parts.push_back(text.substr(at, end - at));
        at = end + separator.size();
    }
    return parts;
}

std::string Reader::text(const char* name, const std::string& otherwise) {
    const std::string* const value = find(name);
    return value ? *value : otherwise;
}

std::vector<float> Reader::numbers(const char* name, std::vector<float> otherwise) {
    return read(name, std::move(otherwise), [](std::string_view text) -> std::optional<std::vector<float>> {
        std::vector<float> numbers;
        for (const std::string_view part : split(text, ","))
            if (const auto number = engine::numberFrom<float>(part))
                numbers.push_back(*number);
            else
                return std::nullopt;
        return numbers;
    });
}

std::pair<float, float> Reader::range(const char* name, float otherwise) {
    return read(name, std::pair(otherwise, otherwise), [](std::string_view text) {
        const auto parts = split(text, "..");
        const auto from = parts.empty() ? std::nullopt : engine::numberFrom<float>(parts.front());
        const auto to = parts.empty() ? std::nullopt : engine::numberFrom<float>(parts.back());
        return from && to ? std::optional(std::pair(*from, *to)) : std::nullopt;
    });
}

void Reader::reportUnused() const {
    for (const auto& [name, value] : line_.properties)
        if (!used_.contains(name)) report(location_, "unknown property of " + line_.words.front() + ": " + name);
}

const std::string* Reader::find(const char* name) {
    used_.insert(name);
    return property(line_, name);
}

}  // namespace package
