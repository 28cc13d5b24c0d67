// Draws a picture from its description: lines of shapes, each painted over those before it.
#pragma once
#include <map>
#include <string>

#include "Canvas.h"
#include "Lines.h"

namespace package {

class Look;

class Artist {
public:
    explicit Artist(const Look& look) : look_(look) {}
    /// Lines that pictures use by this name.
    void addSymbol(const std::string& name, Template lines) { symbols_.insert_or_assign(name, std::move(lines)); }

    /// The description with all symbols written out: what a picture depends on, and nothing else.
    std::vector<Line> written(const std::vector<Line>& lines, const std::string& file, int depth = 0) const;
    /// Draws written lines. May be called from several threads.
    engine::Image draw(const std::vector<Line>& lines, Vec sizeInPoints, const std::string& file) const;

private:
    const Look& look_;
    std::map<std::string, Template, std::less<>> symbols_;
};

// "48x32" and "12,-4"; empty when the text is no such thing.
std::optional<Vec> sizeFrom(const std::string& text);
std::optional<Vec> pointFrom(const std::string& text);

}  // namespace package
