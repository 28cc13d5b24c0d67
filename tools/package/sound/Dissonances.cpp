#include "sound/Dissonances.h"

#include <cstdlib>

namespace package {
namespace {

constexpr double kChordTime = 0.1;  // seconds after a beat by which all notes of a rolled chord have started

struct SoundingNote {
    std::string name;  // instrument and note, such as "flute 5'"
    int semitones;
};

/// Returns the note's name in a score, such as "5'".
std::string noteName(int scaleStep) {
    std::string octaveMarks;
    for (; scaleStep > 6; scaleStep -= 7) octaveMarks += '\'';
    for (; scaleStep < 0; scaleStep += 7) octaveMarks += ',';
    return char('1' + scaleStep) + octaveMarks;
}

std::vector<SoundingNote> notesAt(double time, const Score& score, const Orchestra& orchestra) {
    std::vector<SoundingNote> notes;
    for (const Part& part : score.parts) {
        const auto instrument = orchestra.instruments.find(part.instrument);
        if (instrument == orchestra.instruments.end() || !instrument->second->hasPitch()) continue;
        for (const Note& note : part.notes) {
            const bool isSounding = note.start <= time && time < note.end;
            if (!isSounding) continue;
            notes.push_back({part.instrument + ' ' + noteName(note.scaleStep),
                             orchestra.semitonesOf(note.scaleStep, instrument->second->octave)});
        }
    }
    return notes;
}

/// Returns the name of a dissonant interval, or an empty string if the interval is consonant.
std::string dissonanceOf(int semitones) {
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

std::vector<std::string> findDissonances(const Score& score, const Orchestra& orchestra) {
    std::vector<std::string> lines;
    for (const StrongBeat& beat : score.strongBeats) {
        const std::vector<SoundingNote> notes = notesAt(beat.time + kChordTime, score, orchestra);
        for (std::size_t i = 0; i < notes.size(); ++i)
            for (std::size_t k = i + 1; k < notes.size(); ++k) {
                const std::string dissonance = dissonanceOf(notes[i].semitones - notes[k].semitones);
                if (dissonance.empty()) continue;
                lines.push_back(beat.position + ": " + notes[i].name + " and " + notes[k].name + ", " + dissonance);
            }
    }
    return lines;
}

}  // namespace package
