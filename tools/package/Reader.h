// Reads the `name=value` properties of a line in a content file. Reports invalid and unknown properties as errors.
#pragma once
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "Lines.h"
#include "engine/Numbers.h"

namespace package {

class Reader {
public:
    Reader(const Line& line, const SourceLocation& location) : line_(line), location_(location) {}

    bool has(const char* name) const { return property(line_, name) != nullptr; }
    std::string text(const char* name, const std::string& defaultValue = "");
    float number(const char* name, float defaultValue) { return read(name, defaultValue, &engine::parseNumber<float>); }
    /// Reads a list of numbers such as "1,1.59,2.14".
    std::vector<float> numbers(const char* name, std::vector<float> defaultValue);
    bool flag(const char* name) { return text(name) == "yes"; }
    /// Reads a range such as "3..1". A single number is both the start and the end.
    std::pair<float, float> range(const char* name, float defaultValue);

    /// Reports an error for each property that hasn't been read so far. Call this last.
    void reportUnknownProperties() const;
    void reportErrorHere(const std::string& message) const { reportError(location_, message); }

protected:
    /// Returns the property's value, or null if the line doesn't have it. Also marks the property as known, so that
    /// `reportUnknownProperties` doesn't report it.
    const std::string* useProperty(const char* name);
    template <class Value, class Parse>
    Value read(const char* name, Value defaultValue, const Parse& parse) {
        const std::string* const text = useProperty(name);
        if (!text) return defaultValue;
        const auto value = parse(*text);
        if (!value) reportError(location_, "invalid value: " + std::string(name) + "=" + *text);
        return value.value_or(defaultValue);
    }

    const Line& line_;
    const SourceLocation location_;

private:
    std::set<std::string, std::less<>> usedNames_;
};

/// Splits `text` at each separator and skips empty parts.
std::vector<std::string_view> split(std::string_view text, std::string_view separator);

}  // namespace package
