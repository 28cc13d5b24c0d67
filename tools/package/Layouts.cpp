#include "Layouts.h"

#include <algorithm>

#include "Look.h"
#include "Texts.h"

namespace package {
namespace {

constexpr std::string_view kEnding = ".layout";
constexpr std::string_view kFile = "file:";
constexpr int kDeepestFragment = 12;

}  // namespace

void Layouts::pack(const Content& content, Package& package) {
    struct Layout {
        SourceFile source;
        std::vector<Line> lines;
    };
    std::vector<Layout> layouts;
    for (const char* const folder : {"interface", "effect"})
        for (const SourceFile& source : content.files(folder)) {
            if (!source.name.ends_with(kEnding)) continue;
            std::vector<Line> lines = readLines(source);
            if (!lines.empty() && lines.front().words.front() == "fragment") {
                const std::string name = source.name.substr(0, source.name.size() - kEnding.size());
                Line declaration = std::move(lines.front());
                lines.erase(lines.begin());
                declaration.words.erase(declaration.words.begin());
                fragments_.emplace(std::string(kFile) + name,
                                   Template(declaration.properties, declaration.words, std::move(lines)));
            } else {
                layouts.push_back({source, std::move(lines)});
            }
        }

    for (const Layout& layout : layouts) {
        const std::string& file = layout.source.path;
        if (layout.lines.size() != 1) {
            report({file, layout.lines.empty() ? 1 : layout.lines[1].number}, "a layout has one node at its left edge");
            continue;
        }
        const Line root = written(layout.lines.front(), file, 0);
        for (std::size_t language = 0; language < kLanguages.size(); ++language) {
            std::vector<Line> localized = {root};
            fill(localized.front(), language, file);
            package.write(localizedName(layout.source.name, language), textOf(localized));
        }
    }
}

/// The line with fragments written out and styles put in, below it too.
Line Layouts::written(Line line, const std::string& file, int depth) const {
    const Place place{file, line.number};
    if (const auto fragment = fragments_.find(line.words.front()); fragment != fragments_.end()) {
        std::vector<Line> lines = fragment->second.expand(line, place);
        if (lines.size() != 1 || depth == kDeepestFragment) {
            report(place, line.words.front() + (lines.size() == 1 ? " contains itself" : " has not one root"));
            return line;
        }
        Line root = std::move(lines.front());
        override(root.properties, line.properties);
        root.children.insert(root.children.end(), line.children.begin(), line.children.end());
        return written(std::move(root), file, depth + 1);
    }
    look_.applyStyles(line, place);
    for (Line& child : line.children) child = written(std::move(child), file, depth);
    return line;
}

void Layouts::fill(Line& line, std::size_t language, const std::string& file) const {
    const Place place{file, line.number};
    std::string& first = line.words.front();
    if (first.starts_with(kFile)) first = std::string(kFile) + localizedName(first.substr(kFile.size()), language);
    const bool showsFrames = line.words.size() > 1 && line.words[1] == "frame";
    for (auto& [name, value] : line.properties) {
        value = texts_.fill(look_.withColors(value, place), language, place);
        if (language == 0 && (showsFrames || name.starts_with("frame"))) checkFrame(name, value, place);
    }
    for (Line& child : line.children) fill(child, language, file);
}

void Layouts::checkFrame(const std::string& property, const std::string& value, const Place& place) const {
    if (!frames_.contains(value)) report(place, property + "=" + value + ": no picture has this name");
}

}  // namespace package
