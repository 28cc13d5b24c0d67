#pragma once
#include "sound/Samples.h"

namespace package {

/// Adds reverberation to a sound that is played in a loop: reverberation after its end continues at its beginning.
/// `sent` is the mono signal that the hall reflects, and `ring` the time in seconds in which the reverberation fades by
/// 60 dB.
void addHall(Stereo& sound, const Samples& sent, float ring);

}  // namespace package
