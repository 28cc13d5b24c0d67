// Reads the properties of a line. Reports invalid values and unknown properties as errors.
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
    std::string text(const char* name, const std::string& otherwise = "");
    float number(const char* name, float otherwise) { return read(name, otherwise, &engine::numberFrom<float>); }
    /// Reads a list of numbers such as "1,1.59,2.14".
    std::vector<float> numbers(const char* name, std::vector<float> otherwise);
    bool flag(const char* name) { return text(name) == "yes"; }
    /// Reads a range such as "3..1". A single number is both the start and the end.
    std::pair<float, float> range(const char* name, float otherwise);

    void reportUnused() const;
    void complain(const std::string& problem) const { report(location_, problem); }

protected:
    const std::string* find(const char* name);
    template <class Value, class Read>
    Value read(const char* name, Value otherwise, const Read& read) {
        const std::string* const text = find(name);
        if (!text) return otherwise;
        const auto value = read(*text);
        if (!value) report(location_, "invalid value: " + std::string(name) + "=" + *text);
        return value.value_or(otherwise);
    }

    const Line& line_;
    const SourceLocation location_;

private:
    std::set<std::string, std::less<>> used_;
};

/// Splits `text` at each separator and leaves out empty parts.
std::vector<std::string_view> split(std::string_view text, std::string_view separator);

}  // namespace package
