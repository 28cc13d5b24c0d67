// How loud a sound is heard to be, after ITU-R BS.1770, in LUFS.
#pragma once
#include "sound/Samples.h"

namespace package {

/// Of each 0.4 s, a tenth of a second apart. Before and after the sound is silence.
std::vector<float> loudnessOverTime(const Stereo& sound, int rate);
float loudestMoment(const Stereo& sound, int rate);
/// Of the whole, without its silence.
float loudness(const Stereo& sound, int rate);

}  // namespace package
