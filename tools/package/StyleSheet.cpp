/*
 * Reads named colours and styles, and applies them to the lines of other content. Colours and base
 * styles are resolved while reading, so a definition must stand above its first use. Stored styles
 * are flat: they hold final values and no references to other styles.
 */
#include "StyleSheet.h"

#include <algorithm>

namespace package {

void StyleSheet::read(const Content& content) {
    for (const SourceFile& source : content.files("styles.txt"))
        for (const Line& line : readLines(source)) {
            const SourceLocation location{source.path, line.number};
            if (line.words.size() == 1 && line.words[0] == "color")
                for (const auto& [name, value] : line.properties) colors_[name] = resolveColorNames(value, location);
            else if (line.words.size() >= 2 && line.words[0] == "style")
                addStyle(line, location);
            else
                reportError(location,
                            "expected: color NAME=#rrggbb ... or style NAME [OTHER STYLES] property=value ...");
        }
}

void StyleSheet::addStyle(const Line& line, const SourceLocation& location) {
    Properties properties;
    for (std::size_t i = 2; i < line.words.size(); ++i) {
        const auto baseStyle = styles_.find(line.words[i]);
        if (baseStyle == styles_.end())
            reportError(location, "unknown style (it must be defined above): " + line.words[i]);
        else
            overrideProperties(properties, baseStyle->second);
    }
    // Comes after the base styles so that the style's own properties win. Among the base styles,
    // later ones win over earlier ones.
    overrideProperties(properties, line.properties);
    for (auto& [name, value] : properties) value = resolveColorNames(value, location);
    styles_[line.words[1]] = std::move(properties);
}

void StyleSheet::applyStyles(Line& line, const SourceLocation& location) const {
    const std::string names = takeProperty(line, "style");
    Properties properties;
    for (std::size_t begin = 0; begin < names.size();) {
        // `find` returns `npos` after the last comma, so `min` makes the last name end with the
        // string. For "a,b", the names begin at 0 and 2, and the next start of 4 ends the loop.
        const std::size_t end = std::min(names.find(',', begin), names.size());
        const std::string name = names.substr(begin, end - begin);
        const auto style = styles_.find(name);
        if (style == styles_.end())
            reportError(location, "unknown style: " + name);
        else
            overrideProperties(properties, style->second);
        begin = end + 1;
    }
    overrideProperties(properties, line.properties);
    line.properties = std::move(properties);
}

std::string StyleSheet::resolveColorNames(const std::string& value, const SourceLocation& location) const {
    if (!value.starts_with('$')) return value;
    // In a key frame, the colour can be followed by an easing: "$gold,out".
    const std::size_t nameEnd = std::min(value.find(','), value.size());
    // For "$gold,out", `nameEnd` is 5, so the name is "gold" and ",out" is appended to its value.
    const std::string colorName = value.substr(1, nameEnd - 1);
    const auto color = colors_.find(colorName);
    if (color != colors_.end()) return color->second + value.substr(nameEnd);
    reportError(location, "unknown colour: " + colorName);
    return value;
}

std::string StyleSheet::colorsUsedIn(std::string_view text) const {
    std::string usedColors;
    // A plain search also finds "$gold" in "$goldDark". This can only add a colour to the result,
    // never omit one. The map's sorted order keeps the result the same between runs.
    for (const auto& [name, value] : colors_)
        if (text.find('$' + name) != std::string_view::npos) usedColors += name + value;
    return usedColors;
}

}  // namespace package
