// What sounds as long as air moves.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "Reader.h"
#include "sound/Instruments.h"

namespace package {
namespace {

/// Blown: the tones of a breath glide into each other.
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
        const auto share = [](double seconds) { return float(1 - std::exp(-1 / (seconds * kRate))); };
        const float rise = share(attack_ / 2.5), fall = share(release_ / 2.5), glide = share(0.012);
        float level = 0, softer = 0, frequency = tones.front().frequency, drift = 0, sway = random.next();
        double phase = 0;
        float low = 0, band = 0;  // of the breath
        std::size_t now = 0;
        for (std::size_t i = 0; i < samples.size(); ++i) {
            const double time = start + double(i) / kRate;
            while (now + 1 < tones.size() && time >= tones[now + 1].start) ++now;
            const Tone& tone = tones[now];
            const float age = float(time - tone.start), left = float(tone.end - time);
            frequency += (tone.frequency - frequency) * glide;
            drift += (random.next() - drift) * 0.0004f;

            // The tongue parts equal tones, and a long one swells a little.
            const bool repeats = now + 1 < tones.size() && tones[now + 1].frequency == tone.frequency;
            const float length = float(tone.end - tone.start);
            float target = tone.strength * (0.9f + 0.15f * std::sin(3.1416f * std::clamp(age / length, 0.0f, 1.0f)));
            if (now + 1 < tones.size() && left < 0.03f) target *= repeats ? 0.15f : 0.75f;
            if (left <= 0) target = 0;
            level += (target - level) * (target > level ? rise : fall);
            softer += (level - softer) * rise;

            const float deep = std::clamp((age - 0.3f) / 0.5f, 0.0f, 1.0f);
            sway += 2 * std::numbers::pi_v<float> * (4.9f + 4 * drift) / kRate;
            const float wave = deep * std::sin(sway);
            phase += frequency * (1 + (vibrato_ * wave + 60 * drift) * 0.00058f) / kRate;
            phase -= std::floor(phase);
            // Each partial follows from the two below it.
            const float angle = 2 * std::numbers::pi_v<float> * float(phase);
            const float turn = 2 * std::cos(angle);
            float below = 0, sine = std::sin(angle), sum = 0, loudness = 1;
            for (const float partial : levels_) {
                sum += partial * loudness * sine;
                loudness *= std::min(1.0f, 0.5f + 0.5f * softer);  // soft tones are dull
                below = std::exchange(sine, turn * sine - below);
            }
            // Noise around the tone itself, more of it where a tone begins.
            const float width = 0.35f, tuned = 2 * std::sin(std::numbers::pi_v<float> * frequency / kRate);
            low += tuned * band;
            band += tuned * (random.next() - low - width * band);
            const float air = breath_ * band * (1 + 2 * std::exp(-age / 0.04f));
            samples[i] = softer * (sum * (1 + 0.012f * vibrato_ * wave) + air) * 0.3f;
        }
        return samples;
    }

private:
    const std::vector<float> levels_;
    const float attack_, release_, breath_, vibrato_;
};

/// Moving air: noise around a tone that glides away over the note's length.
class Air : public Instrument {
public:
    explicit Air(Reader& reader)
        : glide_(reader.number("glide", 1)),
          width_(reader.number("width", 0.8f)),
          swell_(reader.number("swell", 0.3f)) {}

    bool sings() const override { return false; }

    Samples play(std::span<const Tone> tones, Random& random) const override {
        const Tone& tone = tones.front();
        Samples samples(std::size_t((tone.end - tone.start) * kRate));
        float low = 0, band = 0;
        for (std::size_t i = 0; i < samples.size(); ++i) {
            const float part = float(i) / float(samples.size());
            const float frequency = std::min(tone.frequency * std::pow(glide_, part), 4500.0f);
            const float tuned = 2 * std::sin(std::numbers::pi_v<float> * frequency / kRate);
            low += tuned * band;
            band += tuned * (random.next() - low - width_ * band);
            const float level = part < swell_ ? part / swell_ : (1 - part) / (1 - swell_);
            samples[i] = tone.strength * level * level * band;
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
