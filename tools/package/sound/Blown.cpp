// Wind instruments, whose notes don't fade out on their own.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "Reader.h"
#include "sound/Instruments.h"

namespace package {
namespace {

constexpr float kCent = 0.00058f;  // relative frequency difference of one cent, a hundredth of a semitone

/// Generator of band-pass filtered noise. A greater `bandwidth` produces a wider band around the frequency.
class BandNoise {
public:
    explicit BandNoise(float bandwidth) : bandwidth_(bandwidth) {}
    float next(float frequency, Random& random) {
        const float tuning = 2 * std::sin(std::numbers::pi_v<float> * frequency / kSampleRate);
        lowPass_ += tuning * bandPass_;
        bandPass_ += tuning * (random.next() - lowPass_ - bandwidth_ * bandPass_);
        return bandPass_;
    }

private:
    const float bandwidth_;
    float lowPass_ = 0, bandPass_ = 0;
};

/// Returns the smoothing factor per sample for an exponential moving average with this time constant.
float smoothingFor(float seconds) { return 1 - std::exp(-1 / (seconds * kSampleRate)); }

/// Returns the target gain of a tone at `time`. The tone swells slightly in the middle, and becomes softer just before
/// the next one. Before a tone of the same pitch, it becomes much softer, so that the two don't merge. `nextTone` is
/// null for the last tone.
float strengthAt(double time, const Tone& tone, const Tone* nextTone) {
    const double remainingTime = tone.end - time;
    if (remainingTime <= 0) return 0;
    const float position = float((time - tone.start) / (tone.end - tone.start));
    const float swell = 0.9f + 0.15f * std::sin(std::numbers::pi_v<float> * std::max(position, 0.0f));
    const float strength = tone.strength * swell;
    const bool isEnding = nextTone && remainingTime < 0.03;
    if (!isEnding) return strength;
    const bool isRepeated = nextTone->frequency == tone.frequency;
    return strength * (isRepeated ? 0.15f : 0.75f);
}

/// Wind instrument such as a flute. Tones that are played in one breath glide into each other.
class Pipe : public Instrument {
public:
    explicit Pipe(Reader& reader)
        : partialLevels_(reader.numbers("partials", {1, 0.3f, 0.1f})),
          attackTime_(reader.number("attack", 0.05f)),
          releaseTime_(reader.number("release", 0.1f)),
          breathLevel_(reader.number("breath", 0.03f)),
          vibratoCents_(reader.number("vibrato", 10)) {}
    bool playsLegato() const override { return true; }

    Samples render(std::span<const Tone> tones, Random& random) const override {
        const double start = tones.front().start;
        Samples samples(std::size_t((tones.back().end - start + 2.5 * releaseTime_) * kSampleRate));
        // Divide the times by 2.5, because an exponentially smoothed value covers 92% of the way in 2.5 time constants.
        const float attack = smoothingFor(attackTime_ / 2.5f), release = smoothingFor(releaseTime_ / 2.5f);
        const float glide = smoothingFor(0.012f);
        float strength = 0, loudness = 0;  // `loudness` follows `strength` smoothly, to avoid clicks
        float frequency = tones.front().frequency, phase = 0, vibratoPhase = 0, pitchDrift = 0;
        BandNoise breathNoise(0.35f);
        const Tone* const lastTone = &tones.back();
        const Tone* tone = &tones.front();
        for (std::size_t i = 0; i < samples.size(); ++i) {
            const double time = start + double(i) / kSampleRate;
            if (tone != lastTone && time >= tone[1].start) ++tone;
            const Tone* const nextTone = tone == lastTone ? nullptr : tone + 1;
            const float targetStrength = strengthAt(time, *tone, nextTone);
            strength += (targetStrength - strength) * (targetStrength > strength ? attack : release);
            loudness += (strength - loudness) * attack;

            // Only long tones have vibrato, but the pitch of every tone drifts slightly.
            const float toneTime = float(time - tone->start);
            pitchDrift += (random.next() - pitchDrift) * 0.0004f;
            vibratoPhase += 2 * std::numbers::pi_v<float> * (4.9f + 60 * pitchDrift) / kSampleRate;
            const float vibrato =
                vibratoCents_ * std::clamp((toneTime - 0.3f) / 0.5f, 0.0f, 1.0f) * std::sin(vibratoPhase);
            frequency += (tone->frequency - frequency) * glide;
            phase += frequency * (1 + (vibrato + 150 * pitchDrift) * kCent) / kSampleRate;
            phase -= std::floor(phase);

            const float breath =
                breathLevel_ * (1 + 2 * std::exp(-toneTime / 0.04f)) * breathNoise.next(frequency, random);
            samples[i] = 0.3f * loudness * ((1 + 0.012f * vibrato) * partialsAt(phase, loudness) + breath);
        }
        return samples;
    }

private:
    /// Returns the sum of all partials at `phase`, from 0 (start of the wave) to 1 (end).
    float partialsAt(float phase, float loudness) const {
        const float angle = 2 * std::numbers::pi_v<float> * phase, doubleCosine = 2 * std::cos(angle);
        const float overtoneRatio = std::min(1.0f, 0.5f + 0.5f * loudness);  // soft tones have weaker overtones
        float previousSine = 0, sine = std::sin(angle), sum = 0, overtoneLevel = 1;
        for (const float partialLevel : partialLevels_) {
            sum += partialLevel * overtoneLevel * sine;
            overtoneLevel *= overtoneRatio;
            // Compute the next partial from the previous two, which is faster than `std::sin`.
            const float nextSine = doubleCosine * sine - previousSine;
            previousSine = sine;
            sine = nextSine;
        }
        return sum;
    }

    const std::vector<float> partialLevels_;
    const float attackTime_, releaseTime_, breathLevel_, vibratoCents_;
};

/// Wind noise around a frequency that changes over the length of the note.
class Air : public Instrument {
public:
    explicit Air(Reader& reader)
        : glideRatio_(reader.number("glide", 1)),
          bandwidth_(reader.number("width", 0.8f)),
          peakPosition_(reader.number("swell", 0.3f)) {}
    bool hasPitch() const override { return false; }

    Samples render(std::span<const Tone> tones, Random& random) const override {
        constexpr float kMaxFrequency = 4500;  // in hertz; noise around higher frequencies would hiss
        const Tone& tone = tones.front();      // the only tone, because this instrument doesn't play legato
        Samples samples(std::size_t((tone.end - tone.start) * kSampleRate));
        BandNoise noise(bandwidth_);
        for (std::size_t i = 0; i < samples.size(); ++i) {
            const float position = float(i) / float(samples.size());
            const bool isRising = position < peakPosition_;
            const float level = isRising ? position / peakPosition_ : (1 - position) / (1 - peakPosition_);
            const float frequency = std::min(tone.frequency * std::pow(glideRatio_, position), kMaxFrequency);
            samples[i] = tone.strength * level * level * noise.next(frequency, random);
        }
        return samples;
    }

private:
    const float glideRatio_;  // frequency at the end, relative to the start
    const float bandwidth_;
    const float peakPosition_;  // position of the loudest moment in the note, from 0 (start) to 1 (end)
};

}  // namespace

InstrumentPtr createPipe(Reader& reader) { return std::make_unique<Pipe>(reader); }
InstrumentPtr createAir(Reader& reader) { return std::make_unique<Air>(reader); }

}  // namespace package
