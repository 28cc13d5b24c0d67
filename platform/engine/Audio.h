// Music and sound effects. If a file is missing, nothing is played.
#pragma once
#include <cstdint>
#include <functional>
#include <set>
#include <string>
#include <vector>

namespace engine {

class SoundCard;

/// Keeps track of the music and sound effects that the game has requested and passes the requests to the sound output
/// (see `setOutput`).
class Audio {
public:
    static Audio& instance();

    /// Function that receives each request as a task and runs it on the sound card, possibly on another thread. If no
    /// output is set, the game is silent.
    using Output = std::function<void(std::function<void(SoundCard&)>)>;
    void setOutput(Output output) { output_ = std::move(output); }

    void playMusic(const std::string& file, bool loops);
    void preloadMusic(const std::string& file);
    /// Stops the music. Its file stays loaded.
    void stopMusic();
    /// Pauses the current music, and any music that is started before `resumeMusic` is called.
    void pauseMusic();
    void resumeMusic();
    bool isMusicPlaying() const { return !music_.empty() && !musicPaused_; }

    /// Plays a sound effect. If the same effect is requested several times in one frame, it is played only once.
    void playEffect(const std::string& file);
    void preloadEffect(const std::string& file);
    void unloadEffect(const std::string& file);
    void stopEffects();
    void pauseEffects();
    void resumeEffects();

    // State for tests to check.
    const std::string& music() const { return music_; }
    bool musicLoops() const { return musicLoops_; }
    bool areEffectsPaused() const { return effectsPaused_; }
    const std::vector<std::string>& playedEffects() const { return playedEffects_; }
    void clearPlayedEffects() { playedEffects_.clear(); }
    bool isLoaded(const std::string& file) const { return loadedFiles_.contains(file); }

private:
    Audio();
    void sendToOutput(std::function<void(SoundCard&)> task) const;

    Output output_;
    std::string music_;
    bool musicLoops_ = false;
    bool musicPaused_ = false;
    bool effectsPaused_ = false;
    std::vector<std::string> playedEffects_;  // the most recent ones, oldest first
    std::set<std::string> loadedFiles_;
    std::int64_t frameMilliseconds_ = -1;  // time of the frame in which the last effect was played
    std::set<std::string> effectsInFrame_;
};

}  // namespace engine
