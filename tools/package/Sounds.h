// Renders the game's music and sound effects from the scores in "sounds/*.txt".
#pragma once
#include <filesystem>
#include <optional>

#include "engine/Image.h"
#include "sound/Mix.h"

namespace package {

class Sounds {
public:
    explicit Sounds(const Content& content);

    /// Writes the sounds to the package. `cacheFile` stores which sounds earlier runs have rendered, so that unchanged
    /// sounds aren't rendered again.
    void pack(Package& package, const std::filesystem::path& cacheFile) const;
    /// Returns a spectrogram of the sound with this name, such as "town", and prints its dissonant notes to the
    /// terminal. Returns an empty optional if there is no such sound.
    std::optional<engine::Image> drawSpectrogramOf(const std::string& name) const;

private:
    struct Sound {
        Line line;
        std::string file;
        std::string packagedName;
        bool isMusic() const { return line.words.front() == "music"; }
    };
    void readScale(const Line& line, const std::string& file);
    void readInstrument(const Line& line, const std::string& file);
    void addSound(const Line& line, const std::string& file);
    void reportMissingSounds() const;
    Stereo render(const Sound& sound, const Score& score) const;

    Orchestra orchestra_;
    std::string commonSourceLines_;  // the scale and the instruments; if they change, all sounds are outdated
    std::vector<Sound> sounds_;
};

}  // namespace package
