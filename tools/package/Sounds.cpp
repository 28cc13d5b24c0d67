/*
 * Turns the lines of the "sounds" folder into MP3 files in the package. The constructor collects
 * the scale, the instruments and the sound lines, but it doesn't interpret any scores. `pack` and
 * `drawSpectrogramOf` read those later, when the orchestra is complete, so a sound may stand above
 * the instruments in the files. Both go through `render`, which mixes a score and brings it to its
 * requested loudness. Mistakes in the content are reported and reading continues, so one run can
 * show several of them.
 */
#include "Sounds.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "BuildCache.h"
#include "Parallel.h"
#include "Reader.h"
#include "sound/Dissonances.h"
#include "sound/Loudness.h"
#include "sound/Mp3.h"
#include "sound/Spectrogram.h"

namespace package {
namespace {

/// Sounds that must exist. The client plays most of them by name; the numbered ones are used in battles.
constexpr const char* kRequiredSounds[] = {"music/title",   "music/town",      "music/campaign", "music/battle",
                                           "effect/button", "effect/upgrade",  "effect/gain",    "effect/win",
                                           "effect/lose",   "effect/drawcard", "effect/openbox", "effect/enter",
                                           "effect/1",      "effect/2",        "effect/3",       "effect/4"};

// Turns "music/title" into "media/music/title.mp3". `addSound` and `reportMissingSounds` both use
// it, so their names can be compared.
std::string packagedNameOf(const std::string& name) { return "media/" + name + ".mp3"; }

/// Amplifies a sound. Peaks near the limit, such as drum beats, are compressed smoothly instead of clipped. The limit
/// leaves headroom because MP3 encoding can raise peaks slightly.
void amplify(Stereo& sound, float gain) {
    // Samples up to 0.4 are only multiplied. Above that, `tanh` maps the excess into the remaining
    // 0.23. Its slope is 1 at zero, so the curve continues without a kink. A sample of 0.8 after
    // the gain has an excess of 0.4 and becomes 0.4 + 0.23 * tanh(1.74), about 0.62.
    constexpr float kUncompressedLimit = 0.4f, kLimit = 0.63f;
    constexpr float kCompressedRange = kLimit - kUncompressedLimit;
    for (Samples* const channel : {&sound.left, &sound.right})
        for (float& sample : *channel) {
            sample *= gain;
            const float excess = std::abs(sample) - kUncompressedLimit;
            if (excess <= 0) continue;
            const float compressed = kUncompressedLimit + kCompressedRange * std::tanh(excess / kCompressedRange);
            sample = std::copysign(compressed, sample);
        }
}

}  // namespace

Sounds::Sounds(const Content& content) {
    const std::vector<SourceFile> files = content.files("sounds");
    for (const SourceFile& source : files)
        for (const Line& line : readLines(source)) {
            const std::string& kind = line.words.front();
            const bool affectsAllSounds = kind == "scale" || kind == "instrument";
            // These lines become part of the cache's key, so that a changed instrument causes all
            // sounds to be rendered again.
            if (affectsAllSounds) commonSourceLines_ += textOf({line});
            if (kind == "scale")
                readScale(line, source.path);
            else if (kind == "instrument")
                readInstrument(line, source.path);
            else
                addSound(line, source.path);
        }
    if (!files.empty()) reportMissingSounds();  // skipped in tests whose content has no sounds
}

void Sounds::readScale(const Line& line, const std::string& file) {
    Reader reader(line, {file, line.number});
    const float baseFrequency = reader.number("tonic", 0);
    std::vector<int> scale = {0};
    // Adds up the steps: "2 2 1 2 2 2 1" becomes 0, 2, 4, 5, 7, 9, 11, 12. That is why a valid
    // scale has eight entries here and ends with 12.
    for (std::size_t i = 1; i < line.words.size(); ++i) {
        const int semitones = engine::parseNumber<int>(line.words[i]).value_or(0);
        scale.push_back(scale.back() + semitones);
    }
    reader.reportUnknownProperties();
    if (baseFrequency < 1 || scale.size() != 8 || scale.back() != 12)
        return reader.reportErrorHere("expected: scale, seven steps with a sum of 12 semitones, tonic=hertz");
    scale.pop_back();  // removes the first note of the next octave
    // Assigned only after the checks. An invalid line leaves the orchestra as it was, and an empty
    // scale tells the other methods that there is no valid one.
    orchestra_.scale = scale;
    orchestra_.baseFrequency = baseFrequency;
}

void Sounds::readInstrument(const Line& line, const std::string& file) {
    InstrumentPtr instrument = createInstrument(line, file);
    if (!instrument) return;
    const std::string& name = line.words[1];
    // `emplace` doesn't replace an existing instrument, so the first definition stays in use.
    const bool isNewName = orchestra_.instruments.emplace(name, std::move(instrument)).second;
    if (!isNewName) reportError({file, line.number}, "duplicate instrument: " + name);
}

void Sounds::addSound(const Line& line, const std::string& file) {
    const bool isSound = line.words.front() == "music" || line.words.front() == "effect";
    // Also catches misspelled kinds, because the constructor passes everything here that isn't a
    // scale or an instrument. Other methods rely on each stored line having exactly two words.
    if (!isSound || line.words.size() != 2)
        return reportError({file, line.number}, "expected: music NAME or effect NAME");
    const std::string packagedName = packagedNameOf(line.words[0] + '/' + line.words[1]);
    const bool isDuplicate = std::any_of(sounds_.begin(), sounds_.end(),
                                         [&](const Sound& sound) { return sound.packagedName == packagedName; });
    if (isDuplicate) reportError({file, line.number}, "duplicate sound: " + line.words[1]);
    sounds_.push_back({line, file, packagedName});
}

// Gathers the missing names into a single message. No source line can be blamed for them, so the
// location names just the folder.
void Sounds::reportMissingSounds() const {
    if (orchestra_.scale.empty()) reportError({"sounds"}, "missing scale");
    std::string missingNames;
    for (const std::string name : kRequiredSounds) {
        const bool isMissing = std::none_of(sounds_.begin(), sounds_.end(), [&](const Sound& sound) {
            return sound.packagedName == packagedNameOf(name);
        });
        if (isMissing) missingNames += ' ' + name;
    }
    if (!missingNames.empty()) reportError({"sounds"}, "missing sounds:" + missingNames);
}

Stereo Sounds::render(const Sound& sound, const Score& score) const {
    if (score.length <= 0 || orchestra_.scale.empty()) return {};
    Stereo samples = sound.isMusic() ? mixMusic(score, orchestra_) : mixEffect(score, orchestra_);
    const float currentLoudness = sound.isMusic() ? loudness(samples, kSampleRate) : maxLoudness(samples, kSampleRate);
    // Converts the difference in decibels into a factor: 6 dB too quiet gives 10^(6/20), about 2.
    // `amplify` may then compress peaks, so the result can end up slightly below the requested
    // loudness.
    const float gain = std::pow(10.0f, (score.loudness - currentLoudness) / 20);
    amplify(samples, gain);
    return samples;
}

void Sounds::pack(Package& package, const std::filesystem::path& cacheFile) const {
    BuildCache cache(package, cacheFile, commonSourceLines_);
    // Both vectors have the same order: the hash at an index belongs to the sound at that index.
    // The pointers stay valid because `sounds_` doesn't change during packing.
    std::vector<const Sound*> changedSounds;
    std::vector<std::string> changedSourceHashes;
    for (const Sound& sound : sounds_) {
        const std::string sourceHash = cache.sourceHashOf(textOf({sound.line}));
        const bool isUnchanged = cache.keepFilesFrom(sourceHash);
        if (isUnchanged) continue;
        changedSounds.push_back(&sound);
        changedSourceHashes.push_back(sourceHash);
    }
    // Remove the entries of changed sounds before replacing their files. Otherwise, if packaging failed halfway, the
    // cache would still assign the new files to their old source lines.
    cache.save();
    // Sized in advance so that each task writes only to its own element and needs no lock. The
    // package and the cache are used only outside the parallel part.
    std::vector<std::string> files(changedSounds.size());
    runInParallel(changedSounds.size(), [&](std::size_t i) {
        const Sound& sound = *changedSounds[i];
        files[i] = encodeMp3(render(sound, readScore(sound.line, sound.file)));
        if (files[i].empty()) reportError({sound.file, sound.line.number}, "MP3 encoding failed");
    });
    for (std::size_t i = 0; i < changedSounds.size(); ++i)
        cache.write({{changedSounds[i]->packagedName, files[i]}}, changedSourceHashes[i]);
    // After an error, the saved cache still lacks the changed sounds, so the next run renders them
    // again. `hasErrors` covers the whole program, so errors from elsewhere have the same effect.
    if (!hasErrors()) cache.save();
}

std::optional<engine::Image> Sounds::drawSpectrogramOf(const std::string& name) const {
    // Compares the name without its kind, so if a piece of music and an effect share one, the
    // first in reading order is used.
    const auto sound =
        std::find_if(sounds_.begin(), sounds_.end(), [&](const Sound& sound) { return sound.line.words[1] == name; });
    if (sound == sounds_.end()) return std::nullopt;
    const Score score = readScore(sound->line, sound->file);
    if (!orchestra_.scale.empty())
        for (const std::string& line : findDissonances(score, orchestra_)) std::printf("%s\n", line.c_str());
    return drawSpectrogram(render(*sound, score), orchestra_.baseFrequency * 2);
}

}  // namespace package
