#pragma once
#include "sound/Samples.h"

namespace package {

/// Adds reverberation to a sound that is played in a loop: reverberation after its end continues at its beginning.
/// `input` is the mono signal that the hall reflects, and `decayTime` the time in seconds in which the reverberation
/// fades by 60 dB.
void addReverb(Stereo& sound, const Samples& input, float decayTime);

}  // namespace package
