// Plucked and struck instruments, whose notes fade out on their own.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "Reader.h"
#include "sound/Instruments.h"
#include "sound/Partials.h"

namespace package {
namespace {

constexpr float kMaxFrequency = 10000;  // in hertz; higher partials would only hiss

/// Plucked string on a small wooden body.
class String : public Instrument {
public:
    explicit String(Reader& reader)
        : decayTime_(reader.number("ring", 3)),
          dampingTime_(reader.number("damp", 1)),
          pluckPosition_(reader.number("pluck", 0.2f)),
          brightness_(reader.number("bright", 2000)),
          pluckNoiseLevel_(reader.number("touch", 0.05f)) {}

    Samples render(std::span<const Tone> tones, Random& random) const override {
        const Tone& tone = tones.front();  // the only tone, because a string doesn't play legato
        const float brightness = brightness_ * std::sqrt(tone.strength);  // strings sound brighter if plucked harder
        // The string is plucked at a slightly different position each time.
        const float pluckPosition = pluckPosition_ * (1 + 0.1f * random.next());
        const float decayFactor = std::pow(220 / tone.frequency, 0.4f);  // low strings fade more slowly
        std::vector<Partial> partials;
        for (int i = 1;; ++i) {
            const float partialNumber = float(i);
            // The stiffness of a string raises its upper partials slightly.
            const float frequency =
                partialNumber * tone.frequency * std::sqrt(1 + 2e-5f * partialNumber * partialNumber);
            if (frequency > kMaxFrequency) break;
            const float level = std::abs(std::sin(std::numbers::pi_v<float> * partialNumber * pluckPosition)) /
                                partialNumber * std::exp(-frequency / brightness) * bodyGain(frequency) * tone.strength;
            const float decayTime =
                decayTime_ * decayFactor / (1 + 0.3f * (partialNumber - 1) + std::pow(frequency / 2200, 2.0f));
            // A string vibrates in two directions. The second vibration fades more slowly, and its pitch is slightly
            // different.
            const float phase = random.next();
            partials.push_back({frequency, 0.7f * level, decayTime, phase});
            partials.push_back({frequency + 0.3f * random.next(), 0.3f * level, 1.8f * decayTime, phase});
        }
        constexpr float kNoBend = 0, kPluckNoiseFrequency = 2500, kPluckNoiseDecayTime = 0.03f;
        Samples samples = renderPartials(partials, kNoBend, tone.end - tone.start, dampingTime_);
        addPluckNoise(samples, pluckNoiseLevel_ * tone.strength, kPluckNoiseFrequency, kPluckNoiseDecayTime, random);
        return samples;
    }

private:
    /// Returns the gain of the instrument's body at a frequency.
    static float bodyGain(float frequency) {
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

    const float decayTime_, dampingTime_, pluckPosition_, brightness_, pluckNoiseLevel_;
};

/// Percussion instrument, such as a drum, a woodblock or a bell. The frequency ratios of its partials are configurable.
class Struck : public Instrument {
public:
    explicit Struck(Reader& reader)
        : frequencyRatios_(reader.numbers("partials", {1})),
          levelRatio_(reader.number("fade", 0.6f)),
          decayTime_(reader.number("ring", 0.5f)),
          pitchBend_(reader.number("bend", 0)),
          pluckNoiseLevel_(reader.number("touch", 0.1f)),
          pluckNoiseFrequency_(reader.number("touch_tone", 1500)),
          pluckNoiseDecayTime_(reader.number("touch_ring", 0.06f)) {}

    bool hasPitch() const override { return false; }

    Samples render(std::span<const Tone> tones, Random& random) const override {
        const Tone& tone = tones.front();  // the only tone, because drums don't play legato
        std::vector<Partial> partials;
        float level = 0.5f * tone.strength;
        for (const float ratio : frequencyRatios_) {
            const float frequency = ratio * tone.frequency;
            if (frequency > kMaxFrequency) break;
            partials.push_back({frequency, level, decayTime_ / std::sqrt(ratio), random.next()});
            // The harder the stroke, the stronger the upper partials.
            level *= levelRatio_ * std::min(1.2f, 0.6f + 0.4f * tone.strength);
        }
        Samples samples = renderPartials(partials, pitchBend_, decayTime_, decayTime_);
        // The pluck noise may last longer than the tone, so extend the samples if necessary.
        samples.resize(std::max(samples.size(), std::size_t(pluckNoiseDecayTime_ * kSampleRate)));
        addPluckNoise(samples, pluckNoiseLevel_ * tone.strength, pluckNoiseFrequency_, pluckNoiseDecayTime_, random);
        return samples;
    }

private:
    const std::vector<float> frequencyRatios_;
    const float levelRatio_;  // level of each partial, relative to the previous one
    const float decayTime_, pitchBend_, pluckNoiseLevel_, pluckNoiseFrequency_, pluckNoiseDecayTime_;
};

}  // namespace

InstrumentPtr createString(Reader& reader) { return std::make_unique<String>(reader); }
InstrumentPtr createStruck(Reader& reader) { return std::make_unique<Struck>(reader); }

}  // namespace package
