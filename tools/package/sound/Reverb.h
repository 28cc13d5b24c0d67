#pragma once
#include "sound/Samples.h"

namespace package {

/// Adds reverberation to a sound that is played in a loop: reverberation that lasts beyond the end wraps around to the
/// beginning. `input` is the mono signal that the hall reflects. `decayTime` is the number of seconds until the
/// reverberation has faded by 60 dB.
void addReverb(Stereo& sound, const Samples& input, float decayTime);

}  // namespace package
