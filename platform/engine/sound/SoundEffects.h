#pragma once
#include <array>
#include <chrono>
#include <map>
#include <string>
#include <vector>

namespace engine {

/// Plays short sound effects, which can overlap. An effect is decoded completely when it is loaded or first played, and
/// stays in memory until it is unloaded.
class SoundEffects {
public:
    /// The constructor and all methods need a current OpenAL context. Destroying the context also destroys the sources
    /// and buffers of this object.
    SoundEffects();

    void load(const std::string& file);
    /// Unloads an effect. If it is playing, it plays to the end.
    void unload(const std::string& file);
    void unloadAll();

    /// Plays an effect, unless the effects are paused.
    void play(const std::string& file);
    void stop();
    void pause();
    void resume();
    bool arePaused() const { return isPaused_; }

    void advance();
    /// Returns how long the caller can wait before the next call to `advance`, unless it calls another method first.
    std::chrono::milliseconds maxIdleTime() const;

private:
    void muteThen(void (*stopOrPause)(int count, const unsigned* sources));
    void deleteUnloadedBuffers();

    std::array<unsigned, 12> sources_{};            // OpenAL sources, least recently used first
    std::map<std::string, unsigned> bufferByFile_;  // buffer of each file; 0 if it can't be played
    std::vector<unsigned> unloadedBuffers_;         // buffers of unloaded effects, kept until playback ends
    bool isPaused_ = false;
    void (*pendingCall_)(int count,
                         const unsigned* sources) = nullptr;  // stops or pauses the sources once they are muted
};

}  // namespace engine
