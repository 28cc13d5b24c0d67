#include "engine/Audio.h"

#include <utility>

#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/sound/SoundCard.h"

namespace engine {
namespace {
constexpr std::size_t kMaxRecordedEffects = 1000;
}

Audio::Audio() {
    Files::instance().onContentInvalidated([this] { sendToOutput([](SoundCard& card) { card.effects.unloadAll(); }); });
}

Audio& Audio::instance() {
    static auto* const audio = new Audio;
    return *audio;
}

void Audio::sendToOutput(std::function<void(SoundCard&)> task) const {
    if (output_) output_(std::move(task));
}

// --- Music

void Audio::playMusic(const std::string& file, bool loops) {
    music_ = file;
    musicLoops_ = loops;
    loadedFiles_.insert(file);
    sendToOutput([=](SoundCard& card) { card.music.play({file, loops}); });
}

/// Only marks the file as loaded. Music is streamed during playback, so there is nothing to load in advance.
void Audio::preloadMusic(const std::string& file) { loadedFiles_.insert(file); }

void Audio::stopMusic() {
    music_.clear();
    sendToOutput([](SoundCard& card) { card.music.stop(); });
    // Also reset the paused state, so that the music isn't paused if the game is started again in the same process.
    resumeMusic();
}

void Audio::pauseMusic() {
    musicPaused_ = true;
    sendToOutput([](SoundCard& card) { card.music.pause(); });
}

void Audio::resumeMusic() {
    musicPaused_ = false;
    sendToOutput([](SoundCard& card) { card.music.resume(); });
}

// --- Effects

void Audio::playEffect(const std::string& file) {
    // Record the effect, so that tests can check which effects have been played.
    if (playedEffects_.size() == kMaxRecordedEffects) playedEffects_.erase(playedEffects_.begin());
    playedEffects_.push_back(file);
    loadedFiles_.insert(file);
    const std::int64_t now = monotonicMilliseconds();        // constant during a frame
    if (frameMilliseconds_ != now) effectsInFrame_.clear();  // a new frame has begun
    frameMilliseconds_ = now;
    const bool isFirstInFrame = effectsInFrame_.insert(file).second;
    if (isFirstInFrame) sendToOutput([=](SoundCard& card) { card.effects.play(file); });
}

void Audio::preloadEffect(const std::string& file) {
    loadedFiles_.insert(file);
    sendToOutput([=](SoundCard& card) { card.effects.load(file); });
}

void Audio::unloadEffect(const std::string& file) {
    loadedFiles_.erase(file);
    sendToOutput([=](SoundCard& card) { card.effects.unload(file); });
}

void Audio::stopEffects() {
    sendToOutput([](SoundCard& card) { card.effects.stop(); });
}

void Audio::pauseEffects() {
    effectsPaused_ = true;
    sendToOutput([](SoundCard& card) { card.effects.pause(); });
}

void Audio::resumeEffects() {
    effectsPaused_ = false;
    sendToOutput([](SoundCard& card) { card.effects.resume(); });
}

}  // namespace engine
