// Synthesizes the sound of plucked and struck instruments: a sum of sine waves that fade at different speeds.
#pragma once
#include "sound/Samples.h"

namespace package {

struct Partial {
    float frequency;
    float level;
    float ring;   // time in seconds in which it fades by 60 dB
    float phase;  // phase at the start, in half turns
};

/// Returns the sum of the partials. `bend` is the relative amount by which all frequencies are too high at the start,
/// as those of a drum are. The note is damped after `length` seconds and then fades by 60 dB in `damp` seconds.
Samples ringing(const std::vector<Partial>& partials, float bend, double length, float damp);

/// Adds noise below `frequency` that fades by 60 dB in `ring` seconds: the sound of a finger or stick that touches the
/// instrument.
void addTouch(Samples& samples, float level, float frequency, float ring, Random& random);

}  // namespace package
