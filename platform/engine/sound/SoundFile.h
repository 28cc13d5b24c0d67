// A file of sound, read piece by piece.
#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace engine {

/// What cannot be played leaves one line in the log, however often it is asked for.
class SoundFile {
public:
    /// Null when it is missing, or no sound.
    static std::unique_ptr<SoundFile> open(const std::string& name);
    ~SoundFile();

    /// Frames in a second.
    int rate() const;
    /// The next frames, each a left and a right value, whatever the file holds. Returns the count of values: 0 at the
    /// end.
    std::size_t read(std::span<float> values);
    /// How many frames lie before the next one.
    std::int64_t position() const;
    /// There the next frame is read, if it has so many.
    void moveTo(std::int64_t position);
    /// Back to its first frame. False when there is nothing to play again.
    bool rewind();
    /// It ends earlier than it says. Known at that end.
    bool isDamaged() const;

private:
    struct State;
    explicit SoundFile(std::unique_ptr<State> state);
    std::unique_ptr<State> state_;
};

}  // namespace engine
