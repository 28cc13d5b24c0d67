#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace engine {

/// Reads a sound file piece by piece. A file that can't be played is logged only once.
class SoundFile {
public:
    /// Returns null if the file is missing or isn't a sound file.
    static std::unique_ptr<SoundFile> open(const std::string& name);
    ~SoundFile();

    /// Returns the sample rate, in frames per second.
    int sampleRate() const;
    /// Reads the next frames in stereo: a left and a right value for each frame. Mono files are converted. Returns the
    /// number of values, which is 0 at the end of the file.
    std::size_t read(std::span<float> values);
    /// Returns the index of the next frame.
    std::int64_t position() const;
    /// Seeks to this frame. Does nothing if the file is shorter.
    void seekTo(std::int64_t position);
    /// Seeks to the first frame. Returns false if the file is damaged or has no frames.
    bool rewind();
    /// Whether the file is truncated, which is only detected when its end has been reached.
    bool isDamaged() const;

private:
    struct State;
    explicit SoundFile(std::unique_ptr<State> state);
    std::unique_ptr<State> state_;
};

}  // namespace engine
