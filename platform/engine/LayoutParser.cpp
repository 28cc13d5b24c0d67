#include "engine/LayoutParser.h"

namespace engine {
namespace {

constexpr std::size_t kDeepest = 64;

/// Removes the next word from the line and returns it without its quotes. Returns an empty string at the end of the
/// line or at a comment. Sets `quoted` to true if the closing quote is missing.
std::string nextWord(std::string_view& rest, bool& quoted) {
    while (!rest.empty() && (rest.front() == ' ' || rest.front() == '\t' || rest.front() == '\r'))
        rest.remove_prefix(1);
    if (rest.empty() || rest.front() == '#') {
        rest = {};
        return {};
    }
    std::string word;
    for (; !rest.empty(); rest.remove_prefix(1)) {
        const char c = rest.front();
        if (c == '"') {
            quoted = !quoted;
        } else if (quoted && c == '\\' && rest.size() > 1) {
            rest.remove_prefix(1);
            word += rest.front() == 'n' ? '\n' : rest.front();
        } else if (!quoted && (c == ' ' || c == '\t' || c == '\r')) {
            break;
        } else {
            word += c;
        }
    }
    return word;
}

}  // namespace

std::vector<LayoutLine> parseLayout(std::string_view text, std::vector<std::string>& problems) {
    std::vector<LayoutLine> top;
    std::vector<std::vector<LayoutLine>*> levels = {&top};  // for each depth, the list to which lines are added
    const auto problem = [&](int line, const char* what) { problems.push_back(std::to_string(line) + ": " + what); };
    std::size_t broken = std::string::npos;  // indentation of the invalid line whose children are skipped, if any
    int number = 0;
    while (!text.empty()) {
        ++number;
        const std::size_t end = text.find('\n');
        std::string_view rest = text.substr(0, end);
        text.remove_prefix(end == std::string_view::npos ? text.size() : end + 1);

        const std::size_t begin = rest.find_first_not_of(" \t\r");
        if (begin == std::string_view::npos || rest[begin] == '#') continue;
        if (begin > broken) continue;  // lines indented below an invalid line are skipped, too
        broken = begin;
        const std::size_t depth = begin / 2;
        if (begin % 2 != 0 || rest.find_first_not_of(' ') != begin || depth >= levels.size() || depth > kDeepest) {
            problem(number, "invalid indentation");
            continue;
        }
        LayoutLine line;
        line.number = number;
        bool quoted = false;
        for (std::string word = nextWord(rest, quoted); !word.empty(); word = nextWord(rest, quoted)) {
            const std::size_t equals = word.find('=');
            if (equals == std::string::npos || equals == 0)
                line.words.push_back(std::move(word));
            else
                line.properties.emplace_back(word.substr(0, equals), word.substr(equals + 1));
        }
        if (quoted) problem(number, "missing closing quote");
        if (line.words.empty()) {
            problem(number, "the line must start with a class");
            continue;
        }
        broken = std::string::npos;
        levels.resize(depth + 1);
        levels[depth]->push_back(std::move(line));
        levels.push_back(&levels[depth]->back().children);
    }
    return top;
}

}  // namespace engine
