// Plucked and struck instruments, whose notes fade out on their own.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "Reader.h"
#include "sound/Instruments.h"
#include "sound/Partials.h"

namespace package {
namespace {

constexpr float kHighest = 10000;  // in hertz; higher partials would only hiss

/// Plucked string on a small wooden body.
class String : public Instrument {
public:
    explicit String(Reader& reader)
        : ring_(reader.number("ring", 3)),
          damp_(reader.number("damp", 1)),
          pluck_(reader.number("pluck", 0.2f)),
          bright_(reader.number("bright", 2000)),
          touch_(reader.number("touch", 0.05f)) {}

    Samples play(std::span<const Tone> tones, Random& random) const override {
        const Tone& tone = tones.front();
        const float bright = bright_ * std::sqrt(tone.strength);
        // The string is plucked at a slightly different position each time.
        const float place = pluck_ * (1 + 0.1f * random.next());
        std::vector<Partial> partials;
        for (int n = 1;; ++n) {
            const float number = float(n);
            // Strings are stiff, which makes their upper partials slightly too high.
            const float frequency = number * tone.frequency * std::sqrt(1 + 2e-5f * number * number);
            if (frequency > kHighest) break;
            const float level = std::abs(std::sin(std::numbers::pi_v<float> * number * place)) / number *
                                std::exp(-frequency / bright) * body(frequency) * tone.strength;
            const float slowness = std::pow(220 / tone.frequency, 0.4f);
            const float ring = ring_ * slowness / (1 + 0.3f * (number - 1) + std::pow(frequency / 2200, 2.0f));
            // A string vibrates in two directions. The second vibration fades more slowly, and its pitch is slightly
            // different.
            const float phase = random.next();
            partials.push_back({frequency, 0.7f * level, ring, phase});
            partials.push_back({frequency + 0.3f * random.next(), 0.3f * level, 1.8f * ring, phase});
        }
        Samples samples = ringing(partials, 0, tone.end - tone.start, damp_);
        addTouch(samples, touch_ * tone.strength, 2500, 0.03f, random);
        return samples;
    }

private:
    /// Returns how much the instrument's body amplifies a frequency.
    static float body(float frequency) {
        constexpr struct {
            float frequency, gain, width;
        } kResonances[] = {{210, 0.7f, 0.35f}, {480, 0.5f, 0.3f}, {1150, 0.5f, 0.35f}, {2600, 0.4f, 0.4f}};
        float gain = 1;
        for (const auto& resonance : kResonances) {
            const float distance = std::log2(frequency / resonance.frequency) / resonance.width;
            gain += resonance.gain * std::exp(-distance * distance);
        }
        return gain;
    }

    const float ring_, damp_, pluck_, bright_, touch_;
};

/// Struck skin, wood or metal. The ratios of its partials' frequencies are configurable.
class Struck : public Instrument {
public:
    explicit Struck(Reader& reader)
        : ratios_(reader.numbers("partials", {1})),
          fade_(reader.number("fade", 0.6f)),
          ring_(reader.number("ring", 0.5f)),
          bend_(reader.number("bend", 0)),
          touch_(reader.number("touch", 0.1f)),
          touchTone_(reader.number("touch_tone", 1500)),
          touchRing_(reader.number("touch_ring", 0.06f)) {}

    bool sings() const override { return false; }

    Samples play(std::span<const Tone> tones, Random& random) const override {
        const Tone& tone = tones.front();
        std::vector<Partial> partials;
        float level = 0.5f * tone.strength;
        for (const float ratio : ratios_) {
            if (ratio * tone.frequency > kHighest) break;
            partials.push_back({ratio * tone.frequency, level, ring_ / std::sqrt(ratio), random.next()});
            level *= fade_ * std::min(1.2f, 0.6f + 0.4f * tone.strength);
        }
        Samples samples = ringing(partials, bend_, ring_, ring_);
        samples.resize(std::max(samples.size(), std::size_t(touchRing_ * kRate)));
        addTouch(samples, touch_ * tone.strength, touchTone_, touchRing_, random);
        return samples;
    }

private:
    const std::vector<float> ratios_;
    const float fade_, ring_, bend_, touch_, touchTone_, touchRing_;
};

}  // namespace

InstrumentPtr makeString(Reader& reader) { return std::make_unique<String>(reader); }
InstrumentPtr makeStruck(Reader& reader) { return std::make_unique<Struck>(reader); }

}  // namespace package
