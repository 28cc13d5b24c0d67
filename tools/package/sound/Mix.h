// Renders scores to audio samples.
#pragma once
#include <map>
#include <string>

#include "sound/Instruments.h"
#include "sound/Score.h"

namespace package {

/// The instruments, and the musical scale that all of them use.
struct Orchestra {
    std::map<std::string, InstrumentPtr, std::less<>> instruments;
    std::vector<int> scale;   // offset of each note from the first one, in semitones
    float baseFrequency = 0;  // in hertz, of the scale's first note in octave 0

    /// Returns the number of semitones between a note and the scale's first note in octave 0. `scaleStep` is the
    /// zero-based position of the note in the scale, starting at the first note of `octave`.
    int semitonesOf(int scaleStep, int octave) const;
    float frequencyOf(int scaleStep, int octave) const;
};

/// Renders music for looped playback: sound that lasts beyond the end is mixed into the start. The first note starts
/// shortly after the beginning, which prevents a click when the loop restarts.
Stereo mixMusic(const Score& score, const Orchestra& orchestra);
/// Renders a sound effect. It ends when its reverberation has become inaudible.
Stereo mixEffect(const Score& score, const Orchestra& orchestra);

}  // namespace package
