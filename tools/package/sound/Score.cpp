#include "sound/Score.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "Reader.h"
#include "sound/Meter.h"
#include "sound/Voice.h"

namespace package {
namespace {

constexpr double kRoll = 0.022;   // seconds between the starts of a chord's notes
constexpr float kChord = 1.5f;    // dB by which each additional note of a chord is softer than the previous one
constexpr double kGrace = 0.075;  // length in seconds of a grace note, written as "~"
constexpr double kInstant = 0.001;

float at(Range range, double part) { return std::lerp(range.first, range.second, float(part)); }

class Writer {
public:
    Writer(const Line& sound, const std::string& file)
        : file_(file),
          reader_(sound, placeOf(sound)),
          meter_(reader_.text("beats", "1")),
          tempo_(reader_.number("tempo", 60)) {
        score_.hall = reader_.number("hall", score_.hall);
        score_.loud = reader_.number("loud", score_.loud);
        reader_.reportUnused();
    }

    Score write(const std::vector<Line>& lines) {
        if (meter_.beats() == 0 || tempo_ < 1) return reader_.complain("invalid beats or tempo"), Score();
        Phrase loose;  // voices outside a phrase; short sounds may have no phrases at all
        for (const Line& line : lines)
            if (line.words.front() == "phrase")
                addPhrase(line);
            else if (line.words.front() != "play")
                loose.push_back(voiceFrom(line, placeOf(line)));
        if (!loose.empty()) play({{"", {&loose}}}, {tempo_, tempo_}, {0, 0}, loose.front().location);
        for (const Line& line : lines)
            if (line.words.front() == "play") play(line);
        if (score_.length <= 0) reader_.complain("the sound has no notes");
        return std::move(score_);
    }

private:
    /// One or more phrases that are played at the same time.
    struct Item {
        std::string name;
        std::vector<const Phrase*> phrases;
        std::size_t bars() const {
            std::size_t count = 0;
            for (const Phrase* const phrase : phrases)
                for (const Voice& voice : *phrase) count = std::max(count, voice.bars.size());
            return count;
        }
    };
    struct Bar {
        double start;
        float loud;
    };

    SourceLocation placeOf(const Line& line) const { return {file_, line.number}; }

    void addPhrase(const Line& line) {
        if (line.words.size() != 2) return report(placeOf(line), "expected: phrase NAME");
        Phrase phrase;
        for (const Line& child : line.children) phrase.push_back(voiceFrom(child, placeOf(child)));
        if (!phrases_.emplace(line.words[1], std::move(phrase)).second)
            report(placeOf(line), "duplicate phrase: " + line.words[1]);
        Reader(line, placeOf(line)).reportUnused();
    }

    void play(const Line& line) {
        Reader reader(line, placeOf(line));
        std::vector<Item> items;
        for (auto word = line.words.begin() + 1; word != line.words.end(); ++word) {
            items.push_back({*word, {}});
            for (const std::string_view name : split(*word, "+"))
                if (const auto phrase = phrases_.find(name); phrase != phrases_.end())
                    items.back().phrases.push_back(&phrase->second);
                else
                    reader.complain("unknown phrase: " + std::string(name));
        }
        play(items, reader.range("tempo", tempo_), reader.range("loud", 0), placeOf(line));
        reader.reportUnused();
    }

    /// Plays the items one after another. Tempo and loudness change evenly from the start of the first item to the end
    /// of the last one.
    void play(const std::vector<Item>& items, Range tempo, Range loud, const SourceLocation& location) {
        if (tempo.first < 1 || tempo.second < 1) return report(location, "invalid tempo");
        double all = 0, done = 0;
        for (const Item& item : items) all += double(item.bars());
        for (const Item& item : items) {
            bars_.clear();
            for (std::size_t bar = 0; bar < item.bars(); ++bar, ++done) {
                bars_.push_back({score_.length, at(loud, done / all)});
                addBar(60 / at(tempo, done / all), item.name + ", bar " + std::to_string(bar + 1));
            }
            bars_.push_back({score_.length, at(loud, done / all)});
            std::map<std::string, int> count;
            for (const Phrase* const phrase : item.phrases)
                for (const Voice& voice : *phrase) {
                    if (item.bars() % voice.bars.size() != 0)
                        report(location, item.name + ": the numbers of bars don't match");
                    play(voice, partOf(voice, count[voice.instrument]++));
                }
        }
    }

    void addBar(double beat, const std::string& position) {
        for (const int strong : meter_.strongBeats())
            score_.strongBeats.push_back(
                {score_.length + strong * beat, position + ", beat " + std::to_string(strong + 1)});
        score_.length += meter_.beats() * beat;
    }

    Part& partOf(const Voice& voice, int number) {
        for (Part& part : score_.parts)
            if (part.instrument == voice.instrument && number-- == 0) return part;
        return score_.parts.emplace_back(Part{voice.instrument, {}, voice.location});
    }

    /// Plays a voice of the current item. Each bar is divided evenly among its words, and each word among its notes,
    /// separated by "/". If the voice has fewer bars than the item, it is repeated.
    void play(const Voice& voice, Part& part) {
        const std::size_t count = bars_.size() - 1;
        for (std::size_t bar = 0; bar < count; ++bar) {
            const auto& words = voice.bars[bar % voice.bars.size()];
            for (std::size_t i = 0; i < words.size(); ++i) {
                const auto notes = split(words[i], "/");
                const double share = 1 / double(words.size() * notes.size());
                for (std::size_t k = 0; k < notes.size(); ++k) {
                    const double begin = double(i * notes.size() + k) * share, from = double(bar) + begin;
                    const float loud = at(voice.loud, from / double(count)) + meter_.accent(begin);
                    add(notes[k], from, from + share, loud, voice, part);
                }
            }
        }
    }

    /// Adds the notes that `text` describes: "." is a rest, "-" holds the previous notes, "1+5" is a chord of two
    /// notes, and "~5" is a 5 with a grace note one step above it.
    void add(std::string_view text, double from, double to, float loud, const Voice& voice, Part& part) const {
        const Bar begin = pointAt(from);
        const double start = begin.start, end = pointAt(to).start;
        if (text == ".") return;
        if (text == "-") {
            for (auto note = part.notes.rbegin(); note != part.notes.rend() && note->end > start - kInstant; ++note)
                note->end = end;
            return;
        }
        const auto names = split(text, "+");
        loud += begin.loud - kChord * float(names.size() - 1);
        double later = 0;
        for (std::string_view name : names) {
            const bool hasGrace = name.starts_with('~');
            if (hasGrace) name.remove_prefix(1);
            const auto step = stepFrom(name);
            if (!step) return report(voice.location, "invalid note: " + std::string(text));
            if (hasGrace) {
                const double grace = std::min(kGrace, (end - start) / 3);
                part.notes.push_back({*step + 1, start + later, start + later + grace, loud - 3});
                later += grace;
            }
            part.notes.push_back({*step, start + later, end, loud});
            later += kRoll;
        }
    }

    /// Returns the time and loudness at a position in the current item. `bar` is the position in bars.
    Bar pointAt(double bar) const {
        const std::size_t whole = std::min(std::size_t(bar), bars_.size() - 2);
        const double part = bar - double(whole);
        const Bar &from = bars_[whole], &to = bars_[whole + 1];
        return {std::lerp(from.start, to.start, part), std::lerp(from.loud, to.loud, float(part))};
    }

    const std::string file_;
    Reader reader_;
    const Meter meter_;
    const float tempo_;  // beats per minute
    std::map<std::string, Phrase, std::less<>> phrases_;
    /// The bars of the current item. The last element only marks where the item ends.
    std::vector<Bar> bars_;
    Score score_;
};

}  // namespace

Score readScore(const Line& sound, const std::string& file) { return Writer(sound, file).write(sound.children); }

}  // namespace package
