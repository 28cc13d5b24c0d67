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

    /// Writes the sounds to the package. The file `record` stores which sounds earlier runs have rendered, so that
    /// unchanged sounds aren't rendered again.
    void pack(Package& package, const std::filesystem::path& record) const;
    /// Returns a spectrogram of the sound with this name, such as "town", and prints its dissonant notes to the
    /// terminal. Returns an empty optional if there is no such sound.
    std::optional<engine::Image> show(const std::string& name) const;

private:
    struct Sound {
        Line line;
        std::string file;
        std::string name;  // file name in the package
        bool isMusic() const { return line.words.front() == "music"; }
    };
    void setScale(const Line& line, const std::string& file);
    void add(const Line& line, const std::string& file);
    void reportMissing() const;
    Stereo play(const Sound& sound, const Score& score) const;

    Orchestra orchestra_;
    std::string orchestraLines_;
    std::vector<Sound> sounds_;
};

}  // namespace package
