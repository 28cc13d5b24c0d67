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

/// Plays one piece of music at a time, and decodes it during playback.
///
/// When the music changes, the current piece fades out before the next one begins. If the current piece is requested
/// again during the fade-out, it fades back in. When a looping piece is played again, it resumes where it was
/// interrupted: players usually leave a scene before its music ends, and shouldn't always hear only the beginning.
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

    void play(const Piece& piece) { requestedPiece_ = piece; }
    void stop() { requestedPiece_ = {}; }
    void pause() { isPaused_ = true; }
    void resume() { isPaused_ = false; }
    /// Copies the playback state from the previous sound card, so that its music continues.
    void copyStateOf(const Music& previousMusic);

    void advance(float seconds);
    /// Returns how long the caller can wait before the next call to `advance`, unless it calls another method first.
    std::chrono::milliseconds maxIdleTime() const;

private:
    float targetVolume() const { return file_ && requestedPiece_ == currentPiece_ && !isPaused_ ? 1 : 0; }
    bool isRunning() const;
    void changePiece();
    void queueBuffers();
    std::vector<float> decodeNextPart();

    Piece requestedPiece_;
    Piece currentPiece_;                             // differs from the requested piece until it has faded out
    std::map<std::string, std::int64_t> positions_;  // playback position in each file, in audio frames
    bool isPaused_ = false;
    float volume_ = 0;
    std::unique_ptr<SoundFile> file_;  // null if no music is playing
    unsigned source_ = 0;
    std::array<unsigned, 4> buffers_{};
    std::vector<unsigned> unqueuedBuffers_;  // can be filled with the next part of the music
};

}  // namespace engine
