#include "sound/Reverb.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

#include "sound/Fourier.h"

namespace package {
namespace {

/// Generates the impulse response of a hall: noise that fades out, high frequencies first. The real parts are the left
/// channel and the imaginary parts the right one, so that a single convolution computes both channels.
Spectrum createImpulseResponse(float decayTime) {
    constexpr std::size_t kFirstReflection = kSampleRate / 60;  // samples until the first reflection
    constexpr std::size_t kFadeIn = kSampleRate / 100;  // samples until the reflections reach their full strength
    Spectrum response(kFirstReflection + std::size_t(decayTime * kSampleRate));
    Random random(7);
    std::complex<float> withoutHigh = 0, onlyLow = 0;
    float energy = 0;
    for (std::size_t i = kFirstReflection; i < response.size(); ++i) {
        const float time = float(i - kFirstReflection) / kSampleRate;
        const float cutoffFrequency = 1200 + 4500 * std::exp(-4 * time / decayTime);
        const float smoothing = 1 - std::exp(-2 * std::numbers::pi_v<float> * cutoffFrequency / kSampleRate);
        const float left = random.next();
        withoutHigh += (std::complex<float>(left, random.next()) - withoutHigh) * smoothing;
        onlyLow += (withoutHigh - onlyLow) * 0.035f;  // frequencies below 180 hertz would only boom, so remove them
        response[i] = (withoutHigh - onlyLow) * std::exp(-6.9f * time / decayTime) *
                      std::min(1.0f, float(i - kFirstReflection) / kFadeIn);
        energy += std::norm(response[i]) / 2;
    }
    // Scale the energy with the length of the reverberation, so that longer reverberation is also louder.
    for (auto& value : response) value *= std::sqrt(0.5f * decayTime / energy);
    return response;
}

}  // namespace

void addReverb(Stereo& sound, const Samples& input, float decayTime) {
    // Convolve the input with the impulse response, one block at a time.
    Spectrum response = createImpulseResponse(decayTime);
    const std::size_t responseLength = response.size();
    const Fourier fourier(std::bit_ceil(4 * responseLength));
    const std::size_t blockSize = fourier.size() - responseLength;
    response.resize(fourier.size());
    fourier.transform(response);
    for (std::size_t blockStart = 0; blockStart < input.size(); blockStart += blockSize) {
        Spectrum block(fourier.size());
        const std::size_t blockEnd = std::min(blockStart + blockSize, input.size());
        for (std::size_t i = blockStart; i < blockEnd; ++i) block[i - blockStart] = input[i];
        fourier.transform(block);
        for (std::size_t i = 0; i < block.size(); ++i) block[i] = product(block[i], response[i]);
        fourier.transformBack(block);
        std::size_t position = blockStart;
        for (const std::complex<float> value : block) {
            sound.left[position] += value.real();
            sound.right[position] += value.imag();
            if (++position == input.size()) position = 0;
        }
    }
}

}  // namespace package
