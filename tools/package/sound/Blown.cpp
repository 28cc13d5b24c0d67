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

/// Generator of noise around a frequency. A greater `width` produces a wider band of noise.
class Breath {
public:
    explicit Breath(float width) : width_(width) {}
    float next(float frequency, Random& random) {
        const float tuned = 2 * std::sin(std::numbers::pi_v<float> * frequency / kRate);
        low_ += tuned * band_;
        band_ += tuned * (random.next() - low_ - width_ * band_);
        return band_;
    }

private:
    const float width_;
    float low_ = 0, band_ = 0;
};

/// Returns the fraction of the distance to its target that a smoothed value covers with each sample. `seconds` is the
/// time constant.
float shareOf(float seconds) { return 1 - std::exp(-1 / (seconds * kRate)); }

/// Returns the target strength of a tone at `time`. The tone swells slightly in its middle, and becomes softer just
/// before the next one. It becomes much softer before a tone of the same pitch, since the two would otherwise merge.
float strengthAt(double time, const Tone& tone, const Tone* next) {
    const double left = tone.end - time;
    if (left <= 0) return 0;
    const float part = float((time - tone.start) / (tone.end - tone.start));
    const float swell = 0.9f + 0.15f * std::sin(std::numbers::pi_v<float> * std::max(part, 0.0f));
    const bool isEnding = next && left < 0.03;
    return tone.strength * swell * (!isEnding ? 1 : next->frequency == tone.frequency ? 0.15f : 0.75f);
}

/// Wind instrument such as a flute. Tones that are played in one breath glide into each other.
class Pipe : public Instrument {
public:
    explicit Pipe(Reader& reader)
        : levels_(reader.numbers("partials", {1, 0.3f, 0.1f})),
          attack_(reader.number("attack", 0.05f)),
          release_(reader.number("release", 0.1f)),
          breath_(reader.number("breath", 0.03f)),
          vibrato_(reader.number("vibrato", 10)) {}
    bool playsInBreaths() const override { return true; }

    Samples play(std::span<const Tone> tones, Random& random) const override {
        const double start = tones.front().start;
        Samples samples(std::size_t((tones.back().end - start + 2.5 * release_) * kRate));
        const float rise = shareOf(attack_ / 2.5f), fall = shareOf(release_ / 2.5f), glide = shareOf(0.012f);
        float level = 0, loudness = 0;  // `loudness` follows `level` smoothly, to avoid clicks
        float frequency = tones.front().frequency, phase = 0, sway = 0, drift = 0;
        Breath breath(0.35f);
        const Tone* tone = &tones.front();
        for (std::size_t i = 0; i < samples.size(); ++i) {
            const double time = start + double(i) / kRate;
            const Tone* next = tone == &tones.back() ? nullptr : tone + 1;
            if (next && time >= next->start) tone = std::exchange(next, next == &tones.back() ? nullptr : next + 1);
            const float wanted = strengthAt(time, *tone, next);
            level += (wanted - level) * (wanted > level ? rise : fall);
            loudness += (level - loudness) * rise;

            // Only long tones have vibrato, but the pitch of every tone drifts slightly.
            const float age = float(time - tone->start);
            drift += (random.next() - drift) * 0.0004f;
            sway += 2 * std::numbers::pi_v<float> * (4.9f + 60 * drift) / kRate;
            const float wave = vibrato_ * std::clamp((age - 0.3f) / 0.5f, 0.0f, 1.0f) * std::sin(sway);
            frequency += (tone->frequency - frequency) * glide;
            phase += frequency * (1 + (wave + 150 * drift) * kCent) / kRate;
            phase -= std::floor(phase);

            const float air = breath_ * (1 + 2 * std::exp(-age / 0.04f)) * breath.next(frequency, random);
            samples[i] = 0.3f * loudness * ((1 + 0.012f * wave) * partialsAt(phase, loudness) + air);
        }
        return samples;
    }

private:
    float partialsAt(float phase, float loudness) const {
        const float angle = 2 * std::numbers::pi_v<float> * phase, turn = 2 * std::cos(angle);
        const float dull = std::min(1.0f, 0.5f + 0.5f * loudness);  // soft tones have weaker overtones
        float below = 0, sine = std::sin(angle), sum = 0, share = 1;
        for (const float level : levels_) {
            sum += level * share * sine;
            share *= dull;
            below = std::exchange(sine, turn * sine - below);  // computes the next partial from the previous two
        }
        return sum;
    }

    const std::vector<float> levels_;
    const float attack_, release_, breath_, vibrato_;
};

/// Wind noise around a frequency that changes over the length of the note.
class Air : public Instrument {
public:
    explicit Air(Reader& reader)
        : glide_(reader.number("glide", 1)),
          width_(reader.number("width", 0.8f)),
          swell_(reader.number("swell", 0.3f)) {}
    bool sings() const override { return false; }

    Samples play(std::span<const Tone> tones, Random& random) const override {
        constexpr float kHighest = 4500;  // in hertz; noise around higher frequencies would hiss
        const Tone& tone = tones.front();
        Samples samples(std::size_t((tone.end - tone.start) * kRate));
        Breath breath(width_);
        for (std::size_t i = 0; i < samples.size(); ++i) {
            const float part = float(i) / float(samples.size());
            const float level = part < swell_ ? part / swell_ : (1 - part) / (1 - swell_);
            const float frequency = std::min(tone.frequency * std::pow(glide_, part), kHighest);
            samples[i] = tone.strength * level * level * breath.next(frequency, random);
        }
        return samples;
    }

private:
    const float glide_, width_, swell_;
};

}  // namespace

InstrumentPtr makePipe(Reader& reader) { return std::make_unique<Pipe>(reader); }
InstrumentPtr makeAir(Reader& reader) { return std::make_unique<Air>(reader); }

}  // namespace package
