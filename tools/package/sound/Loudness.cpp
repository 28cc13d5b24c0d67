#include "sound/Loudness.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace package {
namespace {

constexpr int kStepsPerWindow = 4;  // each step is 0.1 s long

/// Second-order (biquad) filter.
struct Filter {
    double b0, b1, b2, a1, a2;              // coefficients
    double x1 = 0, x2 = 0, y1 = 0, y2 = 0;  // the last two inputs and outputs
    double operator()(double input) {
        const double output = b0 * input + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
        x2 = std::exchange(x1, input);
        y2 = std::exchange(y1, output);
        return output;
    }
};

/// First filter of ITU-R BS.1770: boosts high frequencies, as the shape of the human head does.
Filter createHeadFilter(int sampleRate) {
    const double k = std::tan(std::numbers::pi * 1681.974450955533 / sampleRate), q = 0.7071752369554196;
    const double high = std::pow(10, 3.999843853973347 / 20), band = std::pow(high, 0.4996667741545416);
    const double a0 = 1 + k / q + k * k;
    return {(high + band * k / q + k * k) / a0, 2 * (k * k - high) / a0, (high - band * k / q + k * k) / a0,
            2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}

/// Second filter of ITU-R BS.1770: removes low frequencies, which people hardly hear.
Filter createEarFilter(int sampleRate) {
    const double k = std::tan(std::numbers::pi * 38.13547087602444 / sampleRate), q = 0.5003270373238773;
    const double a0 = 1 + k / q + k * k;
    return {1, -2, 1, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}

float loudnessOfPower(double power) { return power > 0 ? float(-0.691 + 10 * std::log10(power)) : -100; }

/// Returns the power of overlapping 0.4 s windows, one every 0.1 s.
std::vector<double> windowPowers(const Stereo& sound, int sampleRate) {
    const std::size_t samplesPerStep = std::size_t(sampleRate) / 10;
    const std::size_t stepCount = sound.left.size() / samplesPerStep + 1;
    // Pad the sound with silence at both ends, so that sounds shorter than a window can be measured, too.
    constexpr std::size_t kSilentSteps = kStepsPerWindow - 1;
    std::vector<double> stepPowers(stepCount + 2 * kSilentSteps);
    for (const Samples* const channel : {&sound.left, &sound.right}) {
        Filter headFilter = createHeadFilter(sampleRate), earFilter = createEarFilter(sampleRate);
        for (std::size_t i = 0; i < channel->size(); ++i) {
            const double filtered = earFilter(headFilter((*channel)[i]));
            stepPowers[i / samplesPerStep + kSilentSteps] += filtered * filtered / double(samplesPerStep);
        }
    }
    std::vector<double> powers;
    for (std::size_t i = 0; i + kStepsPerWindow <= stepPowers.size(); ++i)
        powers.push_back((stepPowers[i] + stepPowers[i + 1] + stepPowers[i + 2] + stepPowers[i + 3]) / kStepsPerWindow);
    return powers;
}

/// Returns the mean of all powers whose loudness exceeds `minLoudness` (in LUFS).
double meanOfLouderThan(float minLoudness, const std::vector<double>& powers) {
    double sum = 0, count = 0;
    for (const double power : powers) {
        if (loudnessOfPower(power) <= minLoudness) continue;
        sum += power;
        ++count;
    }
    return count > 0 ? sum / count : 0;
}

}  // namespace

std::vector<float> loudnessOverTime(const Stereo& sound, int sampleRate) {
    std::vector<float> loudnesses;
    for (const double power : windowPowers(sound, sampleRate)) loudnesses.push_back(loudnessOfPower(power));
    return loudnesses;
}

float maxLoudness(const Stereo& sound, int sampleRate) {
    const std::vector<double> powers = windowPowers(sound, sampleRate);
    return loudnessOfPower(*std::max_element(powers.begin(), powers.end()));
}

float loudness(const Stereo& sound, int sampleRate) {
    // As defined by ITU-R BS.1770, ignore silence first, then all parts that are more than 10 LU below the loudness of
    // the remaining sound.
    const std::vector<double> powers = windowPowers(sound, sampleRate);
    const float loudnessWithoutSilence = loudnessOfPower(meanOfLouderThan(-70, powers));
    return loudnessOfPower(meanOfLouderThan(loudnessWithoutSilence - 10, powers));
}

}  // namespace package
