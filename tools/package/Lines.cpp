#include "Lines.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <optional>

#include "engine/Numbers.h"

namespace package {
namespace {

using Arguments = std::map<std::string, std::string, std::less<>>;

std::string quoted(const std::string& value) {
    if (value.find_first_of(" \t\"\\\n") == std::string::npos) return value;
    std::string result = "\"";
    for (const char c : value) {
        if (c == '"' || c == '\\') result += '\\';
        result += c == '\n' ? std::string("\\n") : std::string(1, c);
    }
    return result + '"';
}

void append(std::string& text, const std::vector<Line>& lines, std::size_t depth) {
    for (const Line& line : lines) {
        text.append(2 * depth, ' ');
        for (std::size_t i = 0; i < line.words.size(); ++i) text += (i ? " " : "") + quoted(line.words[i]);
        for (const auto& [name, value] : line.properties) text += ' ' + name + '=' + quoted(value);
        text += '\n';
        append(text, line.children, depth + 1);
    }
}

/// Parser that evaluates an arithmetic expression such as "width/2-4".
class Sum {
public:
    Sum(std::string_view text, const Arguments& arguments) : rest_(text), arguments_(arguments) {}
    std::optional<double> value() {
        const double result = sum();
        return rest_.empty() && valid_ ? std::optional(result) : std::nullopt;
    }

private:
    bool skip(char c) {
        if (rest_.empty() || rest_.front() != c) return false;
        rest_.remove_prefix(1);
        return true;
    }
    double sum() {
        double result = product();
        for (;;)
            if (skip('+'))
                result += product();
            else if (skip('-'))
                result -= product();
            else
                return result;
    }
    double product() {
        double result = atom();
        for (;;)
            if (skip('*'))
                result *= atom();
            else if (skip('/'))
                result /= atom();
            else
                return result;
    }
    double atom() {
        if (skip('-')) return -atom();
        if (skip('(')) {
            const double result = sum();
            valid_ = valid_ && skip(')');
            return result;
        }
        const std::size_t end = std::min(rest_.find_first_of("+-*/()"), rest_.size());
        std::string_view word = rest_.substr(0, end);
        rest_.remove_prefix(end);
        if (const auto argument = arguments_.find(word); argument != arguments_.end()) word = argument->second;
        const auto number = engine::numberFrom<double>(word);
        valid_ = valid_ && number;
        return number.value_or(0);
    }
    std::string_view rest_;
    const Arguments& arguments_;
    bool valid_ = true;
};

std::string withPlacesFilled(const std::string& text, const Arguments& arguments, const SourceLocation& location) {
    std::string result;
    std::size_t at = 0;
    for (;;) {
        const std::size_t open = text.find('{', at);
        const std::size_t close = open == std::string::npos ? open : text.find('}', open);
        if (close == std::string::npos) return result + text.substr(at);
        result += text.substr(at, open - at);
        const std::string inside = text.substr(open + 1, close - open - 1);
        if (const auto argument = arguments.find(inside); argument != arguments.end()) {
            result += argument->second;
        } else if (const auto number = Sum(inside, arguments).value(); number && std::isfinite(*number)) {
            char digits[32];
            std::snprintf(digits, sizeof digits, "%.6g", std::round(*number * 1000) / 1000);
            result += digits;
        } else {
            report(location, "{" + inside + "} is neither a parameter nor a valid expression");
        }
        at = close + 1;
    }
}

std::vector<Line> filled(const std::vector<Line>& lines, const Arguments& arguments, const SourceLocation& location) {
    std::vector<Line> result;
    for (Line line : lines) {
        const std::vector<Line> children = std::move(line.children);
        line.number = location.line;
        for (std::string& word : line.words) word = withPlacesFilled(word, arguments, location);
        for (auto& [name, value] : line.properties) {
            name = withPlacesFilled(name, arguments, location);
            value = withPlacesFilled(value, arguments, location);
        }
        const bool needs = property(line, "if") != nullptr;
        const bool lacksNeeded = takeProperty(line, "if").empty() && needs;
        if (lacksNeeded || !takeProperty(line, "unless").empty()) continue;
        line.children = filled(children, arguments, location);
        result.push_back(std::move(line));
    }
    return result;
}

}  // namespace

std::vector<Line> readLines(const SourceFile& source) {
    std::vector<std::string> problems;
    std::vector<Line> lines = engine::parseLayout(readFile(source.path), problems);
    for (const std::string& problem : problems) {
        const std::size_t colon = problem.find(": ");
        report({source.path, std::atoi(problem.c_str())}, problem.substr(colon == std::string::npos ? 0 : colon + 2));
    }
    return lines;
}

std::string textOf(const std::vector<Line>& lines) {
    std::string text;
    append(text, lines, 0);
    return text;
}

const std::string* property(const Line& line, std::string_view name) {
    const auto found = std::find_if(line.properties.begin(), line.properties.end(),
                                    [&](const auto& property) { return property.first == name; });
    return found == line.properties.end() ? nullptr : &found->second;
}

std::string takeProperty(Line& line, std::string_view name) {
    const std::string* const value = property(line, name);
    const std::string taken = value ? *value : "";
    std::erase_if(line.properties, [&](const auto& property) { return property.first == name; });
    return taken;
}

void override(Properties& properties, const Properties& later) {
    for (const auto& own : later) {
        std::erase_if(properties, [&](const auto& earlier) { return earlier.first == own.first; });
        properties.push_back(own);
    }
}

std::vector<Line> Template::expand(Line& use, const SourceLocation& location) const {
    Arguments arguments(defaults_.begin(), defaults_.end());
    const auto take = [&](const std::string& name) {
        if (!property(use, name)) return false;
        arguments[name] = takeProperty(use, name);
        return true;
    };
    for (const auto& [name, value] : defaults_) take(name);
    for (const std::string& name : required_)
        if (!take(name)) report(location, use.words.front() + " requires the parameter " + name);

    if (const auto size = arguments.find("size"); size != arguments.end()) {
        const std::size_t middle = size->second.find('x');
        arguments.try_emplace("width", size->second.substr(0, middle));
        arguments.try_emplace("height", middle == std::string::npos ? "" : size->second.substr(middle + 1));
    }
    return filled(body_, arguments, location);
}

}  // namespace package
