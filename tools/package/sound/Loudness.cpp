#include "sound/Loudness.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace package {
namespace {

constexpr int kSteps = 4;  // number of 0.1 s steps in each measured window

/// Second-order filter.
struct Filter {
    double b0, b1, b2, a1, a2;
    double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    double operator()(double x) {
        const double y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
        x2 = std::exchange(x1, x);
        y2 = std::exchange(y1, y);
        return y;
    }
};

/// First filter of ITU-R BS.1770: boosts high frequencies, as the shape of the human head does.
Filter headFilter(int rate) {
    const double k = std::tan(std::numbers::pi * 1681.974450955533 / rate), q = 0.7071752369554196;
    const double high = std::pow(10, 3.999843853973347 / 20), band = std::pow(high, 0.4996667741545416);
    const double a0 = 1 + k / q + k * k;
    return {(high + band * k / q + k * k) / a0, 2 * (k * k - high) / a0, (high - band * k / q + k * k) / a0,
            2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}

/// Second filter of ITU-R BS.1770: removes low frequencies, which people hardly hear.
Filter earFilter(int rate) {
    const double k = std::tan(std::numbers::pi * 38.13547087602444 / rate), q = 0.5003270373238773;
    const double a0 = 1 + k / q + k * k;
    return {1, -2, 1, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}

float decibels(double power) { return power > 0 ? float(-0.691 + 10 * std::log10(power)) : -100; }

/// Returns the power of each window of 0.4 s. A new window starts every 0.1 s.
std::vector<double> powers(const Stereo& sound, int rate) {
    const std::size_t step = std::size_t(rate) / 10, count = sound.left.size() / step + 1;
    std::vector<double> steps(count + 2 * (kSteps - 1));
    for (const Samples* const side : {&sound.left, &sound.right}) {
        Filter head = headFilter(rate), ear = earFilter(rate);
        for (std::size_t i = 0; i < side->size(); ++i) {
            const double heard = ear(head((*side)[i]));
            steps[i / step + kSteps - 1] += heard * heard / double(step);
        }
    }
    std::vector<double> result;
    for (std::size_t i = 0; i + kSteps <= steps.size(); ++i)
        result.push_back((steps[i] + steps[i + 1] + steps[i + 2] + steps[i + 3]) / kSteps);
    return result;
}

/// Returns the mean of all powers whose loudness exceeds `gate` (in LUFS).
double meanAbove(const std::vector<double>& powers, float gate) {
    double sum = 0, count = 0;
    for (const double power : powers)
        if (decibels(power) > gate) sum += power, ++count;
    return count > 0 ? sum / count : 0;
}

}  // namespace

std::vector<float> loudnessOverTime(const Stereo& sound, int rate) {
    std::vector<float> result;
    for (const double power : powers(sound, rate)) result.push_back(decibels(power));
    return result;
}

float loudestMoment(const Stereo& sound, int rate) {
    const std::vector<double> all = powers(sound, rate);
    return decibels(*std::max_element(all.begin(), all.end()));
}

float loudness(const Stereo& sound, int rate) {
    const std::vector<double> all = powers(sound, rate);
    return decibels(meanAbove(all, decibels(meanAbove(all, -70)) - 10));
}

}  // namespace package
