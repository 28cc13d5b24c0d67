// What is plucked or struck: a sum of sines that fade, each at its own pace.
#pragma once
#include "sound/Samples.h"

namespace package {

struct Partial {
    float frequency;
    float level;
    float ring;   // seconds in which it fades by 60 dB
    float phase;  // half turns, at the beginning
};

/// `bend`: the share by which all begin higher than they end, as a skin's do. A note that ends after `length` seconds
/// is damped, and fades by 60 dB in `damp` more.
Samples ringing(const std::vector<Partial>& partials, float bend, double length, float damp);

/// Noise below a frequency, fading by 60 dB in `ring` seconds: the touch of a finger, the breath of a blow.
void addTouch(Samples& samples, float level, float frequency, float ring, Random& random);

}  // namespace package
