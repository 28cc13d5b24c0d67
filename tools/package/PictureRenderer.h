// Draws pictures from text descriptions, which list shapes from back to front.
#pragma once
#include <map>
#include <string>

#include "Canvas.h"
#include "Lines.h"

namespace package {

class StyleSheet;

class PictureRenderer {
public:
    explicit PictureRenderer(const StyleSheet& styles) : styles_(styles) {}
    /// Defines a symbol: a named, reusable group of shapes with parameters.
    void addSymbol(const std::string& name, Template lines) { symbols_.insert_or_assign(name, std::move(lines)); }

    /// Returns the lines with all symbols expanded. The packaging tool compares the result with that of the last build
    /// to find out which pictures have changed.
    std::vector<Line> expandSymbols(const std::vector<Line>& lines, const std::string& file, int symbolDepth = 0) const;
    /// Draws lines whose symbols are already expanded. Thread-safe.
    engine::Image draw(const std::vector<Line>& lines, Vec sizeInPoints, const std::string& file) const;

private:
    const StyleSheet& styles_;
    std::map<std::string, Template, std::less<>> symbols_;
};

// Parse a size such as "48x32" and a point such as "12,-4". Return an empty optional if the text is malformed.
std::optional<Vec> sizeFrom(const std::string& text);
std::optional<Vec> pointFrom(const std::string& text);

}  // namespace package
