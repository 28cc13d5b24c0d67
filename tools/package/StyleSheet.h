// The game's named colours and styles, read from "styles.txt".
#pragma once
#include <map>
#include <string>

#include "Lines.h"

namespace package {

class StyleSheet {
public:
    void read(const Content& content);

    /// Replaces the line's `style` property with the properties of the named styles. The line's own properties take
    /// precedence.
    void applyStyles(Line& line, const SourceLocation& location) const;
    /// Replaces a colour's name with its value: "$gold" becomes "#f2c667". Text after a comma, such as a key frame's
    /// easing, is kept.
    std::string resolveColorNames(const std::string& value, const SourceLocation& location) const;
    /// Returns the names and values of all colours that the text uses. If the result changes, pictures that were drawn
    /// from this text are outdated.
    std::string colorsUsedIn(std::string_view text) const;

private:
    void addStyle(const Line& line, const SourceLocation& location);

    std::map<std::string, std::string> colors_;
    std::map<std::string, Properties> styles_;
};

}  // namespace package
