// Reads a layout file as a tree of lines. What they mean is the reader's business.
#pragma once
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

/// One line: its first word, and the rest as names with values.
struct LayoutLine {
    int number = 0;
    std::vector<std::string> words;  // without "="
    std::vector<std::pair<std::string, std::string>> properties;
    std::vector<LayoutLine> children;  // indented under it
};

/// The lines that stand at the left edge. What cannot be read is told, with its line number, and left out with all
/// that stands under it.
std::vector<LayoutLine> parseLayout(std::string_view text, std::vector<std::string>& problems);

}  // namespace engine
