// The music: one piece at a time, read while it plays.
#pragma once
#include <array>
#include <chrono>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/sound/SoundFile.h"

namespace engine {

/// What it shall play and what it plays are two things. While they differ, or while it is paused, its volume falls;
/// once it is silent, the next piece begins. So every change of mind on the way is heard as a change of volume alone.
/// What loops goes on where it was left: most scenes last shorter than their music, whose beginning alone would be
/// heard.
class Music {
public:
    struct Piece {
        std::string file;  // empty: none
        bool loops = false;
        bool operator==(const Piece&) const = default;
    };

    /// Needs a current sound card, as all here does. Whatever the card has goes with it.
    Music();

    void play(const Piece& piece) { wanted_ = piece; }
    void stop() { wanted_ = {}; }
    void pause() { isPaused_ = true; }
    void resume() { isPaused_ = false; }
    /// What an earlier sound card was to play.
    void takeOver(const Music& earlier);

    void advance(float seconds);
    /// After which `advance` is due, if nothing else happens.
    std::chrono::milliseconds rest() const;

private:
    float wantedVolume() const { return file_ && wanted_ == playing_ && !isPaused_ ? 1 : 0; }
    bool isRunning() const;
    void changePiece();
    void feed();
    std::vector<float> nextPart();

    Piece wanted_, playing_;
    std::map<std::string, std::int64_t> positions_;  // in the files
    bool isPaused_ = false;
    float volume_ = 0;
    std::unique_ptr<SoundFile> file_;  // null when nothing plays
    unsigned source_ = 0;
    std::array<unsigned, 4> buffers_{};
    std::vector<unsigned> idle_;  // buffers without music
};

}  // namespace engine
