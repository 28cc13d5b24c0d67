#include "sound/Partials.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <numbers>

namespace package {
namespace {

constexpr std::size_t kLanes = 8;    // number of samples that are computed in parallel
constexpr std::size_t kBlock = 128;  // number of samples after which the frequency of a bent tone is updated
constexpr float kSilence = 1e-4f;
constexpr float kBendTime = 0.035f;   // time constant in seconds with which a bent tone reaches its final frequency
constexpr float kRampTime = 0.0015f;  // duration in seconds of the fade-in that avoids a click

/// Returns the factor by which a level falls with each sample if it fades by 60 dB in `ring` seconds.
double fadeOf(double ring) { return std::pow(0.001, 1 / (ring * kRate)); }

/// Returns the number of samples until a fading tone becomes inaudible.
std::size_t samplesUntilSilence(float level, float ring) {
    return std::size_t(ring * kRate * std::log10(std::max(level / kSilence, 1.0f)) / 3);
}

std::size_t wholeBlocks(std::size_t count) { return (count / kBlock + 1) * kBlock; }

void add(Samples& samples, const Partial& partial, float bend) {
    const double fade = fadeOf(partial.ring), turn = 2 * std::numbers::pi * partial.frequency / kRate;
    const std::size_t end = std::min(wholeBlocks(samplesUntilSilence(partial.level, partial.ring)), samples.size());
    const std::size_t block = bend == 0 ? end : kBlock;
    std::complex<double> value = std::polar(double(partial.level), std::numbers::pi * partial.phase);
    std::array<float, kLanes> real, imaginary;
    for (std::size_t start = 0; start < end; start += block) {
        const double bent = turn * (1 + bend * std::exp(-double(start) / (kBendTime * kRate)));
        const auto after = [&](std::size_t count) { return std::polar(std::pow(fade, count), bent * double(count)); };
        for (std::size_t lane = 0; lane < kLanes; ++lane) {
            const std::complex<double> here = value * after(lane);
            real[lane] = float(here.real());
            imaginary[lane] = float(here.imag());
        }
        const std::complex<float> stride(after(kLanes));
        const float a = stride.real(), b = stride.imag();
        for (std::size_t at = start; at < start + block; at += kLanes)
            for (std::size_t lane = 0; lane < kLanes; ++lane) {
                samples[at + lane] += imaginary[lane];
                const float next = real[lane] * a - imaginary[lane] * b;
                imaginary[lane] = real[lane] * b + imaginary[lane] * a;
                real[lane] = next;
            }
        value *= after(block);
    }
}

void dampFrom(Samples& samples, std::size_t from, float ring) {
    const float fade = float(fadeOf(ring));
    float level = 1;
    for (std::size_t i = from; i < samples.size(); ++i, level *= fade) samples[i] *= level;
}

}  // namespace

Samples ringing(const std::vector<Partial>& partials, float bend, double length, float damp) {
    std::size_t longest = 0;
    for (const Partial& partial : partials)
        longest = std::max(longest, samplesUntilSilence(partial.level, partial.ring));
    const std::size_t end = std::size_t(length * kRate);
    Samples samples(wholeBlocks(std::min(longest, end + samplesUntilSilence(1, damp))));
    for (const Partial& partial : partials) add(samples, partial, bend);
    const std::size_t ramp = std::size_t(kRampTime * kRate);
    for (std::size_t i = 0; i < ramp; ++i) samples[i] *= float(i) / float(ramp);
    dampFrom(samples, end, damp);
    return samples;
}

void addTouch(Samples& samples, float level, float frequency, float ring, Random& random) {
    const float share = 1 - std::exp(-2 * std::numbers::pi_v<float> * frequency / kRate);
    const float fade = float(fadeOf(ring));
    float once = 0, twice = 0;
    level /= std::sqrt(share);  // keeps the loudness the same for all values of `frequency`
    const std::size_t count = std::min(samples.size(), std::size_t(ring * kRate * 1.5f));
    for (std::size_t i = 0; i < count; ++i, level *= fade) {
        once += (random.next() - once) * share;
        twice += (once - twice) * share;
        samples[i] += twice * level;
    }
}

}  // namespace package
