#include "sound/Voice.h"

#include <algorithm>

#include "Reader.h"

namespace package {

Voice readVoice(const Line& line, const SourceLocation& location) {
    Reader reader(line, location);
    const std::vector<std::string> emptyBar;
    Voice voice{line.words.front(), location, reader.range("loud", 0), {emptyBar}};
    for (auto word = line.words.begin() + 1; word != line.words.end(); ++word)
        if (*word == "|")
            voice.bars.emplace_back();
        else
            voice.bars.back().push_back(*word);
    const bool hasEmptyBar =
        std::any_of(voice.bars.begin(), voice.bars.end(), [](const auto& bar) { return bar.empty(); });
    if (hasEmptyBar) reader.reportErrorHere("empty bar");
    reader.reportUnknownProperties();
    return voice;
}

std::optional<int> parseScaleStep(std::string_view note) {
    if (note.empty() || note[0] < '1' || note[0] > '7') return std::nullopt;
    int step = note[0] - '1';
    for (const char octaveMark : note.substr(1)) {
        if (octaveMark != '\'' && octaveMark != ',') return std::nullopt;
        step += octaveMark == ',' ? -7 : 7;
    }
    return step;
}

}  // namespace package
