// The voices of a musical score, and the notes in them.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Lines.h"

namespace package {

using Range = std::pair<float, float>;  // value at the start, value at the end

/// Line of a phrase: an instrument and its notes, divided into bars.
struct Voice {
    std::string instrument;
    SourceLocation location;
    Range volumeChange;                          // in dB
    std::vector<std::vector<std::string>> bars;  // notes of each bar; "3/2" is two notes in the time of one
};
using Phrase = std::vector<Voice>;
Voice readVoice(const Line& line, const SourceLocation& location);

/// Converts a note to its position in the scale: "1" is 0, "1'" is 7 (an octave higher), and "7," is -1. Returns an
/// empty optional if the text isn't a note.
std::optional<int> parseScaleStep(std::string_view note);

}  // namespace package
