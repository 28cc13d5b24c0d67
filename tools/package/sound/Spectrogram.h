#pragma once
#include "engine/Image.h"
#include "sound/Samples.h"

namespace package {

/// Draws a spectrogram, with a chart of the loudness below it. Vertical lines mark every 10 s, or every 0.1 s of a
/// short sound. Horizontal lines mark the octaves of `baseFrequency`, and in the chart every 10 LUFS from 0 down to
/// -50.
engine::Image drawSpectrogram(const Stereo& sound, float baseFrequency);

}  // namespace package
