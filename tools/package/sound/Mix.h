// From a score to what is heard.
#pragma once
#include <map>
#include <string>

#include "sound/Instruments.h"
#include "sound/Score.h"

namespace package {

/// The instruments, and the scale that they all share.
struct Orchestra {
    std::map<std::string, InstrumentPtr, std::less<>> instruments;
    std::vector<int> scale;  // semitones of its steps above the first
    float tonic = 0;         // hertz, of octave 0

    /// Above the tonic. `step` counts from the first of an octave.
    int semitones(int step, int octave) const;
    float frequency(int step, int octave) const;
};

/// Its end rings into its beginning, and the file begins a moment before the first note.
Stereo mixMusic(const Score& score, const Orchestra& orchestra);
/// Ends when nothing is heard any more.
Stereo mixEffect(const Score& score, const Orchestra& orchestra);

}  // namespace package
