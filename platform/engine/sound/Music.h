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

/// Plays one piece of music at a time and decodes it during playback.
///
/// When the music changes, the current piece fades out before the next one begins. If the current piece is requested
/// again during the fade-out, it fades in again. When a looping piece is played again, it continues where it was
/// interrupted. Players usually leave a scene before its music ends, so they would otherwise only hear the beginning.
class Music {
public:
    struct Piece {
        std::string file;  // empty for no music
        bool loops = false;
        bool operator==(const Piece&) const = default;
    };

    /// The constructor and all methods need a current OpenAL context. Destroying the context also destroys the source
    /// and buffers of this object.
    Music();

    void play(const Piece& piece) { wanted_ = piece; }
    void stop() { wanted_ = {}; }
    void pause() { isPaused_ = true; }
    void resume() { isPaused_ = false; }
    /// Takes over the state of the object that belonged to the previous sound card.
    void takeOver(const Music& earlier);

    void advance(float seconds);
    /// Returns how long the caller can wait before the next call to `advance`, unless it calls another method first.
    std::chrono::milliseconds rest() const;

private:
    float wantedVolume() const { return file_ && wanted_ == playing_ && !isPaused_ ? 1 : 0; }
    bool isRunning() const;
    void changePiece();
    void feed();
    std::vector<float> nextPart();

    Piece wanted_, playing_;
    std::map<std::string, std::int64_t> positions_;  // playback position in each file, in audio frames
    bool isPaused_ = false;
    float volume_ = 0;
    std::unique_ptr<SoundFile> file_;  // null if no music is playing
    unsigned source_ = 0;
    std::array<unsigned, 4> buffers_{};
    std::vector<unsigned> idle_;  // buffers that are not queued
};

}  // namespace engine
