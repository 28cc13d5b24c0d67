#include "sound/Voice.h"

#include <algorithm>

#include "Reader.h"

namespace package {

Voice voiceFrom(const Line& line, const SourceLocation& location) {
    Reader reader(line, location);
    Voice voice{line.words.front(), location, reader.range("loud", 0), {{}}};
    for (auto word = line.words.begin() + 1; word != line.words.end(); ++word)
        if (*word == "|")
            voice.bars.emplace_back();
        else
            voice.bars.back().push_back(*word);
    if (std::any_of(voice.bars.begin(), voice.bars.end(), [](const auto& bar) { return bar.empty(); }))
        reader.complain("empty bar");
    reader.reportUnused();
    return voice;
}

std::optional<int> stepFrom(std::string_view name) {
    if (name.empty() || name[0] < '1' || name[0] > '7') return std::nullopt;
    int step = name[0] - '1';
    for (const char mark : name.substr(1)) {
        if (mark != '\'' && mark != ',') return std::nullopt;
        step += mark == ',' ? -7 : 7;
    }
    return step;
}

}  // namespace package
