// Layouts, styles and pictures are written in one form: lines with a first word, properties and indented children.
// Here are the means that all three share: templates with parameters, and writing lines back.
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
/// Takes a property off a line; empty when it has none.
std::string takeProperty(Line& line, std::string_view name);
/// Later ones replace earlier ones of the same name.
void override(Properties& properties, const Properties& later);

/// Lines that are written once and used with different values.
///
/// Its declaration names the parameters: `size` alone must be given, `title=` has a default. In the lines, `{title}` is
/// a parameter's value and `{width/2-4}` a sum; of a `size`, `width` and `height` are known too. A line with
/// `if={title}` goes when that is empty, one with `unless=` when it is not.
class Template {
public:
    Template() = default;
    Template(Properties defaults, std::vector<std::string> required, std::vector<Line> body)
        : defaults_(std::move(defaults)), required_(std::move(required)), body_(std::move(body)) {}

    /// The lines with the values of `use` filled in. Its parameters are taken from it; what else it says stays there.
    std::vector<Line> expand(Line& use, const Place& place) const;

private:
    Properties defaults_;
    std::vector<std::string> required_;
    std::vector<Line> body_;
};

}  // namespace package
