// Every sound of the game is played by instruments from scores, which stand in "sounds/*.txt".
#pragma once
#include <filesystem>
#include <optional>

#include "engine/Image.h"
#include "sound/Mix.h"

namespace package {

class Sounds {
public:
    explicit Sounds(const Content& content);

    /// `record`: a file that tells the next run what this one has made; only what has changed is played again.
    void pack(Package& package, const std::filesystem::path& record) const;
    /// A picture of the sound of this name, such as "town"; what may grate in it goes to the terminal. Empty when none
    /// is called so.
    std::optional<engine::Image> show(const std::string& name) const;

private:
    struct Sound {
        Line line;
        std::string file;
        std::string name;  // in the package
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
