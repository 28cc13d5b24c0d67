// Music and sound effects. A missing file is silent.
#pragma once
#include <cstdint>
#include <functional>
#include <set>
#include <string>
#include <vector>

namespace engine {

class SoundCard;

/// Keeps the state of what is asked for, and passes it on to whoever plays it.
class Audio {
public:
    static Audio& instance();

    /// Is told what to do on a sound card, which it may do later and on another thread. Without one all is silent.
    using Output = std::function<void(std::function<void(SoundCard&)>)>;
    void setOutput(Output output) { output_ = std::move(output); }

    void playMusic(const std::string& file, bool loops);
    void preloadMusic(const std::string& file);
    /// Its data stays loaded.
    void stopMusic();
    /// Also what is played before it is resumed.
    void pauseMusic();
    void resumeMusic();
    bool isMusicPlaying() const { return !music_.empty() && !musicPaused_; }

    /// The same effect sounds once in a frame.
    void playEffect(const std::string& file);
    void preloadEffect(const std::string& file);
    void unloadEffect(const std::string& file);
    void stopEffects();
    void pauseEffects();
    void resumeEffects();

    // What tests look at.
    const std::string& music() const { return music_; }
    bool musicLoops() const { return musicLoops_; }
    bool areEffectsPaused() const { return effectsPaused_; }
    const std::vector<std::string>& playedEffects() const { return playedEffects_; }
    void forgetPlayedEffects() { playedEffects_.clear(); }
    bool isLoaded(const std::string& file) const { return loaded_.contains(file); }

private:
    Audio();
    void tell(std::function<void(SoundCard&)> task) const;

    Output output_;
    std::string music_;
    bool musicLoops_ = false;
    bool musicPaused_ = false;
    bool effectsPaused_ = false;
    std::vector<std::string> playedEffects_;  // the last ones only
    std::set<std::string> loaded_;
    std::int64_t frame_ = -1;  // by its time
    std::set<std::string> effectsOfFrame_;
};

}  // namespace engine
