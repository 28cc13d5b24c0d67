#include "engine/LayoutParser.h"

namespace engine {
namespace {

constexpr std::size_t kMaxDepth = 64;

bool isSpace(char character) { return character == ' ' || character == '\t' || character == '\r'; }

/// Removes the next word from the line and returns it without its quotes. Returns an empty string at the end of the
/// line or at a comment. Sets `isQuoteOpen` to true if the closing quote is missing.
std::string removeNextWord(std::string_view& rest, bool& isQuoteOpen) {
    while (!rest.empty() && isSpace(rest.front())) rest.remove_prefix(1);
    if (rest.empty() || rest.front() == '#') {
        rest = {};
        return {};
    }
    std::string word;
    for (; !rest.empty(); rest.remove_prefix(1)) {
        const char character = rest.front();
        if (character == '"') {
            isQuoteOpen = !isQuoteOpen;
        } else if (isQuoteOpen && character == '\\' && rest.size() > 1) {
            rest.remove_prefix(1);
            word += rest.front() == 'n' ? '\n' : rest.front();
        } else if (!isQuoteOpen && isSpace(character)) {
            break;
        } else {
            word += character;
        }
    }
    return word;
}

/// Splits a line into words and properties. Sets `isQuoteOpen` to true if the closing quote is missing.
LayoutLine parseLine(std::string_view text, int number, bool& isQuoteOpen) {
    LayoutLine line;
    line.number = number;
    while (true) {
        std::string word = removeNextWord(text, isQuoteOpen);
        if (word.empty()) return line;
        const std::size_t equals = word.find('=');
        const bool isProperty = equals != std::string::npos && equals != 0;
        if (isProperty)
            line.properties.emplace_back(word.substr(0, equals), word.substr(equals + 1));
        else
            line.words.push_back(std::move(word));
    }
}

/// Removes the first line from the text and returns it.
std::string_view removeLine(std::string_view& text) {
    const std::size_t end = text.find('\n');
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(end == std::string_view::npos ? text.size() : end + 1);
    return line;
}

}  // namespace

std::vector<LayoutLine> parseLayout(std::string_view text, std::vector<std::string>& problems) {
    std::vector<LayoutLine> topLevelLines;
    // For each indentation depth, the list to which the next line is added: the children of its parent line.
    std::vector<std::vector<LayoutLine>*> listByDepth = {&topLevelLines};
    constexpr std::size_t kNone = std::string_view::npos;
    std::size_t invalidIndentation = kNone;  // indentation of the invalid line whose children are skipped
    int lineNumber = 0;
    const auto addProblem = [&](const char* problem) {
        problems.push_back(std::to_string(lineNumber) + ": " + problem);
    };
    while (!text.empty()) {
        ++lineNumber;
        const std::string_view lineText = removeLine(text);
        const std::size_t indentation = lineText.find_first_not_of(" \t\r");
        const bool isEmpty = indentation == std::string_view::npos || lineText[indentation] == '#';
        const bool isBelowInvalidLine = indentation > invalidIndentation;
        if (isEmpty || isBelowInvalidLine) continue;

        invalidIndentation = indentation;  // reset below if the line is valid
        const std::size_t depth = indentation / 2;
        const bool hasOnlySpaces = lineText.find_first_not_of(' ') == indentation;
        if (indentation % 2 != 0 || !hasOnlySpaces || depth >= listByDepth.size() || depth > kMaxDepth) {
            addProblem("invalid indentation");
            continue;
        }
        bool isQuoteOpen = false;
        LayoutLine line = parseLine(lineText, lineNumber, isQuoteOpen);
        if (isQuoteOpen) addProblem("missing closing quote");
        if (line.words.empty()) {
            addProblem("the line must start with a class");
            continue;
        }
        invalidIndentation = kNone;
        listByDepth.resize(depth + 1);
        listByDepth[depth]->push_back(std::move(line));
        listByDepth.push_back(&listByDepth[depth]->back().children);
    }
    return topLevelLines;
}

}  // namespace engine
