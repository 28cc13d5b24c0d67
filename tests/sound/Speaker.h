// Helpers that record the game's sound without a sound card, faster than real time.
#pragma once
#include <sndfile.h>

#define AL_ALEXT_PROTOTYPES
#include <AL/alext.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <numbers>
#include <vector>

#include "engine/Audio.h"
#include "engine/sound/SoundCard.h"

/// Recorded samples of the left channel.
class Sound : public std::vector<float> {
public:
    static constexpr int kRate = 44100;

    /// Returns the part between two points in time, in seconds.
    Sound excerpt(double from, double to) const {
        Sound samples;
        samples.assign(begin() + long(from * kRate), begin() + long(to * kRate));
        return samples;
    }
    void add(const Sound& other) { insert(end(), other.begin(), other.end()); }
    float peak() const {
        float maximum = 0;
        for (const float value : *this) maximum = std::max(maximum, std::abs(value));
        return maximum;
    }
    /// Returns the amplitude of a tone in the recording. `pitch` is its frequency in Hz.
    double amplitudeOf(double pitch) const {
        double cosineSum = 0, sineSum = 0;
        for (std::size_t i = 0; i < size(); ++i) {
            const double angle = 2 * std::numbers::pi * pitch * double(i) / kRate;
            cosineSum += (*this)[i] * std::cos(angle);
            sineSum += (*this)[i] * std::sin(angle);
        }
        return 2 * std::hypot(cosineSum, sineSum) / double(size());
    }
    /// Returns the largest second difference of the samples. A click causes a high value, while a clean tone reaches at
    /// most amplitude * (2 pi * pitch / rate)^2.
    float clickStrength() const {
        float maximum = 0;
        for (std::size_t i = 2; i < size(); ++i) {
            const float secondDifference = (*this)[i] - 2 * (*this)[i - 1] + (*this)[i - 2];
            maximum = std::max(maximum, std::abs(secondDifference));
        }
        return maximum;
    }
};

/// Replaces the sound card with a loopback device, and records what the game plays.
class Speaker {
public:
    Speaker() {
        engine::Audio::instance().setOutput([this](const auto& task) { task(card_); });
    }
    ~Speaker() { engine::Audio::instance().setOutput(nullptr); }

    Sound recordSound(double seconds) {
        constexpr int kSamplesPerStep = Sound::kRate / 100;
        Sound leftChannel;
        float stereoSamples[kSamplesPerStep * 2];
        while (leftChannel.size() < std::size_t(seconds * Sound::kRate)) {
            card_.advance(0.01f);
            alcRenderSamplesSOFT(device_, stereoSamples, kSamplesPerStep);
            for (int i = 0; i < kSamplesPerStep; ++i) leftChannel.push_back(stereoSamples[2 * i]);
        }
        return leftChannel;
    }

private:
    /// Selects the null driver before opening the device. Otherwise the sound library would connect to the machine's
    /// sound server and start a thread for it.
    static ALCdevice* openWithoutServer() {
        setenv("ALSOFT_DRIVERS", "null", true);
        return alcLoopbackOpenDeviceSOFT(nullptr);
    }

    ALCdevice* const device_ = openWithoutServer();
    engine::SoundCard card_{
        device_,
        {ALC_FREQUENCY, Sound::kRate, ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT}};
};

/// Writes an MP3 file with these tones, one after the other. Each tone lasts for the given number of seconds.
inline void writeTones(const std::filesystem::path& path, const std::vector<double>& pitches, double seconds,
                       double amplitude = 0.5, int channels = 2) {
    std::filesystem::create_directories(path.parent_path());
    SF_INFO info{.frames = 0,
                 .samplerate = Sound::kRate,
                 .channels = channels,
                 .format = SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III,
                 .sections = 0,
                 .seekable = 0};
    SNDFILE* const file = sf_open(path.c_str(), SFM_WRITE, &info);
    int bitRateMode = SF_BITRATE_MODE_VARIABLE;
    sf_command(file, SFC_SET_BITRATE_MODE, &bitRateMode, sizeof bitRateMode);
    std::vector<float> samples;
    for (const double pitch : pitches)
        for (int i = 0; i < int(seconds * Sound::kRate); ++i)
            samples.insert(samples.end(), std::size_t(channels),
                           float(amplitude * std::sin(2 * std::numbers::pi * pitch * i / Sound::kRate)));
    sf_write_float(file, samples.data(), sf_count_t(samples.size()));
    sf_close(file);
}
inline void writeTone(const std::filesystem::path& path, double pitch, double seconds, double amplitude = 0.5,
                      int channels = 2) {
    writeTones(path, {pitch}, seconds, amplitude, channels);
}
