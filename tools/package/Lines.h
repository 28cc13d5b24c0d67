// Reads and writes the text format of layouts, styles, pictures and sounds: lines of words and properties, with
// indented child lines. Also expands templates with parameters.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "Folders.h"
#include "Report.h"
#include "engine/LayoutParser.h"

namespace package {

using Line = engine::LayoutLine;
using Properties = std::vector<std::pair<std::string, std::string>>;

std::vector<Line> readLines(const SourceFile& source);
std::string textOf(const std::vector<Line>& lines);

const std::string* property(const Line& line, std::string_view name);
/// Removes a property from a line and returns its value. Returns an empty string if the line doesn't have it.
std::string takeProperty(Line& line, std::string_view name);
/// Adds the properties from `later`. They replace properties with the same name.
void override(Properties& properties, const Properties& later);

/// Lines with parameters, which can be used several times with different values.
///
/// The declaration names the parameters: `size` is required, and `title=` is optional, with a default. In the lines,
/// `{title}` is replaced by the parameter's value, and `{width/2-4}` by the result of the expression. A parameter
/// `size` also defines `width` and `height`. A line with `if={title}` is left out if the title is empty, and a line
/// with `unless={title}` if it isn't.
class Template {
public:
    Template() = default;
    Template(Properties defaults, std::vector<std::string> required, std::vector<Line> body)
        : defaults_(std::move(defaults)), required_(std::move(required)), body_(std::move(body)) {}

    /// Returns the lines with the parameter values from the line `use` filled in. Removes the parameters from `use`,
    /// but leaves its other properties there.
    std::vector<Line> expand(Line& use, const SourceLocation& location) const;

private:
    Properties defaults_;
    std::vector<std::string> required_;
    std::vector<Line> body_;
};

}  // namespace package
