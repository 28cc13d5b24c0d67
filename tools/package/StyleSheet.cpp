#include "StyleSheet.h"

#include <algorithm>

namespace package {

void StyleSheet::read(const Content& content) {
    for (const SourceFile& source : content.files("styles.txt"))
        for (const Line& line : readLines(source)) {
            const SourceLocation location{source.path, line.number};
            if (line.words.size() == 1 && line.words[0] == "color")
                for (const auto& [name, value] : line.properties) colors_[name] = withColors(value, location);
            else if (line.words.size() >= 2 && line.words[0] == "style")
                addStyle(line, location);
            else
                report(location, "expected: color NAME=#rrggbb ... or style NAME [OTHER STYLES] property=value ...");
        }
}

void StyleSheet::addStyle(const Line& line, const SourceLocation& location) {
    Properties properties;
    for (std::size_t i = 2; i < line.words.size(); ++i) {
        const auto other = styles_.find(line.words[i]);
        if (other == styles_.end())
            report(location, "unknown style (it must be defined above): " + line.words[i]);
        else
            override(properties, other->second);
    }
    override(properties, line.properties);
    for (auto& [name, value] : properties) value = withColors(value, location);
    styles_[line.words[1]] = std::move(properties);
}

void StyleSheet::applyStyles(Line& line, const SourceLocation& location) const {
    const std::string names = takeProperty(line, "style");
    Properties properties;
    for (std::size_t at = 0; at < names.size();) {
        const std::size_t end = std::min(names.find(',', at), names.size());
        const std::string name = names.substr(at, end - at);
        const auto style = styles_.find(name);
        if (style == styles_.end())
            report(location, "unknown style: " + name);
        else
            override(properties, style->second);
        at = end + 1;
    }
    override(properties, line.properties);
    line.properties = std::move(properties);
}

std::string StyleSheet::withColors(const std::string& value, const SourceLocation& location) const {
    if (!value.starts_with('$')) return value;
    const std::size_t end = std::min(value.find(','), value.size());
    const auto color = colors_.find(value.substr(1, end - 1));
    if (color != colors_.end()) return color->second + value.substr(end);
    report(location, "unknown colour: " + value.substr(1, end - 1));
    return value;
}

std::string StyleSheet::colorsIn(std::string_view text) const {
    std::string used;
    for (const auto& [name, value] : colors_)
        if (text.find('$' + name) != std::string_view::npos) used += name + value;
    return used;
}

}  // namespace package
