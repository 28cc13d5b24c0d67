// All sound of the client: one music at a time, and effects, as far as the player's settings allow them.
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

    /// Asking again for the same music changes nothing. It is remembered also while music is off.
    void playMusic(const std::string& file, bool loops);
    void preloadMusic(const std::string& file);
    void stopMusic();

    void playUiEffect(UiEffect effect);
    void preloadEffect(const std::string& file);
    void unloadAllEffects();
    /// Silences what sounds.
    void stopEffects();

    // The sounds of battles, by their number.
    static std::string effectFileNameForClassId(unsigned classId);
    void playEffectWithClassId(unsigned classId);
    void preloadEffectWithClassId(unsigned classId);

private:
    std::string music_;
    std::vector<std::string> preloaded_;
};

}  // namespace qorv::utility
