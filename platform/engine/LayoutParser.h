// Parses a layout file into a tree of lines. Layout.cpp interprets the lines and creates the nodes.
#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

/// One line of a layout file, split into words.
struct LayoutLine {
    int number = 0;
    std::vector<std::string> words;  // all words that are not properties
    std::vector<std::pair<std::string, std::string>> properties;
    std::vector<LayoutLine> children;  // the lines that are indented below this one
};

/// Returns the top-level lines; each contains the lines that are indented below it. Every error is added to `problems`
/// with its line number. A line that can't be parsed is skipped, together with the lines that are indented below it. A
/// line with a missing closing quote is kept.
std::vector<LayoutLine> parseLayout(std::string_view text, std::vector<std::string>& problems);

}  // namespace engine
