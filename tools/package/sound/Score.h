// A score as it is written: phrases of voices, and the order in which they are played.
#pragma once
#include <string>
#include <vector>

#include "Lines.h"

namespace package {

struct Note {
    int step;           // 0 is the first of the instrument's own octave, 7 the one above
    double start, end;  // seconds
    float loud;         // dB
};

/// What one instrument plays from the beginning to the end, in order. It can have several parts at once.
struct Part {
    std::string instrument;
    std::vector<Note> notes;
    Place place;  // of its first line
};

/// Where notes are heard best, and should agree.
struct StrongBeat {
    double time;
    std::string place;  // "call+heart, bar 2, beat 3"
};

struct Score {
    std::vector<Part> parts;
    std::vector<StrongBeat> strongBeats;
    double length = 0;  // seconds
    float hall = 0;     // seconds in which its echo fades by 60 dB
    float loud = -20;   // LUFS: of all of a piece of music, or of an effect's loudest 0.4 seconds
};

/// From a line "music" or "effect" and what stands under it. Empty when it cannot be played, which is reported.
Score readScore(const Line& sound, const std::string& file);

}  // namespace package
