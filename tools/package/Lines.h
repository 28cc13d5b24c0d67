// Parser and writer for the text files that define layouts, styles, pictures and sounds. A line consists of words and
// properties; the indented lines below it are its children. Also expands templates with parameters.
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
/// Adds the properties from `newProperties`. They replace properties with the same name.
void overrideProperties(Properties& properties, const Properties& newProperties);

/// Reusable lines with parameters.
///
/// The declaration lists the parameters. A name such as `size` declares a required parameter, and `title=` an optional
/// one, with a default value after the "=". In the lines, `{title}` is replaced with the parameter's value, and
/// `{width/2-4}` with the result of the expression. A parameter `size` also defines `width` and `height`. A line with
/// `if={title}` is omitted if the title is empty, and a line with `unless={title}` if it isn't.
class Template {
public:
    Template() = default;
    Template(Properties defaultValues, std::vector<std::string> requiredParameters, std::vector<Line> lines)
        : defaultValues_(std::move(defaultValues)),
          requiredParameters_(std::move(requiredParameters)),
          lines_(std::move(lines)) {}

    /// Returns the template's lines, with the parameter values from `templateCall` filled in. Removes the parameters
    /// from `templateCall`, so that only its other properties are left.
    std::vector<Line> expand(Line& templateCall, const SourceLocation& location) const;

private:
    Properties defaultValues_;
    std::vector<std::string> requiredParameters_;
    std::vector<Line> lines_;
};

}  // namespace package
