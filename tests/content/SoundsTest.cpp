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

struct Sound {
    std::string name;
    int rate = 0;
    Stereo stereo;
    double seconds() const { return double(stereo.left.size()) / rate; }
};

Sound decoded(const std::filesystem::path& path) {
    SF_INFO info{};
    SNDFILE* const file = sf_open(path.c_str(), SFM_READ, &info);
    Sound sound{path.stem(), info.samplerate, {}};
    if (!file || info.channels != 2) return ADD_FAILURE() << path << " is not a readable stereo sound", sound;
    Samples both(std::size_t(info.frames) * 2);
    const std::size_t count = std::size_t(sf_readf_float(file, both.data(), info.frames));
    sf_close(file);
    for (Samples* const side : {&sound.stereo.left, &sound.stereo.right}) {
        side->resize(count);
        for (std::size_t i = 0; i < count; ++i) (*side)[i] = both[2 * i + (side == &sound.stereo.right)];
    }
    return sound;
}

std::vector<Sound> shipped(const std::string& folder) {
    std::vector<Sound> sounds;
    for (const auto& entry : std::filesystem::directory_iterator("../package/DLC/media/" + folder))
        sounds.push_back(decoded(entry.path()));
    EXPECT_GE(sounds.size(), 4u);
    return sounds;
}

double power(const Samples& samples) {
    return std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0);
}

/// Returns the power above 8 kHz relative to the total power, in dB. Uses four first-order high-pass filters in series,
/// because a single one would let too much of the lower frequencies through.
double sharpness(const Samples& samples, int rate) {
    const float share = 1 - std::exp(-2 * std::numbers::pi_v<float> * 8000 / float(rate));
    std::array<float, 4> low{};
    double whole = 0, high = 0;
    for (const float sample : samples) {
        float rest = sample;
        for (float& below : low) {
            below += (rest - below) * share;
            rest -= below;
        }
        whole += sample * sample;
        high += rest * rest;
    }
    return 10 * std::log10(high / whole);
}

void expectSoft(const Sound& sound) {
    for (const Samples* const side : {&sound.stereo.left, &sound.stereo.right}) {
        const auto [lowest, highest] = std::minmax_element(side->begin(), side->end());
        EXPECT_LE(std::max(-*lowest, *highest), 0.708f) << sound.name;
        EXPECT_LE(sharpness(*side, sound.rate), -25) << sound.name;
    }
}

TEST(Sounds, LoudnessMeterMatchesReferenceTone) {
    constexpr int kRate = 48000;
    Samples tone(20 * kRate);
    for (std::size_t i = 0; i < tone.size(); ++i)
        tone[i] =
            std::pow(10.0f, -23.0f / 20) * std::sin(float(i % kRate) * 2 * std::numbers::pi_v<float> * 1000 / kRate);
    EXPECT_NEAR(package::loudness({tone, tone}, kRate), -23, 0.1);
}

/// Returns the root mean square of the differences between successive samples.
double usualStep(const Samples& samples) {
    Samples steps(samples.size());
    std::adjacent_difference(samples.begin(), samples.end(), steps.begin());
    steps.front() = 0;
    return std::sqrt(power(steps) / double(steps.size()));
}

TEST(Sounds, MusicIsQuietAndLoopsSeamlessly) {
    for (const Sound& sound : shipped("music")) {
        expectSoft(sound);
        EXPECT_NEAR(package::loudness(sound.stereo, sound.rate), -20, 0.3) << sound.name;
        EXPECT_GE(sound.seconds(), 90) << sound.name;
        for (const Samples* const side : {&sound.stereo.left, &sound.stereo.right}) {
            const std::ptrdiff_t moment = sound.rate / 50;
            const Samples before(side->end() - 2 * moment, side->end() - moment);
            const Samples end(side->end() - moment, side->end()), begin(side->begin(), side->begin() + moment);
            EXPECT_LE(std::abs(begin.front() - end.back()), 5 * usualStep(end) + 5 * usualStep(begin))
                << sound.name << " clicks when the loop restarts";
            EXPECT_GE(std::min(power(end), power(begin)), power(before) / 10)
                << sound.name << " has a gap when the loop restarts";
        }
    }
}

TEST(Sounds, EffectsAreShortAndQuiet) {
    for (const Sound& sound : shipped("effect")) {
        expectSoft(sound);
        EXPECT_LE(package::loudestMoment(sound.stereo, sound.rate), -14) << sound.name;
        EXPECT_LT(sound.seconds(), sound.name == "button" ? 0.1 : 3) << sound.name;
        for (const Samples* const side : {&sound.stereo.left, &sound.stereo.right})
            EXPECT_LE(std::max(std::abs(side->front()), std::abs(side->back())), 0.003f)
                << sound.name << " clicks at its start or end";
    }
}

}  // namespace
