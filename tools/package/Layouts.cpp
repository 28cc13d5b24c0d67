#include "Layouts.h"

#include <algorithm>
#include <iterator>

#include "StyleSheet.h"
#include "Texts.h"

namespace package {
namespace {

constexpr std::string_view kExtension = ".layout";
constexpr std::string_view kFilePrefix = "file:";
constexpr int kMaxFragmentDepth = 12;

bool isTimeline(const Line& line) { return line.words.front() == "timeline"; }
bool isStatesLine(const Line& line) { return line.words.front() == "states"; }

std::vector<std::string> splitAtCommas(const std::string& text) {
    std::vector<std::string> parts;
    for (std::size_t begin = 0; begin <= text.size();) {
        const std::size_t end = std::min(text.find(',', begin), text.size());
        parts.push_back(text.substr(begin, end - begin));
        begin = end + 1;
    }
    return parts;
}

/// Replaces each line "timeline NAME,NAME" with a separate timeline for each name.
void splitTimelines(std::vector<Line>& lines) {
    std::vector<Line> newLines;
    for (Line& line : lines) {
        splitTimelines(line.children);
        const bool hasNames = isTimeline(line) && line.words.size() >= 2;
        if (!hasNames) {
            newLines.push_back(std::move(line));
            continue;
        }
        for (std::string& name : splitAtCommas(line.words[1])) {
            newLines.push_back(line);
            newLines.back().words[1] = std::move(name);
        }
    }
    lines = std::move(newLines);
}

std::vector<Line> readLayoutLines(const SourceFile& source) {
    std::vector<Line> lines = readLines(source);
    splitTimelines(lines);
    return lines;
}

bool isChildrenPlaceholder(const Line& line) { return line.words.front() == "children"; }

/// Returns the parent of the fragment's "children" line, or null if there is none.
Line* findParentOfPlaceholder(Line& line) {
    for (Line& child : line.children) {
        if (isChildrenPlaceholder(child)) return &line;
        if (Line* const parent = findParentOfPlaceholder(child)) return parent;
    }
    return nullptr;
}

/// Inserts the child lines that a layout adds to a fragment. They replace the fragment's "children" line, or are
/// appended if there is none.
void insertChildren(Line& root, std::vector<Line> children) {
    const auto firstTimeline = std::stable_partition(
        children.begin(), children.end(), [](const Line& line) { return !isTimeline(line) && !isStatesLine(line); });
    if (Line* const parent = findParentOfPlaceholder(root)) {
        std::vector<Line>& siblings = parent->children;
        const auto placeholder = std::find_if(siblings.begin(), siblings.end(), isChildrenPlaceholder);
        const auto insertPosition = siblings.erase(placeholder);
        siblings.insert(insertPosition, children.begin(), firstTimeline);
    } else {
        root.children.insert(root.children.end(), children.begin(), firstTimeline);
    }
    // Timelines from the layout replace the fragment's timelines of the same name.
    for (auto timeline = firstTimeline; timeline != children.end(); ++timeline) {
        std::erase_if(root.children,
                      [&](const Line& line) { return isTimeline(line) && line.words == timeline->words; });
        root.children.push_back(std::move(*timeline));
    }
}

Line& findOrAddTimeline(Line& root, const std::string& name, int lineNumber) {
    const auto existingTimeline = std::find_if(root.children.begin(), root.children.end(), [&](const Line& line) {
        return isTimeline(line) && line.words.size() > 1 && line.words[1] == name;
    });
    if (existingTimeline != root.children.end()) return *existingTimeline;
    root.children.push_back({.number = lineNumber, .words = {"timeline", name}, .properties = {}, .children = {}});
    return root.children.back();
}

/// Converts "states NODES PROPERTY name=value ... else=value" lines to one timeline for each name (state). States that
/// a line doesn't list get its `else` value, so that each timeline resets the properties changed by the others.
void convertStatesToTimelines(Line& root, const std::string& file) {
    std::vector<Line> statesLines;
    std::copy_if(root.children.begin(), root.children.end(), std::back_inserter(statesLines), isStatesLine);
    std::erase_if(root.children, isStatesLine);

    std::vector<std::string> stateNames;
    for (const Line& line : statesLines) {
        if (line.words.size() != 3) reportError({file, line.number}, "expected: states NODES PROPERTY name=value ...");
        for (const auto& [name, value] : line.properties) {
            const bool isKnown = std::find(stateNames.begin(), stateNames.end(), name) != stateNames.end();
            if (name != "else" && !isKnown) stateNames.push_back(name);
        }
    }
    for (const Line& line : statesLines) {
        if (line.words.size() != 3) continue;
        const std::vector<std::string> nodes = splitAtCommas(line.words[1]);
        const std::string& nodeProperty = line.words[2];
        for (const std::string& stateName : stateNames) {
            const std::string* value = property(line, stateName);
            if (!value) value = property(line, "else");
            if (!value) continue;
            Line& timeline = findOrAddTimeline(root, stateName, line.number);
            const Properties keyFrames = {{"0", *value}};
            for (const std::string& node : nodes)
                timeline.children.push_back(
                    {.number = line.number, .words = {node, nodeProperty}, .properties = keyFrames, .children = {}});
        }
    }
}

}  // namespace

void Layouts::readFragments(const Content& content) {
    for (const SourceFile& source : content.files("fragments"))
        for (Line& line : readLayoutLines(source))
            if (line.words.size() >= 2 && line.words.front() == "fragment" && line.children.size() == 1)
                fragments_[line.words[1]] =
                    Template(line.properties, {line.words.begin() + 2, line.words.end()}, std::move(line.children));
            else
                reportError({source.path, line.number}, "expected: fragment NAME PARAMETERS, with one node below it");
}

void Layouts::pack(const Content& content, Package& package) {
    readFragments(content);
    for (const char* const folder : {"interface", "effect"})
        for (const SourceFile& source : content.files(folder)) {
            if (!source.name.ends_with(kExtension)) continue;
            const std::vector<Line> lines = readLayoutLines(source);
            if (lines.size() != 1) {
                reportError({source.path, lines.empty() ? 1 : lines[1].number},
                            "a layout must have exactly one node at the left edge");
                continue;
            }
            const Line root = expandLine(lines.front(), source.path);  // contains all other lines of the layout
            for (std::size_t language = 0; language < kLanguages.size(); ++language) {
                Line localizedRoot = root;
                localizeLine(localizedRoot, language, source.path);
                package.write(localizedName(source.name, language), textOf({localizedRoot}));
            }
        }
}

/// Expands the fragments, styles and "states" lines in a line and its children.
Line Layouts::expandLine(Line line, const std::string& file, int fragmentDepth) const {
    const SourceLocation location{file, line.number};
    if (const auto fragment = fragments_.find(line.words.front()); fragment != fragments_.end()) {
        if (fragmentDepth == kMaxFragmentDepth) {
            reportError(location, line.words.front() + " contains itself");
            return line;
        }
        Line root = fragment->second.expand(line, location).front();
        splitTimelines(root.children);  // a parameter may contain several timeline names
        overrideProperties(root.properties, line.properties);
        insertChildren(root, std::move(line.children));
        return expandLine(std::move(root), file, fragmentDepth + 1);
    }
    styles_.applyStyles(line, location);
    convertStatesToTimelines(line, file);
    for (Line& child : line.children)
        if (!isTimeline(child)) child = expandLine(std::move(child), file, fragmentDepth);
    return line;
}

void Layouts::localizeLine(Line& line, std::size_t language, const std::string& file) const {
    const SourceLocation location{file, line.number};
    std::string& className = line.words.front();
    if (className.starts_with(kFilePrefix)) {
        const std::string layoutName = className.substr(kFilePrefix.size());
        className = std::string(kFilePrefix) + localizedName(layoutName, language);
    }
    // In a timeline, the properties of a "NODE frame" line are pictures, one for each key frame.
    const bool isPictureTrack = line.words.size() > 1 && line.words[1] == "frame";
    for (auto& [name, value] : line.properties) {
        value = texts_.localize(styles_.resolveColorNames(value, location), language, location);
        const bool isPicture = isPictureTrack || name.starts_with("frame");
        if (language == 0 && isPicture) checkPictureName(name, value, location);
    }
    for (Line& child : line.children) localizeLine(child, language, file);
}

void Layouts::checkPictureName(const std::string& property, const std::string& value,
                               const SourceLocation& location) const {
    if (!pictureNames_.contains(value)) reportError(location, "unknown picture: " + property + "=" + value);
}

}  // namespace package
