// Music and sound effects. This device only keeps their state; a missing file is silent.
#pragma once
#include <set>
#include <string>
#include <vector>

namespace engine {

class Audio {
public:
    static Audio& instance();

    void playMusic(const std::string& file, bool loops);
    void preloadMusic(const std::string& file);
    /// Its data stays loaded.
    void stopMusic();
    void pauseMusic();
    void resumeMusic();
    bool isMusicPlaying() const { return !music_.empty() && !musicPaused_; }

    void playEffect(const std::string& file);
    void preloadEffect(const std::string& file);
    void unloadEffect(const std::string& file);
    void pauseEffects() { effectsPaused_ = true; }
    void resumeEffects() { effectsPaused_ = false; }

    // What tests look at.
    const std::string& music() const { return music_; }
    bool musicLoops() const { return musicLoops_; }
    bool areEffectsPaused() const { return effectsPaused_; }
    const std::vector<std::string>& playedEffects() const { return playedEffects_; }
    void forgetPlayedEffects() { playedEffects_.clear(); }
    bool isLoaded(const std::string& file) const { return loaded_.contains(file); }

private:
    Audio() = default;
    std::string music_;
    bool musicLoops_ = false;
    bool musicPaused_ = false;
    bool effectsPaused_ = false;
    std::vector<std::string> playedEffects_;  // the last ones only
    std::set<std::string> loaded_;
};

}  // namespace engine
