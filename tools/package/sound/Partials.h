// Synthesizes the sound of plucked and struck instruments: a sum of sine waves that fade at different speeds.
#pragma once
#include "sound/Samples.h"

namespace package {

struct Partial {
    float frequency;
    float level;
    float decayTime;  // seconds until it has faded by 60 dB
    float phase;      // phase at the start, in half turns
};

/// Returns the sum of the partials. `pitchBend` raises all frequencies at the start of the note, as on a drum; 0.1
/// means 10% higher. The note is damped after `length` seconds and then fades by 60 dB in `dampingTime` seconds.
Samples renderPartials(const std::vector<Partial>& partials, float pitchBend, double length, float dampingTime);

/// Adds noise below `frequency` that fades by 60 dB in `decayTime` seconds: the sound of a finger or stick touching the
/// instrument.
void addPluckNoise(Samples& samples, float level, float frequency, float decayTime, Random& random);

}  // namespace package
