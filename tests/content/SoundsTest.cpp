// Tests that the shipped sounds are neither too loud nor too shrill, that they contain no clicks, and that the music
// loops without a gap.
#include <gmock/gmock.h>
#include <sndfile.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <numbers>
#include <numeric>

#include "sound/Loudness.h"

namespace {

using package::Samples;
using package::Stereo;

// A decoded sound with one list of samples per channel. Both lists have the same length, so the
// duration is taken from the left one.
struct Sound {
    std::string name;
    int sampleRate = 0;
    Stereo stereo;
    double seconds() const { return double(stereo.left.size()) / sampleRate; }
};

// Splits the interleaved samples of a stereo file into its two channels. If the file can't be read
// or isn't stereo, the test fails but continues with a sound that has no samples.
Sound decodeSound(const std::filesystem::path& path) {
    SF_INFO info{};
    SNDFILE* const file = sf_open(path.c_str(), SFM_READ, &info);
    Sound sound{path.stem(), info.samplerate, {}};
    if (!file || info.channels != 2) {
        ADD_FAILURE() << path << " is not a readable stereo sound";
        return sound;
    }
    Samples interleaved(std::size_t(info.frames) * 2);
    // Only the frames that were really read are copied, even if the file's header announces more.
    const std::size_t count = std::size_t(sf_readf_float(file, interleaved.data(), info.frames));
    sf_close(file);
    for (std::size_t i = 0; i < count; ++i) {
        sound.stereo.left.push_back(interleaved[2 * i]);
        sound.stereo.right.push_back(interleaved[2 * i + 1]);
    }
    return sound;
}

std::vector<Sound> shippedSounds(const std::string& folder) {
    std::vector<Sound> sounds;
    for (const auto& entry : std::filesystem::directory_iterator("../package/DLC/media/" + folder))
        sounds.push_back(decodeSound(entry.path()));
    // Without this minimum, an empty folder would pass every test that loops over the sounds.
    EXPECT_GE(sounds.size(), 4u);
    return sounds;
}

// Adds up the squares of the samples without dividing by their number, so only windows of equal
// length can be compared directly. The initial value 0.0 makes the sum a double.
double power(const Samples& samples) {
    return std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0);
}

/// Returns the power above 8 kHz relative to the total power, in dB. Uses four first-order high-pass filters in series,
/// because a single one doesn't attenuate lower frequencies enough.
double sharpness(const Samples& samples, int sampleRate) {
    // The share of the remaining difference that a low-pass filter takes over with each sample. At
    // 48 kHz, it is 1 - exp(-1.047), or about 0.65.
    const float smoothing = 1 - std::exp(-2 * std::numbers::pi_v<float> * 8000 / float(sampleRate));
    std::array<float, 4> lowPasses{};
    double totalPower = 0, highPower = 0;
    for (const float sample : samples) {
        float highPass = sample;
        // Each stage subtracts its smoothed value and hands the rest to the next stage. The
        // smoothed values must persist from sample to sample.
        for (float& lowPass : lowPasses) {
            lowPass += (highPass - lowPass) * smoothing;
            highPass -= lowPass;
        }
        totalPower += sample * sample;
        highPower += highPass * highPass;
    }
    return 10 * std::log10(highPower / totalPower);
}

void expectNoHarshSound(const Sound& sound) {
    for (const Samples* const channel : {&sound.stereo.left, &sound.stereo.right}) {
        const auto [minSample, maxSample] = std::minmax_element(channel->begin(), channel->end());
        // The limit is 3 dB below full scale: 10^(-3/20) is about 0.708.
        EXPECT_LE(std::max(-*minSample, *maxSample), 0.708f) << sound.name;
        // At -25 dB, the high frequencies make up about 0.3% of the total power.
        EXPECT_LE(sharpness(*channel, sound.sampleRate), -25) << sound.name;
    }
}

TEST(Sounds, LoudnessMeterMatchesReferenceTone) {
    constexpr int kSampleRate = 48000;
    Samples tone(20 * kSampleRate);
    // A 1 kHz sine with a peak of -23 dB in both channels must be measured as -23. The modulo
    // restarts the sine each second, after exactly 1,000 periods, which keeps the float argument
    // small and precise.
    for (std::size_t i = 0; i < tone.size(); ++i)
        tone[i] = std::pow(10.0f, -23.0f / 20) *
                  std::sin(float(i % kSampleRate) * 2 * std::numbers::pi_v<float> * 1000 / kSampleRate);
    EXPECT_NEAR(package::loudness({tone, tone}, kSampleRate), -23, 0.1);
}

/// Returns the root mean square of the differences between successive samples. A much larger difference is a click.
double typicalStep(const Samples& samples) {
    Samples differences(samples.size());
    std::adjacent_difference(samples.begin(), samples.end(), differences.begin());
    // adjacent_difference copies the first sample to this place, which isn't a step between two
    // samples.
    differences.front() = 0;
    return std::sqrt(power(differences) / double(differences.size()));
}

TEST(Sounds, MusicIsQuietAndLoopsSeamlessly) {
    for (const Sound& sound : shippedSounds("music")) {
        expectNoHarshSound(sound);
        EXPECT_NEAR(package::loudness(sound.stereo, sound.sampleRate), -20, 0.3) << sound.name;
        EXPECT_GE(sound.seconds(), 90) << sound.name;
        for (const Samples* const channel : {&sound.stereo.left, &sound.stereo.right}) {
            // A window lasts a fiftieth of a second, or 960 samples at 48 kHz.
            const std::ptrdiff_t samplesPerWindow = sound.sampleRate / 50;
            const Samples secondToLastWindow(channel->end() - 2 * samplesPerWindow, channel->end() - samplesPerWindow);
            const Samples lastWindow(channel->end() - samplesPerWindow, channel->end()),
                firstWindow(channel->begin(), channel->begin() + samplesPerWindow);
            // When the music loops, the first sample follows the last one. This step may be larger
            // than usual, but only up to five times the typical steps of both windows together.
            EXPECT_LE(std::abs(firstWindow.front() - lastWindow.back()),
                      5 * typicalStep(lastWindow) + 5 * typicalStep(firstWindow))
                << sound.name << " clicks when the loop restarts";
            // Neither side of the loop point may fall below a tenth of the power just before it,
            // so a fade-out or silence at the end or the start is found.
            EXPECT_GE(std::min(power(lastWindow), power(firstWindow)), power(secondToLastWindow) / 10)
                << sound.name << " has a gap when the loop restarts";
        }
    }
}

TEST(Sounds, EffectsAreShortAndQuiet) {
    for (const Sound& sound : shippedSounds("effect")) {
        expectNoHarshSound(sound);
        EXPECT_LE(package::maxLoudness(sound.stereo, sound.sampleRate), -14) << sound.name;
        // The button sound gets a much lower limit than the other effects.
        EXPECT_LT(sound.seconds(), sound.name == "button" ? 0.1 : 3) << sound.name;
        // An effect starts from silence and ends in it, so a first or last sample far from zero
        // would be heard as a click.
        for (const Samples* const channel : {&sound.stereo.left, &sound.stereo.right})
            EXPECT_LE(std::max(std::abs(channel->front()), std::abs(channel->back())), 0.003f)
                << sound.name << " clicks at its start or end";
    }
}

}  // namespace
