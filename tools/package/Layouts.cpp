#include "Layouts.h"

#include <algorithm>
#include <iterator>

#include "StyleSheet.h"
#include "Texts.h"

namespace package {
namespace {

constexpr std::string_view kEnding = ".layout";
constexpr std::string_view kFile = "file:";
constexpr int kDeepestFragment = 12;

bool isTimeline(const Line& line) { return line.words.front() == "timeline"; }
bool isStates(const Line& line) { return line.words.front() == "states"; }

std::vector<std::string> split(const std::string& text) {
    std::vector<std::string> parts;
    for (std::size_t at = 0; at <= text.size();) {
        const std::size_t end = std::min(text.find(',', at), text.size());
        parts.push_back(text.substr(at, end - at));
        at = end + 1;
    }
    return parts;
}

/// Replaces each line "timeline NAME,NAME" with one timeline for each name.
void writeEachTimeline(std::vector<Line>& lines) {
    std::vector<Line> written;
    for (Line& line : lines) {
        writeEachTimeline(line.children);
        if (!isTimeline(line) || line.words.size() < 2) {
            written.push_back(std::move(line));
            continue;
        }
        for (std::string& name : split(line.words[1])) {
            written.push_back(line);
            written.back().words[1] = std::move(name);
        }
    }
    lines = std::move(written);
}

std::vector<Line> linesOf(const SourceFile& source) {
    std::vector<Line> lines = readLines(source);
    writeEachTimeline(lines);
    return lines;
}

/// Returns the list that contains the fragment's "children" line, or null if there is none. Where the fragment is used,
/// this line is replaced with the child lines given there.
std::vector<Line>* placeForChildren(Line& line) {
    for (Line& child : line.children) {
        if (child.words.front() == "children") return &line.children;
        if (std::vector<Line>* const place = placeForChildren(child)) return place;
    }
    return nullptr;
}

void putChildren(Line& root, std::vector<Line> children) {
    const auto timelines = std::stable_partition(children.begin(), children.end(),
                                                 [](const Line& line) { return !isTimeline(line) && !isStates(line); });
    if (std::vector<Line>* const place = placeForChildren(root)) {
        const auto mark = std::find_if(place->begin(), place->end(),
                                       [](const Line& line) { return line.words.front() == "children"; });
        const auto at = place->erase(mark);
        place->insert(at, children.begin(), timelines);
    } else {
        root.children.insert(root.children.end(), children.begin(), timelines);
    }
    // Timelines that are defined where a fragment is used replace the fragment's own timelines of the same name.
    for (auto timeline = timelines; timeline != children.end(); ++timeline) {
        std::erase_if(root.children, [&](const Line& own) { return isTimeline(own) && own.words == timeline->words; });
        root.children.push_back(std::move(*timeline));
    }
}

Line& timelineOf(Line& root, const std::string& name, int number) {
    const auto known = std::find_if(root.children.begin(), root.children.end(), [&](const Line& line) {
        return isTimeline(line) && line.words.size() > 1 && line.words[1] == name;
    });
    if (known != root.children.end()) return *known;
    root.children.push_back({number, {"timeline", name}, {}, {}});
    return root.children.back();
}

/// Converts "states NODES PROPERTY name=value ... else=value" lines to one timeline for each name. For a name that
/// appears only in other "states" lines, the `else` value is used: each timeline must reset the properties that the
/// others may have changed.
void writeStates(Line& root, const std::string& file) {
    std::vector<Line> states;
    std::copy_if(root.children.begin(), root.children.end(), std::back_inserter(states), isStates);
    std::erase_if(root.children, isStates);

    std::vector<std::string> names;
    for (const Line& line : states) {
        if (line.words.size() != 3) report({file, line.number}, "expected: states NODES PROPERTY name=value ...");
        for (const auto& [name, value] : line.properties)
            if (name != "else" && std::find(names.begin(), names.end(), name) == names.end()) names.push_back(name);
    }
    for (const Line& line : states) {
        if (line.words.size() != 3) continue;
        for (const std::string& name : names) {
            const std::string* const own = property(line, name);
            const std::string* const value = own ? own : property(line, "else");
            if (!value) continue;
            Line& timeline = timelineOf(root, name, line.number);
            for (const std::string& node : split(line.words[1]))
                timeline.children.push_back({line.number, {node, line.words[2]}, {{"0", *value}}, {}});
        }
    }
}

}  // namespace

void Layouts::readFragments(const Content& content) {
    for (const SourceFile& source : content.files("fragments"))
        for (Line& line : linesOf(source))
            if (line.words.size() >= 2 && line.words.front() == "fragment" && line.children.size() == 1)
                fragments_[line.words[1]] =
                    Template(line.properties, {line.words.begin() + 2, line.words.end()}, std::move(line.children));
            else
                report({source.path, line.number}, "expected: fragment NAME PARAMETERS, with one node below it");
}

void Layouts::pack(const Content& content, Package& package) {
    readFragments(content);
    for (const char* const folder : {"interface", "effect"})
        for (const SourceFile& source : content.files(folder)) {
            if (!source.name.ends_with(kEnding)) continue;
            const std::vector<Line> lines = linesOf(source);
            if (lines.size() != 1) {
                report({source.path, lines.empty() ? 1 : lines[1].number},
                       "a layout must have exactly one node at the left edge");
                continue;
            }
            const Line root = written(lines.front(), source.path, 0);
            for (std::size_t language = 0; language < kLanguages.size(); ++language) {
                std::vector<Line> localized = {root};
                fill(localized.front(), language, source.path);
                package.write(localizedName(source.name, language), textOf(localized));
            }
        }
}

/// Expands the fragments, styles and "states" lines in a line and its children.
Line Layouts::written(Line line, const std::string& file, int depth) const {
    const SourceLocation location{file, line.number};
    if (const auto fragment = fragments_.find(line.words.front()); fragment != fragments_.end()) {
        if (depth == kDeepestFragment) {
            report(location, line.words.front() + " contains itself");
            return line;
        }
        Line root = fragment->second.expand(line, location).front();
        writeEachTimeline(root.children);  // a parameter may contain several timeline names
        override(root.properties, line.properties);
        putChildren(root, std::move(line.children));
        return written(std::move(root), file, depth + 1);
    }
    styles_.applyStyles(line, location);
    writeStates(line, file);
    for (Line& child : line.children)
        if (!isTimeline(child)) child = written(std::move(child), file, depth);
    return line;
}

void Layouts::fill(Line& line, std::size_t language, const std::string& file) const {
    const SourceLocation location{file, line.number};
    std::string& first = line.words.front();
    if (first.starts_with(kFile)) first = std::string(kFile) + localizedName(first.substr(kFile.size()), language);
    const bool showsFrames = line.words.size() > 1 && line.words[1] == "frame";
    for (auto& [name, value] : line.properties) {
        value = texts_.fill(styles_.withColors(value, location), language, location);
        if (language == 0 && (showsFrames || name.starts_with("frame"))) checkFrame(name, value, location);
    }
    for (Line& child : line.children) fill(child, language, file);
}

void Layouts::checkFrame(const std::string& property, const std::string& value, const SourceLocation& location) const {
    if (!frames_.contains(value)) report(location, "unknown picture: " + property + "=" + value);
}

}  // namespace package
