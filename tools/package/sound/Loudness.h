// Measures the perceived loudness of sounds, in LUFS, as defined by ITU-R BS.1770.
#pragma once
#include "sound/Samples.h"

namespace package {

/// Returns the loudness of overlapping 0.4 s windows, one every 0.1 s. Pads the sound with 0.3 s of silence at both
/// ends, so that sounds shorter than a window can be measured, too.
std::vector<float> loudnessOverTime(const Stereo& sound, int sampleRate);
float maxLoudness(const Stereo& sound, int sampleRate);
/// Returns the loudness of the whole sound. Silent parts are ignored.
float loudness(const Stereo& sound, int sampleRate);

}  // namespace package
