#include "engine/sound/SoundEffects.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>

#include "engine/sound/SoundFile.h"

namespace engine {
namespace {

using namespace std::chrono_literals;

ALint stateOf(ALuint voice) {
    ALint state = 0;
    alGetSourcei(voice, AL_SOURCE_STATE, &state);
    return state;
}
bool isFree(ALuint voice) {
    const ALint state = stateOf(voice);
    return state == AL_INITIAL || state == AL_STOPPED;
}

/// Returns an OpenAL buffer with the content of a sound file, or 0 if it can't be played.
ALuint makeBuffer(const std::string& name) {
    if (!alcGetCurrentContext()) return 0;  // there is no sound card
    const auto file = SoundFile::open(name);
    if (!file) return 0;
    std::vector<float> all, part(std::size_t(file->rate()) * 2);
    while (const std::size_t length = file->read(part))
        all.insert(all.end(), part.begin(), part.begin() + long(length));
    if (file->isDamaged()) return 0;
    ALuint buffer = 0;
    alGenBuffers(1, &buffer);
    alBufferData(buffer, AL_FORMAT_STEREO_FLOAT32, all.data(), ALsizei(all.size() * sizeof(float)), file->rate());
    return buffer;
}

}  // namespace

SoundEffects::SoundEffects() { alGenSources(ALsizei(voices_.size()), voices_.data()); }

// --- Loading

void SoundEffects::load(const std::string& file) {
    if (!loaded_.contains(file)) loaded_[file] = makeBuffer(file);
}

void SoundEffects::unload(const std::string& file) {
    if (const auto effect = loaded_.extract(file); effect && effect.mapped() != 0) unloaded_.push_back(effect.mapped());
    forgetUnloaded();
}

void SoundEffects::unloadAll() {
    while (!loaded_.empty()) unload(loaded_.begin()->first);
}

void SoundEffects::forgetUnloaded() {
    for (const ALuint voice : voices_)
        if (isFree(voice)) alSourcei(voice, AL_BUFFER, 0);
    alGetError();
    std::erase_if(unloaded_, [](ALuint buffer) {
        alDeleteBuffers(1, &buffer);
        return alGetError() == AL_NO_ERROR;  // fails while the buffer is being played
    });
}

// --- Playback

void SoundEffects::play(const std::string& file) {
    load(file);
    if (isPaused_ || loaded_[file] == 0) return;
    advance();
    auto voice = std::find_if(voices_.begin(), voices_.end(), isFree);
    if (voice == voices_.end()) voice = voices_.begin();
    alSourceStop(*voice);
    alSourcei(*voice, AL_BUFFER, ALint(loaded_[file]));
    alSourcef(*voice, AL_GAIN, 1);
    alSourcePlay(*voice);
    std::rotate(voice, voice + 1, voices_.end());
}

void SoundEffects::stop() { silence(alSourceStopv); }

void SoundEffects::pause() {
    isPaused_ = true;
    silence(alSourcePausev);
}

void SoundEffects::resume() {
    isPaused_ = false;
    advance();
    for (const ALuint voice : voices_) {
        alSourcef(voice, AL_GAIN, 1);
        if (stateOf(voice) == AL_PAUSED) alSourcePlay(voice);
    }
}

/// Mutes all sounds now. The next `advance` calls `then` to stop or pause them. Stopping them without muting them first
/// would cause a click.
void SoundEffects::silence(void (*then)(int count, const unsigned* voices)) {
    advance();
    for (const ALuint voice : voices_) alSourcef(voice, AL_GAIN, 0);
    due_ = then;
}

void SoundEffects::advance() {
    if (due_) due_(int(voices_.size()), voices_.data());
    due_ = nullptr;
}

std::chrono::milliseconds SoundEffects::rest() const { return due_ ? 20ms : 1h; }

}  // namespace engine
