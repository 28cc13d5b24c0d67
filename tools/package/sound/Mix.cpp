#include "sound/Mix.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "sound/Reverb.h"

namespace package {
namespace {

// Small random deviations, so that the notes sound as if played by a person.
constexpr double kMaxTimeShift = 0.006;   // in seconds
constexpr float kMaxVolumeChange = 0.6f;  // in dB

constexpr double kMinNoteLength = 0.02;  // in seconds
constexpr double kMusicLead = 0.1;       // seconds before the first note; prevents an MP3 click at the loop point
constexpr double kEffectLead = 0.012;

float gainOf(float decibels) { return std::pow(10.0f, decibels / 20); }

std::vector<Tone> tonesOf(const Part& part, const Instrument& instrument, const Orchestra& orchestra, Random& random) {
    std::vector<Tone> tones;
    for (const Note& note : part.notes) {
        const double start = std::max(0.0, note.start + kMaxTimeShift * random.next());
        const bool followsPreviousTone = !tones.empty() && std::abs(tones.back().end - note.start) < 0.001;
        if (followsPreviousTone) tones.back().end = start;  // keeps the tones connected despite the random shift
        tones.push_back({start, std::max(note.end, start + kMinNoteLength),
                         orchestra.frequencyOf(note.scaleStep, instrument.octave),
                         gainOf(note.volumeChange + kMaxVolumeChange * random.next())});
    }
    return tones;
}

/// Mixes the sound of all instruments. Sound that lasts beyond the end wraps around to the beginning, so that music can
/// be looped.
class Mixer {
public:
    Mixer(double seconds, double lead)
        : sampleCount_(std::size_t(seconds * kSampleRate)),
          lead_(lead),
          mix_{Samples(sampleCount_), Samples(sampleCount_)},
          reverbInput_(sampleCount_) {}

    void addScore(const Score& score, const Orchestra& orchestra) {
        std::uint32_t seed = 0;
        for (const Part& part : score.parts) {
            const auto it = orchestra.instruments.find(part.instrument);
            if (it == orchestra.instruments.end()) {
                reportError(part.location, "unknown instrument: " + part.instrument);
                continue;
            }
            const Instrument& instrument = *it->second;
            Random random(++seed);
            const std::vector<Tone> tones = tonesOf(part, instrument, orchestra, random);
            for (std::size_t first = 0, end = 1; first < tones.size(); first = end++) {
                // If the instrument plays legato, render connected tones (without a rest between them) in one call.
                while (instrument.playsLegato() && end < tones.size() && tones[end].start <= tones[end - 1].end) ++end;
                const Samples samples = instrument.render(std::span(tones).subspan(first, end - first), random);
                addSamples(samples, tones[first].start, instrument);
            }
        }
    }

    /// Adds the reverberation and returns the sound. Must be called last.
    Stereo takeSound(float reverbTime) {
        if (reverbTime > 0) addReverb(mix_, reverbInput_, reverbTime);
        return std::move(mix_);
    }

private:
    void addSamples(const Samples& samples, double start, const Instrument& instrument) {
        const float gain = gainOf(instrument.volumeChange);
        // Equal-power panning: the total power is the same for all stereo positions.
        const float angle = (instrument.stereoPosition + 1) * std::numbers::pi_v<float> / 4;
        const float leftGain = gain * std::cos(angle), rightGain = gain * std::sin(angle);
        const float reverbGain = gain * instrument.reverbShare;
        std::size_t position = std::size_t((start + lead_) * kSampleRate) % sampleCount_;
        for (const float sample : samples) {
            mix_.left[position] += leftGain * sample;
            mix_.right[position] += rightGain * sample;
            reverbInput_[position] += reverbGain * sample;
            if (++position == sampleCount_) position = 0;
        }
    }

    const std::size_t sampleCount_;
    const double lead_;  // seconds before the first note
    Stereo mix_;
    Samples reverbInput_;  // mono signal to which reverberation is applied
};

/// Cuts off the inaudible end of a sound and fades out the last 20 ms of the rest.
void trim(Stereo& sound) {
    constexpr float kAudibleShare = 0.001f;  // relative to the highest peak
    float peak = 0;
    for (const Samples* const channel : {&sound.left, &sound.right})
        for (const float sample : *channel) peak = std::max(peak, std::abs(sample));
    const auto isInaudible = [&](std::size_t i) {
        return std::max(std::abs(sound.left[i]), std::abs(sound.right[i])) < kAudibleShare * peak;
    };
    std::size_t end = sound.left.size();
    while (end > 0 && isInaudible(end - 1)) --end;
    const std::size_t fadeCount = std::min(end, std::size_t(kSampleRate / 50));
    for (Samples* const channel : {&sound.left, &sound.right}) {
        channel->resize(end);
        for (std::size_t i = 0; i < fadeCount; ++i) (*channel)[end - 1 - i] *= float(i) / float(fadeCount);
    }
}

}  // namespace

int Orchestra::semitonesOf(int scaleStep, int octave) const {
    const int notesPerOctave = int(scale.size());
    const int noteIndex = ((scaleStep % notesPerOctave) + notesPerOctave) % notesPerOctave;
    const int octavesAbove = (scaleStep - noteIndex) / notesPerOctave;
    return scale[std::size_t(noteIndex)] + 12 * (octave + octavesAbove);
}

float Orchestra::frequencyOf(int scaleStep, int octave) const {
    return baseFrequency * std::pow(2.0f, float(semitonesOf(scaleStep, octave)) / 12);
}

Stereo mixMusic(const Score& score, const Orchestra& orchestra) {
    Mixer mixer(score.length, kMusicLead);
    mixer.addScore(score, orchestra);
    return mixer.takeSound(score.reverbTime);
}

Stereo mixEffect(const Score& score, const Orchestra& orchestra) {
    constexpr double kMaxFadeTime = 6;
    Mixer mixer(score.length + kMaxFadeTime, kEffectLead);
    mixer.addScore(score, orchestra);
    Stereo sound = mixer.takeSound(score.reverbTime);
    trim(sound);
    return sound;
}

}  // namespace package
