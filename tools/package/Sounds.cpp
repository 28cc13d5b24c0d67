#include "Sounds.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "BuildCache.h"
#include "Parallel.h"
#include "Reader.h"
#include "sound/Clashes.h"
#include "sound/Loudness.h"
#include "sound/Mp3.h"
#include "sound/Spectrogram.h"

namespace package {
namespace {

/// Names of the sounds that must exist. The client plays most of them by name, and the sandbox's battles refer to the
/// others by number.
constexpr const char* kAskedFor[] = {"music/title",   "music/town",      "music/campaign", "music/battle",
                                     "effect/button", "effect/upgrade",  "effect/gain",    "effect/win",
                                     "effect/lose",   "effect/drawcard", "effect/openbox", "effect/enter",
                                     "effect/1",      "effect/2",        "effect/3",       "effect/4"};

std::string packagedName(const std::string& name) { return "media/" + name + ".mp3"; }

/// Amplifies a sound. Peaks near the limit, such as drum beats, are compressed smoothly instead of clipped. The limit
/// leaves headroom because MP3 encoding can raise peaks slightly.
void amplify(Stereo& sound, float factor) {
    constexpr float kStraight = 0.4f, kLimit = 0.63f;
    for (Samples* const side : {&sound.left, &sound.right})
        for (float& sample : *side) {
            sample *= factor;
            const float beyond = std::abs(sample) - kStraight, room = kLimit - kStraight;
            if (beyond > 0) sample = std::copysign(kStraight + room * std::tanh(beyond / room), sample);
        }
}

}  // namespace

Sounds::Sounds(const Content& content) {
    const std::vector<SourceFile> files = content.files("sounds");
    for (const SourceFile& source : files)
        for (const Line& line : readLines(source)) {
            const std::string& kind = line.words.front();
            if (kind != "scale" && kind != "instrument") {
                add(line, source.path);
                continue;
            }
            orchestraLines_ += textOf({line});
            if (kind == "scale")
                setScale(line, source.path);
            else if (InstrumentPtr instrument = instrumentFrom(line, source.path))
                if (!orchestra_.instruments.emplace(line.words[1], std::move(instrument)).second)
                    report({source.path, line.number}, "duplicate instrument: " + line.words[1]);
        }
    if (!files.empty()) reportMissing();
}

void Sounds::setScale(const Line& line, const std::string& file) {
    Reader reader(line, {file, line.number});
    const float tonic = reader.number("tonic", 0);
    std::vector<int> scale = {0};
    for (std::size_t i = 1; i < line.words.size(); ++i)
        scale.push_back(scale.back() + engine::numberFrom<int>(line.words[i]).value_or(0));
    reader.reportUnused();
    if (tonic < 1 || scale.size() != 8 || scale.back() != 12)
        return reader.complain("expected: scale, seven steps with a sum of 12 semitones, tonic=hertz");
    scale.pop_back();
    orchestra_.scale = scale;
    orchestra_.tonic = tonic;
}

void Sounds::add(const Line& line, const std::string& file) {
    if ((line.words.front() != "music" && line.words.front() != "effect") || line.words.size() != 2)
        return report({file, line.number}, "expected: music NAME or effect NAME");
    const std::string name = packagedName(line.words[0] + '/' + line.words[1]);
    if (std::any_of(sounds_.begin(), sounds_.end(), [&](const Sound& sound) { return sound.name == name; }))
        report({file, line.number}, "duplicate sound: " + line.words[1]);
    sounds_.push_back({line, file, name});
}

void Sounds::reportMissing() const {
    if (orchestra_.scale.empty()) report({"sounds"}, "missing scale");
    std::string missing;
    for (const std::string asked : kAskedFor)
        if (std::none_of(sounds_.begin(), sounds_.end(),
                         [&](const Sound& sound) { return sound.name == packagedName(asked); }))
            missing += ' ' + asked;
    if (!missing.empty()) report({"sounds"}, "missing sounds:" + missing);
}

Stereo Sounds::play(const Sound& sound, const Score& score) const {
    if (score.length <= 0 || orchestra_.scale.empty()) return {};
    Stereo result = sound.isMusic() ? mixMusic(score, orchestra_) : mixEffect(score, orchestra_);
    const float loud = sound.isMusic() ? loudness(result, kRate) : loudestMoment(result, kRate);
    amplify(result, std::pow(10.0f, (score.loud - loud) / 20));
    return result;
}

void Sounds::pack(Package& package, const std::filesystem::path& recordFile) const {
    BuildCache record(package, recordFile, orchestraLines_);
    std::vector<const Sound*> changed;
    std::vector<std::string> sources;
    for (const Sound& sound : sounds_)
        if (const std::string source = record.sourceOf(textOf({sound.line})); !record.holds(source)) {
            changed.push_back(&sound);
            sources.push_back(source);
        }
    record.save();
    std::vector<std::string> bytes(changed.size());
    inParallel(changed.size(), [&](std::size_t i) {
        const Sound& sound = *changed[i];
        bytes[i] = encodeMp3(play(sound, readScore(sound.line, sound.file)));
        if (bytes[i].empty()) report({sound.file, sound.line.number}, "MP3 encoding failed");
    });
    for (std::size_t i = 0; i < changed.size(); ++i) record.write({{changed[i]->name, bytes[i]}}, sources[i]);
    if (!hasProblems()) record.save();
}

std::optional<engine::Image> Sounds::show(const std::string& name) const {
    const auto sound =
        std::find_if(sounds_.begin(), sounds_.end(), [&](const Sound& sound) { return sound.line.words[1] == name; });
    if (sound == sounds_.end()) return std::nullopt;
    const Score score = readScore(sound->line, sound->file);
    if (!orchestra_.scale.empty())
        for (const std::string& clash : clashes(score, orchestra_)) std::printf("%s\n", clash.c_str());
    return spectrogram(play(*sound, score), orchestra_.tonic * 2);
}

}  // namespace package
