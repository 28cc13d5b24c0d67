// Renders scores to samples.
#pragma once
#include <map>
#include <string>

#include "sound/Instruments.h"
#include "sound/Score.h"

namespace package {

/// The instruments, and the musical scale that all of them use.
struct Orchestra {
    std::map<std::string, InstrumentPtr, std::less<>> instruments;
    std::vector<int> scale;   // semitones between the first note of the scale and each of its notes
    float baseFrequency = 0;  // in hertz, of the scale's first note in octave 0

    /// Returns the number of semitones between a note and the scale's first note in octave 0. `scaleStep` is the
    /// position of the note in the scale, counted from the first note of `octave`.
    int semitonesOf(int scaleStep, int octave) const;
    float frequencyOf(int scaleStep, int octave) const;
};

/// Renders music that is played in a loop: the reverberation of its end is mixed into its start. The first note starts
/// shortly after the beginning.
Stereo mixMusic(const Score& score, const Orchestra& orchestra);
/// Renders a sound effect. It ends when its reverberation has become inaudible.
Stereo mixEffect(const Score& score, const Orchestra& orchestra);

}  // namespace package
