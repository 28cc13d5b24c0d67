#include "utility/SoundManager.h"

#include "engine/Audio.h"
#include "global_data/AppSetting.h"

namespace qorv::utility {
namespace {

constexpr const char* kUiEffectFiles[] = {
    "media/effect/button.mp3", "media/effect/upgrade.mp3",  "media/effect/gain.mp3",    "media/effect/win.mp3",
    "media/effect/lose.mp3",   "media/effect/drawcard.mp3", "media/effect/openbox.mp3", "media/effect/enter.mp3"};

engine::Audio& audio() { return engine::Audio::instance(); }
bool isMusicEnabled() { return global_data::AppSetting::instance().isMusicEnabled(); }
bool areEffectsEnabled() { return global_data::AppSetting::instance().isSoundEffectEnabled(); }

}  // namespace

SoundManager::SoundManager() { audio().preloadEffect(kUiEffectFiles[kButton]); }

void SoundManager::playMusic(const std::string& file, bool loops) {
    if (file == currentMusic_) return;
    if (isMusicEnabled()) audio().playMusic(file, loops);
    // The file becomes the current music even if music is turned off. To start it after music has been turned on, call
    // `stopMusic` before `playMusic`, which otherwise ignores the current music.
    currentMusic_ = file;
}

void SoundManager::preloadMusic(const std::string& file) {
    if (file != currentMusic_ && isMusicEnabled()) audio().preloadMusic(file);
}

void SoundManager::stopMusic() {
    currentMusic_.clear();
    audio().stopMusic();
}

void SoundManager::playUiEffect(UiEffect effect) {
    if (areEffectsEnabled()) audio().playEffect(kUiEffectFiles[effect]);
}

void SoundManager::preloadEffect(const std::string& file) {
    if (!areEffectsEnabled()) return;
    audio().preloadEffect(file);
    preloadedEffects_.push_back(file);
}

void SoundManager::unloadAllEffects() {
    for (const std::string& file : preloadedEffects_) audio().unloadEffect(file);
    preloadedEffects_.clear();
}

void SoundManager::stopEffects() { audio().stopEffects(); }

std::string SoundManager::effectFileNameForClassId(unsigned classId) {
    return "media/effect/" + std::to_string(classId) + ".mp3";
}

void SoundManager::playEffectWithClassId(unsigned classId) {
    if (areEffectsEnabled()) audio().playEffect(effectFileNameForClassId(classId));
}

void SoundManager::preloadEffectWithClassId(unsigned classId) { preloadEffect(effectFileNameForClassId(classId)); }

}  // namespace qorv::utility
