#pragma once
#include "sound/Samples.h"

namespace package {

/// Adds how a hall answers to what is sent into it. The end answers into the beginning.
/// `ring`: seconds in which the answer fades by 60 dB.
void addHall(Stereo& sound, const Samples& sent, float ring);

}  // namespace package
