#include "Lines.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <optional>

#include "engine/Numbers.h"

namespace package {
namespace {

using Arguments = std::map<std::string, std::string, std::less<>>;

std::string quoteIfNeeded(const std::string& value) {
    if (value.find_first_of(" \t\"\\\n") == std::string::npos) return value;
    std::string result = "\"";
    for (const char c : value) {
        if (c == '"' || c == '\\') result += '\\';
        result += c == '\n' ? std::string("\\n") : std::string(1, c);
    }
    return result + '"';
}

void appendLines(std::string& text, const std::vector<Line>& lines, std::size_t depth) {
    for (const Line& line : lines) {
        text.append(2 * depth, ' ');
        for (std::size_t i = 0; i < line.words.size(); ++i) text += (i ? " " : "") + quoteIfNeeded(line.words[i]);
        for (const auto& [name, value] : line.properties) text += ' ' + name + '=' + quoteIfNeeded(value);
        text += '\n';
        appendLines(text, line.children, depth + 1);
    }
}

/// Parser that evaluates an arithmetic expression such as "width/2-4".
class ExpressionParser {
public:
    ExpressionParser(std::string_view text, const Arguments& arguments) : remainingText_(text), arguments_(arguments) {}
    /// Returns an empty optional if the expression is invalid.
    std::optional<double> evaluate() {
        const double result = parseSum();
        const bool isComplete = remainingText_.empty();
        return isComplete && isValid_ ? std::optional(result) : std::nullopt;
    }

private:
    /// If the next character is `expected`, skips it and returns true.
    bool consume(char expected) {
        if (remainingText_.empty() || remainingText_.front() != expected) return false;
        remainingText_.remove_prefix(1);
        return true;
    }
    double parseSum() {
        double result = parseProduct();
        for (;;)
            if (consume('+'))
                result += parseProduct();
            else if (consume('-'))
                result -= parseProduct();
            else
                return result;
    }
    double parseProduct() {
        double result = parseOperand();
        for (;;)
            if (consume('*'))
                result *= parseOperand();
            else if (consume('/'))
                result /= parseOperand();
            else
                return result;
    }
    double parseOperand() {
        if (consume('-')) return -parseOperand();
        if (consume('(')) {
            const double result = parseSum();
            const bool isClosed = consume(')');
            isValid_ = isValid_ && isClosed;
            return result;
        }
        const std::size_t end = std::min(remainingText_.find_first_of("+-*/()"), remainingText_.size());
        std::string_view operand = remainingText_.substr(0, end);
        remainingText_.remove_prefix(end);
        if (const auto argument = arguments_.find(operand); argument != arguments_.end()) operand = argument->second;
        const auto number = engine::parseNumber<double>(operand);
        isValid_ = isValid_ && number;
        return number.value_or(0);
    }

    std::string_view remainingText_;
    const Arguments& arguments_;
    bool isValid_ = true;
};

/// Replaces each "{...}" with the value of the parameter or expression in the braces.
std::string replaceParameters(const std::string& text, const Arguments& arguments, const SourceLocation& location) {
    std::string result;
    std::size_t position = 0;
    for (;;) {
        const std::size_t openingBrace = text.find('{', position);
        const std::size_t closingBrace =
            openingBrace == std::string::npos ? openingBrace : text.find('}', openingBrace);
        if (closingBrace == std::string::npos) return result + text.substr(position);
        result += text.substr(position, openingBrace - position);
        const std::string expression = text.substr(openingBrace + 1, closingBrace - openingBrace - 1);
        if (const auto argument = arguments.find(expression); argument != arguments.end()) {
            result += argument->second;
        } else if (const auto number = ExpressionParser(expression, arguments).evaluate();
                   number && std::isfinite(*number)) {
            char digits[32];
            std::snprintf(digits, sizeof digits, "%.6g", std::round(*number * 1000) / 1000);
            result += digits;
        } else {
            reportError(location, "{" + expression + "} is neither a parameter nor a valid expression");
        }
        position = closingBrace + 1;
    }
}

std::vector<Line> expandLines(const std::vector<Line>& lines, const Arguments& arguments,
                              const SourceLocation& location) {
    std::vector<Line> expandedLines;
    for (Line line : lines) {
        const std::vector<Line> children = std::move(line.children);
        line.number = location.line;  // errors are reported where the template is used
        for (std::string& word : line.words) word = replaceParameters(word, arguments, location);
        for (auto& [name, value] : line.properties) {
            name = replaceParameters(name, arguments, location);
            value = replaceParameters(value, arguments, location);
        }
        const bool hasIf = property(line, "if") != nullptr;
        const std::string ifValue = takeProperty(line, "if");
        const std::string unlessValue = takeProperty(line, "unless");
        const bool isOmitted = (hasIf && ifValue.empty()) || !unlessValue.empty();
        if (isOmitted) continue;
        line.children = expandLines(children, arguments, location);
        expandedLines.push_back(std::move(line));
    }
    return expandedLines;
}

}  // namespace

std::vector<Line> readLines(const SourceFile& source) {
    std::vector<std::string> problems;
    std::vector<Line> lines = engine::parseLayout(readFile(source.path), problems);
    for (const std::string& problem : problems) {
        // The parser's messages have the format "LINE: MESSAGE".
        const int lineNumber = std::atoi(problem.c_str());
        const std::size_t colon = problem.find(": ");
        const std::size_t messageStart = colon == std::string::npos ? 0 : colon + 2;
        reportError({source.path, lineNumber}, problem.substr(messageStart));
    }
    return lines;
}

std::string textOf(const std::vector<Line>& lines) {
    std::string text;
    appendLines(text, lines, 0);
    return text;
}

const std::string* property(const Line& line, std::string_view name) {
    const auto it = std::find_if(line.properties.begin(), line.properties.end(),
                                 [&](const auto& property) { return property.first == name; });
    return it == line.properties.end() ? nullptr : &it->second;
}

std::string takeProperty(Line& line, std::string_view name) {
    const std::string* const existingValue = property(line, name);
    const std::string value = existingValue ? *existingValue : "";
    std::erase_if(line.properties, [&](const auto& property) { return property.first == name; });
    return value;
}

void overrideProperties(Properties& properties, const Properties& newProperties) {
    for (const auto& newProperty : newProperties) {
        std::erase_if(properties, [&](const auto& property) { return property.first == newProperty.first; });
        properties.push_back(newProperty);
    }
}

std::vector<Line> Template::expand(Line& templateCall, const SourceLocation& location) const {
    Arguments arguments(defaultValues_.begin(), defaultValues_.end());
    const auto takeArgument = [&](const std::string& name) {
        const bool isGiven = property(templateCall, name) != nullptr;
        if (isGiven) arguments[name] = takeProperty(templateCall, name);
        return isGiven;
    };
    for (const auto& [name, defaultValue] : defaultValues_) takeArgument(name);
    for (const std::string& name : requiredParameters_) {
        const bool isGiven = takeArgument(name);
        if (!isGiven) reportError(location, templateCall.words.front() + " requires the parameter " + name);
    }

    // Expressions only support single numbers, so split `size` (such as "30x20") into `width` and `height`.
    if (const auto size = arguments.find("size"); size != arguments.end()) {
        const std::size_t separator = size->second.find('x');
        arguments.try_emplace("width", size->second.substr(0, separator));
        arguments.try_emplace("height", separator == std::string::npos ? "" : size->second.substr(separator + 1));
    }
    return expandLines(lines_, arguments, location);
}

}  // namespace package
