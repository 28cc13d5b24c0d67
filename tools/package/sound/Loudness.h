// Measures the perceived loudness of sounds, in LUFS, as defined by ITU-R BS.1770.
#pragma once
#include "sound/Samples.h"

namespace package {

/// Returns the loudness of each 0.4 s window. A new window starts every 0.1 s. The first one starts 0.3 s before the
/// sound.
std::vector<float> loudnessOverTime(const Stereo& sound, int sampleRate);
float maxLoudness(const Stereo& sound, int sampleRate);
/// Returns the loudness of the whole sound. Silent parts are ignored.
float loudness(const Stereo& sound, int sampleRate);

}  // namespace package
