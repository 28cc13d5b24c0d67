#pragma once
#include "engine/Image.h"
#include "sound/Samples.h"

namespace package {

/// What sounds when: time from left to right, in marks of ten seconds or a tenth of one, and above each other the
/// octaves of a tonic. Below it the loudness, in marks of 10 LUFS from 0 down to -50.
engine::Image spectrogram(const Stereo& sound, float tonic);

}  // namespace package
