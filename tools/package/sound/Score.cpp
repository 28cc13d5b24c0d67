#include "sound/Score.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "Reader.h"
#include "sound/Meter.h"
#include "sound/Voice.h"

namespace package {
namespace {

constexpr double kChordDelay = 0.022;       // seconds between the starts of a chord's notes
constexpr float kChordVolumeChange = 1.5f;  // dB by which a chord is softened for each additional note
constexpr double kMaxGraceLength = 0.075;   // in seconds; a grace note is written as "~"
constexpr double kTimeTolerance = 0.001;

float valueAt(Range range, double fraction) { return std::lerp(range.first, range.second, float(fraction)); }

class ScoreReader {
public:
    ScoreReader(const Line& sound, const std::string& file)
        : file_(file),
          reader_(sound, locationOf(sound)),
          meter_(reader_.text("beats", "1")),
          beatsPerMinute_(reader_.number("tempo", 60)) {
        score_.reverbTime = reader_.number("hall", score_.reverbTime);
        score_.loudness = reader_.number("loud", score_.loudness);
        reader_.reportUnknownProperties();
    }

    Score read(const std::vector<Line>& lines) {
        if (meter_.beats() == 0 || beatsPerMinute_ < 1) {
            reader_.reportErrorHere("invalid beats or tempo");
            return {};
        }
        Phrase voicesOutsidePhrases;  // for short effects, whose voices aren't grouped into phrases
        for (const Line& line : lines)
            if (line.words.front() == "phrase")
                readPhrase(line);
            else if (line.words.front() != "play")
                voicesOutsidePhrases.push_back(readVoice(line, locationOf(line)));
        if (!voicesOutsidePhrases.empty()) {
            const Section section{.name = "", .phrases = {&voicesOutsidePhrases}};
            const Range constantTempo{beatsPerMinute_, beatsPerMinute_}, noVolumeChange{0, 0};
            addSections({section}, constantTempo, noVolumeChange, voicesOutsidePhrases.front().location);
        }
        // Read these lines last: they may refer to phrases that are defined below them.
        for (const Line& line : lines)
            if (line.words.front() == "play") readPlayLine(line);
        if (score_.length <= 0) reader_.reportErrorHere("the sound has no notes");
        return std::move(score_);
    }

private:
    /// One or more phrases that are played at the same time.
    struct Section {
        std::string name;
        std::vector<const Phrase*> phrases;
        std::size_t barCount() const {
            std::size_t count = 0;
            for (const Phrase* const phrase : phrases)
                for (const Voice& voice : *phrase) count = std::max(count, voice.bars.size());
            return count;
        }
    };
    struct BarStart {
        double time;
        float volumeChange;
    };

    SourceLocation locationOf(const Line& line) const { return {file_, line.number}; }

    void readPhrase(const Line& line) {
        if (line.words.size() != 2) return reportError(locationOf(line), "expected: phrase NAME");
        const std::string& name = line.words[1];
        Phrase phrase;
        for (const Line& child : line.children) phrase.push_back(readVoice(child, locationOf(child)));
        const bool isNewName = phrases_.emplace(name, std::move(phrase)).second;
        if (!isNewName) reportError(locationOf(line), "duplicate phrase: " + name);
        Reader(line, locationOf(line)).reportUnknownProperties();
    }

    void readPlayLine(const Line& line) {
        Reader reader(line, locationOf(line));
        std::vector<Section> sections;
        for (auto word = line.words.begin() + 1; word != line.words.end(); ++word) {
            Section section{.name = *word, .phrases = {}};
            for (const std::string_view phraseName : split(*word, "+"))
                if (const auto phrase = phrases_.find(phraseName); phrase != phrases_.end())
                    section.phrases.push_back(&phrase->second);
                else
                    reader.reportErrorHere("unknown phrase: " + std::string(phraseName));
            sections.push_back(std::move(section));
        }
        addSections(sections, reader.range("tempo", beatsPerMinute_), reader.range("loud", 0), locationOf(line));
        reader.reportUnknownProperties();
    }

    /// Adds sections that are played one after another. Tempo and volume change linearly from the start of the first
    /// section to the end of the last one.
    void addSections(const std::vector<Section>& sections, Range tempo, Range volumeChange,
                     const SourceLocation& location) {
        if (tempo.first < 1 || tempo.second < 1) return reportError(location, "invalid tempo");
        double totalBars = 0, previousBars = 0;
        for (const Section& section : sections) totalBars += double(section.barCount());
        for (const Section& section : sections) {
            barStarts_.clear();
            for (std::size_t bar = 0; bar < section.barCount(); ++bar, ++previousBars) {
                barStarts_.push_back({score_.length, valueAt(volumeChange, previousBars / totalBars)});
                const double secondsPerBeat = 60 / valueAt(tempo, previousBars / totalBars);
                addBar(secondsPerBeat, section.name + ", bar " + std::to_string(bar + 1));
            }
            barStarts_.push_back({score_.length, valueAt(volumeChange, previousBars / totalBars)});
            std::map<std::string, int> voiceCounts;  // by instrument
            for (const Phrase* const phrase : section.phrases)
                for (const Voice& voice : *phrase) {
                    if (section.barCount() % voice.bars.size() != 0)
                        reportError(location, section.name + ": the numbers of bars don't match");
                    const int voiceIndex = voiceCounts[voice.instrument]++;
                    addVoice(voice, findOrAddPart(voice, voiceIndex));
                }
        }
    }

    void addBar(double secondsPerBeat, const std::string& position) {
        for (const int beat : meter_.strongBeats()) {
            const double time = score_.length + beat * secondsPerBeat;
            score_.strongBeats.push_back({time, position + ", beat " + std::to_string(beat + 1)});
        }
        score_.length += meter_.beats() * secondsPerBeat;
    }

    /// Returns the part for a voice. `voiceIndex` distinguishes voices of the same instrument that are played at the
    /// same time.
    Part& findOrAddPart(const Voice& voice, int voiceIndex) {
        int partsToSkip = voiceIndex;
        for (Part& part : score_.parts)
            if (part.instrument == voice.instrument && partsToSkip-- == 0) return part;
        return score_.parts.emplace_back(Part{voice.instrument, {}, voice.location});
    }

    /// Adds the notes of a voice to `part`. The notes of a bar are separated by spaces and have the same length; "3/2"
    /// plays two notes in the time of one. A voice with fewer bars than the section is repeated.
    void addVoice(const Voice& voice, Part& part) {
        const std::size_t barCount = barStarts_.size() - 1;
        for (std::size_t bar = 0; bar < barCount; ++bar) {
            const auto& words = voice.bars[bar % voice.bars.size()];
            for (std::size_t wordIndex = 0; wordIndex < words.size(); ++wordIndex) {
                const auto notes = split(words[wordIndex], "/");
                const double noteLength = 1 / double(words.size() * notes.size());  // in bars
                for (std::size_t noteIndex = 0; noteIndex < notes.size(); ++noteIndex) {
                    const double positionInBar = double(wordIndex * notes.size() + noteIndex) * noteLength;
                    const double start = double(bar) + positionInBar;
                    const float volumeChange =
                        valueAt(voice.volumeChange, start / double(barCount)) + meter_.accentAt(positionInBar);
                    addNotes(notes[noteIndex], start, start + noteLength, volumeChange, voice, part);
                }
            }
        }
    }

    /// Parses `text` and adds its notes: "." is a rest, "-" holds the previous notes, "1+5" is a chord of two
    /// notes, and "~5" is a 5 with a grace note one step above it. `startBar` and `endBar` are positions in the current
    /// section.
    void addNotes(std::string_view text, double startBar, double endBar, float volumeChange, const Voice& voice,
                  Part& part) const {
        const BarStart start = interpolateBars(startBar);
        const double endTime = interpolateBars(endBar).time;
        if (text == ".") return;
        if (text == "-") {
            const auto isHeld = [&](const Note& note) { return note.end > start.time - kTimeTolerance; };
            for (auto note = part.notes.rbegin(); note != part.notes.rend() && isHeld(*note); ++note)
                note->end = endTime;
            return;
        }
        const auto noteNames = split(text, "+");
        volumeChange += start.volumeChange - kChordVolumeChange * float(noteNames.size() - 1);
        double delay = 0;
        for (std::string_view noteName : noteNames) {
            const bool hasGraceNote = noteName.starts_with('~');
            if (hasGraceNote) noteName.remove_prefix(1);
            const auto scaleStep = parseScaleStep(noteName);
            if (!scaleStep) return reportError(voice.location, "invalid note: " + std::string(text));
            if (hasGraceNote) {
                const double graceLength = std::min(kMaxGraceLength, (endTime - start.time) / 3);
                const double graceStart = start.time + delay;
                part.notes.push_back({*scaleStep + 1, graceStart, graceStart + graceLength, volumeChange - 3});
                delay += graceLength;
            }
            part.notes.push_back({*scaleStep, start.time + delay, endTime, volumeChange});
            delay += kChordDelay;
        }
    }

    /// Returns the time and volume at `position`, in bars from the start of the current section.
    BarStart interpolateBars(double position) const {
        const std::size_t bar = std::min(std::size_t(position), barStarts_.size() - 2);
        const double fraction = position - double(bar);
        const BarStart &start = barStarts_[bar], &end = barStarts_[bar + 1];
        return {std::lerp(start.time, end.time, fraction),
                std::lerp(start.volumeChange, end.volumeChange, float(fraction))};
    }

    const std::string file_;
    Reader reader_;
    const Meter meter_;
    const float beatsPerMinute_;
    std::map<std::string, Phrase, std::less<>> phrases_;
    /// Start of each bar in the current section, followed by the end of the section.
    std::vector<BarStart> barStarts_;
    Score score_;
};

}  // namespace

Score readScore(const Line& sound, const std::string& file) { return ScoreReader(sound, file).read(sound.children); }

}  // namespace package
