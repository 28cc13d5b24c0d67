#include "sound/Clashes.h"

#include <cstdlib>

namespace package {
namespace {

constexpr double kSettled = 0.1;  // seconds after a beat until all notes of a rolled chord have started

struct Sounding {
    std::string name;  // instrument and note, such as "flute 5'"
    int semitones;
};

std::string written(int step) {
    std::string text;
    for (; step > 6; step -= 7) text += '\'';
    for (; step < 0; step += 7) text += ',';
    return char('1' + step) + text;
}

std::vector<Sounding> soundingAt(double time, const Score& score, const Orchestra& orchestra) {
    std::vector<Sounding> result;
    for (const Part& part : score.parts) {
        const auto instrument = orchestra.instruments.find(part.instrument);
        if (instrument == orchestra.instruments.end() || !instrument->second->sings()) continue;
        for (const Note& note : part.notes)
            if (note.start <= time && time < note.end)
                result.push_back({part.instrument + ' ' + written(note.step),
                                  orchestra.semitones(note.step, instrument->second->octave)});
    }
    return result;
}

/// Returns the name of a dissonant interval, or an empty string if the interval is consonant.
std::string clashOf(int semitones) {
    switch (std::abs(semitones) % 12) {
        case 1:
        case 2:
            return "a second";
        case 6:
            return "a tritone";
        case 10:
        case 11:
            return "a seventh";
        default:
            return {};
    }
}

}  // namespace

std::vector<std::string> clashes(const Score& score, const Orchestra& orchestra) {
    std::vector<std::string> result;
    for (const StrongBeat& beat : score.strongBeats) {
        const std::vector<Sounding> sounding = soundingAt(beat.time + kSettled, score, orchestra);
        for (std::size_t i = 0; i < sounding.size(); ++i)
            for (std::size_t k = i + 1; k < sounding.size(); ++k)
                if (const std::string clash = clashOf(sounding[i].semitones - sounding[k].semitones); !clash.empty())
                    result.push_back(beat.position + ": " + sounding[i].name + " and " + sounding[k].name + ", " +
                                     clash);
    }
    return result;
}

}  // namespace package
