#include "sound/Spectrogram.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "sound/Fourier.h"
#include "sound/Loudness.h"

namespace package {
namespace {

constexpr int kWidth = 1500, kHeight = 480, kLoudnessHeight = 150, kOctaves = 8;
constexpr float kQuietest = -50;  // in LUFS, at the bottom of the loudness chart

struct Color {
    float red, green, blue;
};
constexpr Color kScale[] = {{8, 8, 24}, {40, 24, 110}, {170, 40, 120}, {250, 140, 50}, {255, 250, 200}};

class Picture {
public:
    Picture() { image_.pixels.resize(std::size_t(4) * image_.width * image_.height, 255); }
    /// Sets a pixel to a colour between dark (0) and bright (1).
    void set(int x, int y, float bright) {
        const float at = std::clamp(bright, 0.0f, 0.999f) * float(std::size(kScale) - 1);
        const Color& from = kScale[int(at)];
        const Color& to = kScale[int(at) + 1];
        const float part = at - std::floor(at);
        std::uint8_t* const pixel = &image_.pixels[4 * (std::size_t(y) * image_.width + x)];
        pixel[0] = std::uint8_t(std::lerp(from.red, to.red, part));
        pixel[1] = std::uint8_t(std::lerp(from.green, to.green, part));
        pixel[2] = std::uint8_t(std::lerp(from.blue, to.blue, part));
    }
    /// Lightens a pixel that belongs to a translucent line.
    void mark(int x, int y) {
        for (int c = 0; c < 3; ++c) {
            std::uint8_t& value = image_.pixels[4 * (std::size_t(y) * image_.width + x) + c];
            value = std::uint8_t(value + (255 - value) / 4);
        }
    }
    engine::Image take() { return std::move(image_); }

private:
    engine::Image image_{kWidth, kHeight + kLoudnessHeight, {}};
};

/// Returns the level of each frequency around the sample `middle`, in dB.
std::vector<float> spectrumAt(const Stereo& sound, std::size_t middle, const Fourier& fourier) {
    const std::size_t size = fourier.size();
    Spectrum values(size);
    for (std::size_t i = 0; i < size; ++i) {
        const std::size_t at = middle + i - size / 2;  // a position before the start wraps around to a huge number
        if (at >= sound.left.size()) continue;
        const float window = 0.5f - 0.5f * std::cos(2 * std::numbers::pi_v<float> * float(i) / float(size));
        values[i] = (sound.left[at] + sound.right[at]) * window / float(size) * 2.0f;
    }
    fourier.forward(values);
    std::vector<float> result;
    for (std::size_t i = 0; i < size / 2; ++i) result.push_back(20 * std::log10(std::abs(values[i]) + 1e-9f));
    return result;
}

}  // namespace

engine::Image spectrogram(const Stereo& sound, float tonic) {
    Picture picture;
    const std::size_t count = sound.left.size();
    const bool isShort = count < 10 * kRate;
    const Fourier fourier(isShort ? 2048 : 8192);
    const std::vector<float> loudness = loudnessOverTime(sound, kRate);
    const auto heightOf = [](float loud) {
        return kHeight + int((kLoudnessHeight - 1) * std::min(loud / kQuietest, 1.0f));
    };
    for (int x = 0; x < kWidth; ++x) {
        const std::size_t middle = count * std::size_t(x) / kWidth;
        const std::vector<float> levels = spectrumAt(sound, middle, fourier);
        for (int y = 0; y < kHeight; ++y) {
            const float frequency = tonic * std::exp2(float(kHeight - 1 - y) * kOctaves / kHeight);
            const float bin = frequency * float(fourier.size()) / kRate;
            const std::size_t below = std::min(std::size_t(bin), levels.size() - 2);
            const float level = std::lerp(levels[below], levels[below + 1], std::min(bin - float(below), 1.0f));
            picture.set(x, y, (level + 95) / 75);
        }
        const std::size_t moment = std::min(loudness.size() * std::size_t(x) / kWidth, loudness.size() - 1);
        for (int y = kHeight; y < kHeight + kLoudnessHeight; ++y)
            picture.set(x, y, y >= heightOf(std::min(loudness[moment], 0.0f)) ? 0.6f : 0);
    }
    for (int x = 0; x < kWidth; ++x) {
        for (int octave = 1; octave <= kOctaves; ++octave) picture.mark(x, kHeight - octave * kHeight / kOctaves);
        for (float loud = 0; loud >= kQuietest; loud -= 10) picture.mark(x, heightOf(loud));
    }
    for (std::size_t mark = 0; mark < count; mark += isShort ? kRate / 10 : 10 * kRate)
        for (int y = 0; y < kHeight + kLoudnessHeight; ++y) picture.mark(int(mark * kWidth / count), y);
    return picture.take();
}

}  // namespace package
