#include "utility/SoundManager.h"

#include "engine/Audio.h"
#include "global_data/AppSetting.h"

namespace qorv::utility {
namespace {

constexpr const char* kUiEffects[] = {
    "media/effect/button.mp3", "media/effect/upgrade.mp3",  "media/effect/gain.mp3",    "media/effect/win.mp3",
    "media/effect/lose.mp3",   "media/effect/drawcard.mp3", "media/effect/openbox.mp3", "media/effect/enter.mp3"};

engine::Audio& audio() { return engine::Audio::instance(); }
bool hasMusic() { return global_data::AppSetting::instance().isMusicEnabled(); }
bool hasEffects() { return global_data::AppSetting::instance().isSoundEffectEnabled(); }

}  // namespace

SoundManager::SoundManager() { audio().preloadEffect(kUiEffects[kButton]); }

void SoundManager::playMusic(const std::string& file, bool loops) {
    if (file == music_) return;
    if (hasMusic()) audio().playMusic(file, loops);
    music_ = file;
}

void SoundManager::preloadMusic(const std::string& file) {
    if (file != music_ && hasMusic()) audio().preloadMusic(file);
}

void SoundManager::stopMusic() {
    music_.clear();
    audio().stopMusic();
}

void SoundManager::playUiEffect(UiEffect effect) {
    if (hasEffects()) audio().playEffect(kUiEffects[effect]);
}

void SoundManager::preloadEffect(const std::string& file) {
    if (!hasEffects()) return;
    audio().preloadEffect(file);
    preloaded_.push_back(file);
}

void SoundManager::unloadAllEffects() {
    for (const std::string& file : preloaded_) audio().unloadEffect(file);
    preloaded_.clear();
}

void SoundManager::stopEffects() { audio().stopEffects(); }

std::string SoundManager::effectFileNameForClassId(unsigned classId) {
    return "media/effect/" + std::to_string(classId) + ".mp3";
}

void SoundManager::playEffectWithClassId(unsigned classId) {
    if (hasEffects()) audio().playEffect(effectFileNameForClassId(classId));
}

void SoundManager::preloadEffectWithClassId(unsigned classId) { preloadEffect(effectFileNameForClassId(classId)); }

}  // namespace qorv::utility
