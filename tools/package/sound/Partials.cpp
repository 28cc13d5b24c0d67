#include "sound/Partials.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <numbers>

namespace package {
namespace {

constexpr std::size_t kLanes = 8;        // number of samples that are computed in parallel
constexpr std::size_t kBlockSize = 128;  // number of samples between updates of the pitch bend
constexpr float kInaudibleLevel = 1e-4f;
constexpr float kBendTime = 0.035f;     // time constant in seconds of the pitch bend
constexpr float kFadeInTime = 0.0015f;  // in seconds; the fade-in avoids a click

/// Returns the decay factor per sample for a level that falls by 60 dB in `decayTime` seconds.
double fadeFactorOf(double decayTime) { return std::pow(0.001, 1 / (decayTime * kSampleRate)); }

/// Returns the number of samples until a fading tone becomes inaudible.
std::size_t samplesUntilSilence(float level, float decayTime) {
    return std::size_t(decayTime * kSampleRate * std::log10(std::max(level / kInaudibleLevel, 1.0f)) / 3);
}

std::size_t roundUpToBlocks(std::size_t count) { return (count / kBlockSize + 1) * kBlockSize; }

/// Adds a decaying sine wave. Its samples are the imaginary parts of a complex number that is multiplied by a constant
/// factor for each sample, which rotates and shrinks it.
void addPartial(Samples& samples, const Partial& partial, float pitchBend) {
    const double fade = fadeFactorOf(partial.decayTime);
    const double finalAngle = 2 * std::numbers::pi * partial.frequency / kSampleRate;  // in radians per sample
    const std::size_t end =
        std::min(roundUpToBlocks(samplesUntilSilence(partial.level, partial.decayTime)), samples.size());
    const std::size_t blockSize = pitchBend == 0 ? end : kBlockSize;
    std::complex<double> value = std::polar(double(partial.level), std::numbers::pi * partial.phase);
    std::array<float, kLanes> real, imaginary;
    for (std::size_t blockStart = 0; blockStart < end; blockStart += blockSize) {
        const double angle = finalAngle * (1 + pitchBend * std::exp(-double(blockStart) / (kBendTime * kSampleRate)));
        const auto factorFor = [&](std::size_t count) {
            return std::polar(std::pow(fade, count), angle * double(count));
        };
        // Start with the first `kLanes` samples. Then advance all of them by `kLanes` samples at once, so that the
        // compiler can use vector instructions.
        for (std::size_t lane = 0; lane < kLanes; ++lane) {
            const std::complex<double> laneValue = value * factorFor(lane);
            real[lane] = float(laneValue.real());
            imaginary[lane] = float(laneValue.imag());
        }
        const std::complex<float> laneFactor(factorFor(kLanes));
        const float a = laneFactor.real(), b = laneFactor.imag();
        for (std::size_t i = blockStart; i < blockStart + blockSize; i += kLanes)
            for (std::size_t lane = 0; lane < kLanes; ++lane) {
                samples[i + lane] += imaginary[lane];
                const float newReal = real[lane] * a - imaginary[lane] * b;
                imaginary[lane] = real[lane] * b + imaginary[lane] * a;
                real[lane] = newReal;
            }
        value *= factorFor(blockSize);
    }
}

void dampFrom(Samples& samples, std::size_t start, float dampingTime) {
    const float fade = float(fadeFactorOf(dampingTime));
    float level = 1;
    for (std::size_t i = start; i < samples.size(); ++i, level *= fade) samples[i] *= level;
}

}  // namespace

Samples renderPartials(const std::vector<Partial>& partials, float pitchBend, double length, float dampingTime) {
    std::size_t audibleCount = 0;
    for (const Partial& partial : partials)
        audibleCount = std::max(audibleCount, samplesUntilSilence(partial.level, partial.decayTime));
    const std::size_t dampingStart = std::size_t(length * kSampleRate);
    const std::size_t dampedCount = dampingStart + samplesUntilSilence(1, dampingTime);
    Samples samples(roundUpToBlocks(std::min(audibleCount, dampedCount)));
    for (const Partial& partial : partials) addPartial(samples, partial, pitchBend);
    const std::size_t fadeInCount = std::size_t(kFadeInTime * kSampleRate);
    for (std::size_t i = 0; i < fadeInCount; ++i) samples[i] *= float(i) / float(fadeInCount);
    dampFrom(samples, dampingStart, dampingTime);
    return samples;
}

void addPluckNoise(Samples& samples, float level, float frequency, float decayTime, Random& random) {
    const float smoothing = 1 - std::exp(-2 * std::numbers::pi_v<float> * frequency / kSampleRate);
    const float fade = float(fadeFactorOf(decayTime));
    float smoothedOnce = 0, smoothedTwice = 0;
    level /= std::sqrt(smoothing);  // keeps the loudness the same for all values of `frequency`
    // Stop after 1.5 times the decay time, when the noise has faded by 90 dB.
    const std::size_t count = std::min(samples.size(), std::size_t(decayTime * kSampleRate * 1.5f));
    for (std::size_t i = 0; i < count; ++i, level *= fade) {
        smoothedOnce += (random.next() - smoothedOnce) * smoothing;
        smoothedTwice += (smoothedOnce - smoothedTwice) * smoothing;
        samples[i] += smoothedTwice * level;
    }
}

}  // namespace package
