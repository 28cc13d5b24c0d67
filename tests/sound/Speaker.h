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

    Sound part(double from, double to) const {
        Sound result;
        result.assign(begin() + long(from * kRate), begin() + long(to * kRate));
        return result;
    }
    void add(const Sound& next) { insert(end(), next.begin(), next.end()); }
    float peak() const {
        float result = 0;
        for (const float value : *this) result = std::max(result, std::abs(value));
        return result;
    }
    /// Returns the amplitude of a tone in the recording. `pitch` is its frequency in Hz.
    double tone(double pitch) const {
        double x = 0, y = 0;
        for (std::size_t i = 0; i < size(); ++i) {
            const double angle = 2 * std::numbers::pi * pitch * double(i) / kRate;
            x += (*this)[i] * std::cos(angle);
            y += (*this)[i] * std::sin(angle);
        }
        return 2 * std::hypot(x, y) / double(size());
    }
    /// Returns the largest second difference of the samples. A click causes a high value, while a clean tone reaches at
    /// most amplitude * (2 pi * pitch / rate)^2.
    float clickStrength() const {
        float result = 0;
        for (std::size_t i = 2; i < size(); ++i)
            result = std::max(result, std::abs((*this)[i] - 2 * (*this)[i - 1] + (*this)[i - 2]));
        return result;
    }
};

class Speaker {
public:
    Speaker() {
        engine::Audio::instance().setOutput([this](const auto& task) { task(card_); });
    }
    ~Speaker() { engine::Audio::instance().setOutput(nullptr); }

    Sound recordSound(double seconds) {
        constexpr int kStep = Sound::kRate / 100;
        Sound left;
        for (float both[kStep * 2]; left.size() < std::size_t(seconds * Sound::kRate);) {
            card_.advance(0.01f);
            alcRenderSamplesSOFT(device_, both, kStep);
            for (int i = 0; i < kStep; ++i) left.push_back(both[2 * i]);
        }
        return left;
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
                       double strength = 0.5, int channels = 2) {
    std::filesystem::create_directories(path.parent_path());
    SF_INFO info{.frames = 0,
                 .samplerate = Sound::kRate,
                 .channels = channels,
                 .format = SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III,
                 .sections = 0,
                 .seekable = 0};
    SNDFILE* const file = sf_open(path.c_str(), SFM_WRITE, &info);
    int mode = SF_BITRATE_MODE_VARIABLE;
    sf_command(file, SFC_SET_BITRATE_MODE, &mode, sizeof mode);
    std::vector<float> values;
    for (const double pitch : pitches)
        for (int i = 0; i < int(seconds * Sound::kRate); ++i)
            values.insert(values.end(), std::size_t(channels),
                          float(strength * std::sin(2 * std::numbers::pi * pitch * i / Sound::kRate)));
    sf_write_float(file, values.data(), sf_count_t(values.size()));
    sf_close(file);
}
inline void writeTone(const std::filesystem::path& path, double pitch, double seconds, double strength = 0.5,
                      int channels = 2) {
    writeTones(path, {pitch}, seconds, strength, channels);
}
