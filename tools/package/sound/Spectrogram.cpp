#include "sound/Spectrogram.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "sound/Fourier.h"
#include "sound/Loudness.h"

namespace package {
namespace {

constexpr int kWidth = 1500, kSpectrumHeight = 480, kLoudnessHeight = 150;
constexpr int kOctaves = 8;
constexpr float kMinLoudness = -50;  // in LUFS, at the bottom of the loudness chart

struct Color {
    float red, green, blue;
};
constexpr Color kColors[] = {{8, 8, 24}, {40, 24, 110}, {170, 40, 120}, {250, 140, 50}, {255, 250, 200}};

class Picture {
public:
    Picture() { image_.pixels.resize(std::size_t(4) * image_.width * image_.height, 255); }
    /// Sets a pixel to the gradient colour for `brightness`, from 0 (dark) to 1 (bright).
    void setPixel(int x, int y, float brightness) {
        const float colorPosition = std::clamp(brightness, 0.0f, 0.999f) * float(std::size(kColors) - 1);
        const Color& darker = kColors[int(colorPosition)];
        const Color& brighter = kColors[int(colorPosition) + 1];
        const float fraction = colorPosition - std::floor(colorPosition);
        std::uint8_t* const pixel = &image_.pixels[4 * (std::size_t(y) * image_.width + x)];
        pixel[0] = std::uint8_t(std::lerp(darker.red, brighter.red, fraction));
        pixel[1] = std::uint8_t(std::lerp(darker.green, brighter.green, fraction));
        pixel[2] = std::uint8_t(std::lerp(darker.blue, brighter.blue, fraction));
    }
    /// Makes a pixel slightly brighter. Grid lines are drawn this way, so that the spectrogram shows through them.
    void lightenPixel(int x, int y) {
        for (int channel = 0; channel < 3; ++channel) {
            std::uint8_t& value = image_.pixels[4 * (std::size_t(y) * image_.width + x) + channel];
            value = std::uint8_t(value + (255 - value) / 4);
        }
    }
    engine::Image takeImage() { return std::move(image_); }

private:
    engine::Image image_{kWidth, kSpectrumHeight + kLoudnessHeight, {}};
};

/// Returns the level of each frequency around the sample `center`, in dB.
std::vector<float> spectrumAt(const Stereo& sound, std::size_t center, const Fourier& fourier) {
    const std::size_t size = fourier.size();
    Spectrum values(size);
    for (std::size_t i = 0; i < size; ++i) {
        const std::size_t position = center + i - size / 2;  // wraps to a huge value before the start of the sound
        if (position >= sound.left.size()) continue;
        const float window = 0.5f - 0.5f * std::cos(2 * std::numbers::pi_v<float> * float(i) / float(size));
        values[i] = (sound.left[position] + sound.right[position]) * window / float(size) * 2.0f;
    }
    fourier.transform(values);
    std::vector<float> levels;
    for (std::size_t i = 0; i < size / 2; ++i) levels.push_back(20 * std::log10(std::abs(values[i]) + 1e-9f));
    return levels;
}

}  // namespace

engine::Image drawSpectrogram(const Stereo& sound, float baseFrequency) {
    Picture picture;
    const std::size_t sampleCount = sound.left.size();
    const bool isShort = sampleCount < 10 * kSampleRate;
    const Fourier fourier(isShort ? 2048 : 8192);
    const std::vector<float> loudnesses = loudnessOverTime(sound, kSampleRate);
    const auto chartY = [](float loudness) {
        return kSpectrumHeight + int((kLoudnessHeight - 1) * std::min(loudness / kMinLoudness, 1.0f));
    };
    for (int x = 0; x < kWidth; ++x) {
        const std::size_t centerSample = sampleCount * std::size_t(x) / kWidth;
        const std::vector<float> levels = spectrumAt(sound, centerSample, fourier);
        for (int y = 0; y < kSpectrumHeight; ++y) {
            const float frequency =
                baseFrequency * std::exp2(float(kSpectrumHeight - 1 - y) * kOctaves / kSpectrumHeight);
            const float levelPosition = frequency * float(fourier.size()) / kSampleRate;
            const std::size_t i = std::min(std::size_t(levelPosition), levels.size() - 2);
            const float level = std::lerp(levels[i], levels[i + 1], std::min(levelPosition - float(i), 1.0f));
            picture.setPixel(x, y, (level + 95) / 75);  // -95 dB is dark, -20 dB bright
        }
        const std::size_t windowIndex = std::min(loudnesses.size() * std::size_t(x) / kWidth, loudnesses.size() - 1);
        const int barTop = chartY(std::min(loudnesses[windowIndex], 0.0f));
        for (int y = kSpectrumHeight; y < kSpectrumHeight + kLoudnessHeight; ++y)
            picture.setPixel(x, y, y >= barTop ? 0.6f : 0);
    }
    for (int x = 0; x < kWidth; ++x) {
        for (int octave = 1; octave <= kOctaves; ++octave)
            picture.lightenPixel(x, kSpectrumHeight - octave * kSpectrumHeight / kOctaves);
        for (float loudness = 0; loudness >= kMinLoudness; loudness -= 10) picture.lightenPixel(x, chartY(loudness));
    }
    const std::size_t samplesPerLine = isShort ? kSampleRate / 10 : 10 * kSampleRate;
    for (std::size_t sample = 0; sample < sampleCount; sample += samplesPerLine)
        for (int y = 0; y < kSpectrumHeight + kLoudnessHeight; ++y)
            picture.lightenPixel(int(sample * kWidth / sampleCount), y);
    return picture.takeImage();
}

}  // namespace package
