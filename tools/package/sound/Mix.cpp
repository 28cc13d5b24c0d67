#include "sound/Mix.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "sound/Hall.h"

namespace package {
namespace {

constexpr double kUnevenTime = 0.006;  // maximum random shift of a note's start, in seconds
constexpr float kUnevenLoud = 0.6f;    // maximum random change of a note's loudness, in dB
constexpr double kShortest = 0.02;     // minimum length of a note in seconds
constexpr double kMusicLead = 0.1;     // seconds before the first note; prevents an MP3 click at the loop point
constexpr double kEffectLead = 0.012;

float factorOf(float decibels) { return std::pow(10.0f, decibels / 20); }

std::vector<Tone> tonesOf(const Part& part, const Instrument& instrument, const Orchestra& orchestra, Random& random) {
    std::vector<Tone> tones;
    for (const Note& note : part.notes) {
        const double start = std::max(0.0, note.start + kUnevenTime * random.next());
        if (!tones.empty() && std::abs(tones.back().end - note.start) < 0.001) tones.back().end = start;
        tones.push_back({start, std::max(note.end, start + kShortest),
                         orchestra.frequency(note.step, instrument.octave),
                         factorOf(note.loud + kUnevenLoud * random.next())});
    }
    return tones;
}

class Mixer {
public:
    Mixer(double seconds, double lead)
        : count_(std::size_t(seconds * kRate)), lead_(lead), dry_{Samples(count_), Samples(count_)}, sent_(count_) {}

    void play(const Score& score, const Orchestra& orchestra) {
        std::uint32_t seed = 0;
        for (const Part& part : score.parts) {
            const auto found = orchestra.instruments.find(part.instrument);
            if (found == orchestra.instruments.end()) {
                report(part.location, "unknown instrument: " + part.instrument);
                continue;
            }
            const Instrument& instrument = *found->second;
            Random random(++seed);
            const std::vector<Tone> tones = tonesOf(part, instrument, orchestra, random);
            for (std::size_t from = 0, to = 1; from < tones.size(); from = to++) {
                while (instrument.playsInBreaths() && to < tones.size() && tones[to].start <= tones[to - 1].end) ++to;
                add(instrument.play(std::span(tones).subspan(from, to - from), random), tones[from].start, instrument);
            }
        }
    }

    Stereo finish(float hall) {
        if (hall > 0) addHall(dry_, sent_, hall);
        return std::move(dry_);
    }

private:
    void add(const Samples& samples, double start, const Instrument& instrument) {
        const float loud = factorOf(instrument.loud), angle = (instrument.side + 1) * std::numbers::pi_v<float> / 4;
        const float left = loud * std::cos(angle), right = loud * std::sin(angle), sent = loud * instrument.room;
        std::size_t at = std::size_t((start + lead_) * kRate) % count_;
        for (const float sample : samples) {
            dry_.left[at] += left * sample;
            dry_.right[at] += right * sample;
            sent_[at] += sent * sample;
            if (++at == count_) at = 0;
        }
    }

    const std::size_t count_;
    const double lead_;
    Stereo dry_;
    Samples sent_;  // mono signal to which reverberation is applied
};

/// Cuts off the inaudible end of a sound and fades out the last 20 ms of the rest.
void trim(Stereo& sound) {
    constexpr float kAudible = 0.001f;
    float peak = 0;
    for (const Samples* const side : {&sound.left, &sound.right})
        for (const float sample : *side) peak = std::max(peak, std::abs(sample));
    std::size_t end = sound.left.size();
    const auto isQuiet = [&](std::size_t i) {
        return std::max(std::abs(sound.left[i]), std::abs(sound.right[i])) < kAudible * peak;
    };
    while (end > 0 && isQuiet(end - 1)) --end;
    const std::size_t fade = std::min(end, std::size_t(kRate / 50));
    for (Samples* const side : {&sound.left, &sound.right}) {
        side->resize(end);
        for (std::size_t i = 0; i < fade; ++i) (*side)[end - 1 - i] *= float(i) / float(fade);
    }
}

}  // namespace

int Orchestra::semitones(int step, int octave) const {
    const int count = int(scale.size()), above = ((step % count) + count) % count;
    return scale[std::size_t(above)] + 12 * (octave + (step - above) / count);
}

float Orchestra::frequency(int step, int octave) const {
    return tonic * std::pow(2.0f, float(semitones(step, octave)) / 12);
}

Stereo mixMusic(const Score& score, const Orchestra& orchestra) {
    Mixer mixer(score.length, kMusicLead);
    mixer.play(score, orchestra);
    return mixer.finish(score.hall);
}

Stereo mixEffect(const Score& score, const Orchestra& orchestra) {
    constexpr double kLongestRing = 6;
    Mixer mixer(score.length + kLongestRing, kEffectLead);
    mixer.play(score, orchestra);
    Stereo sound = mixer.finish(score.hall);
    trim(sound);
    return sound;
}

}  // namespace package
