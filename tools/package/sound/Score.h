// Reads scores: phrases of voices, and the order in which the phrases are played.
#pragma once
#include <string>
#include <vector>

#include "Lines.h"

namespace package {

struct Note {
    int scaleStep;       // 0 is the first note of the instrument's octave, 7 the first note of the next octave
    double start, end;   // in seconds
    float volumeChange;  // in dB
};

/// All notes of one voice of an instrument, in order. An instrument that plays several voices at once has several
/// parts.
struct Part {
    std::string instrument;
    std::vector<Note> notes;
    SourceLocation location;  // first line of the part in the source file
};

/// Strong beat in a bar. Dissonant notes are most noticeable there.
struct StrongBeat {
    double time;
    std::string position;  // such as "call+heart, bar 2, beat 3"
};

struct Score {
    std::vector<Part> parts;
    std::vector<StrongBeat> strongBeats;
    double length = 0;     // in seconds
    float reverbTime = 0;  // seconds until the reverberation has faded by 60 dB
    float loudness = -20;  // in LUFS, measured over a whole piece of music or the loudest 0.4 seconds of an effect
};

/// Reads a score from a "music" or "effect" line and its child lines. Returns an empty score and reports an error if
/// the score is invalid.
Score readScore(const Line& sound, const std::string& file);

}  // namespace package
