// The smallest things of a score: a note, and a line of notes.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Lines.h"

namespace package {

using Range = std::pair<float, float>;  // from its beginning to its end

/// A line of a phrase, cut into bars.
struct Voice {
    std::string instrument;
    Place place;
    Range loud;  // dB
    std::vector<std::vector<std::string>> bars;
};
using Phrase = std::vector<Voice>;
Voice voiceFrom(const Line& line, const Place& place);

/// "1" is 0, and "1'" an octave above it 7; "7," is -1. Empty for what is no note.
std::optional<int> stepFrom(std::string_view name);

}  // namespace package
