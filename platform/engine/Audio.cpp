#include "engine/Audio.h"

namespace engine {
namespace {
constexpr std::size_t kEffectsKept = 1000;
}

Audio& Audio::instance() {
    static auto* const audio = new Audio;
    return *audio;
}

void Audio::playMusic(const std::string& file, bool loops) {
    music_ = file;
    musicLoops_ = loops;
    musicPaused_ = false;
    loaded_.insert(file);
}

void Audio::preloadMusic(const std::string& file) { loaded_.insert(file); }

void Audio::stopMusic() {
    music_.clear();
    musicPaused_ = false;
}

void Audio::pauseMusic() { musicPaused_ = !music_.empty(); }
void Audio::resumeMusic() { musicPaused_ = false; }

void Audio::playEffect(const std::string& file) {
    if (playedEffects_.size() == kEffectsKept) playedEffects_.erase(playedEffects_.begin());
    playedEffects_.push_back(file);
    loaded_.insert(file);
}

void Audio::preloadEffect(const std::string& file) { loaded_.insert(file); }
void Audio::unloadEffect(const std::string& file) { loaded_.erase(file); }

}  // namespace engine
