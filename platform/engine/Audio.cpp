#include "engine/Audio.h"

#include <utility>

#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/sound/SoundCard.h"

namespace engine {
namespace {
constexpr std::size_t kEffectsKept = 1000;
}

Audio::Audio() {
    Files::instance().onContentInvalidated([this] { tell([](SoundCard& card) { card.effects.unloadAll(); }); });
}

Audio& Audio::instance() {
    static auto* const audio = new Audio;
    return *audio;
}

void Audio::tell(std::function<void(SoundCard&)> task) const {
    if (output_) output_(std::move(task));
}

// --- Music

void Audio::playMusic(const std::string& file, bool loops) {
    music_ = file;
    musicLoops_ = loops;
    loaded_.insert(file);
    tell([=](SoundCard& card) { card.music.play({file, loops}); });
}

/// Only marks the file as loaded. Music is streamed during playback, so there is nothing to load in advance.
void Audio::preloadMusic(const std::string& file) { loaded_.insert(file); }

void Audio::stopMusic() {
    music_.clear();
    tell([](SoundCard& card) { card.music.stop(); });
    // Also reset the paused state. Otherwise, if the game ends while its music is paused, the next game in the same
    // process would start without music.
    resumeMusic();
}

void Audio::pauseMusic() {
    musicPaused_ = true;
    tell([](SoundCard& card) { card.music.pause(); });
}

void Audio::resumeMusic() {
    musicPaused_ = false;
    tell([](SoundCard& card) { card.music.resume(); });
}

// --- Effects

void Audio::playEffect(const std::string& file) {
    if (playedEffects_.size() == kEffectsKept) playedEffects_.erase(playedEffects_.begin());
    playedEffects_.push_back(file);
    loaded_.insert(file);
    if (const auto now = monotonicMilliseconds(); std::exchange(frame_, now) != now) effectsOfFrame_.clear();
    if (effectsOfFrame_.insert(file).second) tell([=](SoundCard& card) { card.effects.play(file); });
}

void Audio::preloadEffect(const std::string& file) {
    loaded_.insert(file);
    tell([=](SoundCard& card) { card.effects.load(file); });
}

void Audio::unloadEffect(const std::string& file) {
    loaded_.erase(file);
    tell([=](SoundCard& card) { card.effects.unload(file); });
}

void Audio::stopEffects() {
    tell([](SoundCard& card) { card.effects.stop(); });
}

void Audio::pauseEffects() {
    effectsPaused_ = true;
    tell([](SoundCard& card) { card.effects.pause(); });
}

void Audio::resumeEffects() {
    effectsPaused_ = false;
    tell([](SoundCard& card) { card.effects.resume(); });
}

}  // namespace engine
