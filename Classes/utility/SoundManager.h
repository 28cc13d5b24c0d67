// Plays the client's music and sound effects, unless the player has turned them off. Only one piece of music plays at a
// time.
#pragma once
#include <string>
#include <vector>

#include "utility/Singleton.h"

namespace qorv::utility {

class SoundManager : public Singleton<SoundManager> {
public:
    enum UiEffect { kButton, kUpgrade, kGain, kWin, kLose, kDrawCard, kOpenBox, kEnter };

    SoundManager();
    virtual ~SoundManager() = default;

    /// Plays a music file. Does nothing if this file is already the current music. If music is turned off, the file
    /// becomes the current music without being played. To play it after music has been turned on, call `stopMusic`,
    /// then `playMusic`.
    void playMusic(const std::string& file, bool loops);
    void preloadMusic(const std::string& file);
    void stopMusic();

    void playUiEffect(UiEffect effect);
    void preloadEffect(const std::string& file);
    void unloadAllEffects();
    /// Stops all effects that are currently playing.
    void stopEffects();

    // Battle sound effects, identified by their class ID.
    static std::string effectFileNameForClassId(unsigned classId);
    void playEffectWithClassId(unsigned classId);
    void preloadEffectWithClassId(unsigned classId);

private:
    std::string currentMusic_;
    std::vector<std::string> preloadedEffects_;
};

}  // namespace qorv::utility
