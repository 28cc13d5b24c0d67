#include "sound/Hall.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

#include "sound/Fourier.h"

namespace package {
namespace {

/// Generates the impulse response of a hall: noise that fades out, high frequencies first. The real parts are the left
/// channel and the imaginary parts the right one, so that a single convolution computes both channels.
Spectrum answer(float ring) {
    constexpr std::size_t kWay = kRate / 60;    // samples until the first reflection
    constexpr std::size_t kRise = kRate / 100;  // samples until the reflections reach their full strength
    Spectrum clap(kWay + std::size_t(ring * kRate));
    Random random(7);
    std::complex<float> high = 0, low = 0;
    float energy = 0;
    for (std::size_t i = kWay; i < clap.size(); ++i) {
        const float time = float(i - kWay) / kRate;
        const float cutoff = 1200 + 4500 * std::exp(-4 * time / ring);
        const float share = 1 - std::exp(-2 * std::numbers::pi_v<float> * cutoff / kRate);
        const float left = random.next();
        high += (std::complex<float>(left, random.next()) - high) * share;
        low += (high - low) * 0.035f;  // removes frequencies below 180 hertz, which would only boom
        clap[i] = (high - low) * std::exp(-6.9f * time / ring) * std::min(1.0f, float(i - kWay) / kRise);
        energy += std::norm(clap[i]) / 2;
    }
    // Scale the energy with the length of the reverberation, so that longer reverberation is also louder.
    for (auto& value : clap) value *= std::sqrt(0.5f * ring / energy);
    return clap;
}

}  // namespace

void addHall(Stereo& sound, const Samples& sent, float ring) {
    Spectrum hall = answer(ring);
    const std::size_t length = hall.size();
    const Fourier fourier(std::bit_ceil(4 * length));
    const std::size_t step = fourier.size() - length;
    hall.resize(fourier.size());
    fourier.forward(hall);
    for (std::size_t start = 0; start < sent.size(); start += step) {
        Spectrum piece(fourier.size());
        for (std::size_t i = start; i < std::min(start + step, sent.size()); ++i) piece[i - start] = sent[i];
        fourier.forward(piece);
        for (std::size_t i = 0; i < piece.size(); ++i) piece[i] = product(piece[i], hall[i]);
        fourier.back(piece);
        std::size_t at = start;
        for (const std::complex<float> value : piece) {
            sound.left[at] += value.real();
            sound.right[at] += value.imag();
            if (++at == sent.size()) at = 0;
        }
    }
}

}  // namespace package
