#include "engine/sound/SoundEffects.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>

#include "engine/sound/SoundFile.h"

namespace engine {
namespace {

using namespace std::chrono_literals;

ALint stateOf(ALuint source) {
    ALint state = 0;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    return state;
}
bool isFree(ALuint source) {
    const ALint state = stateOf(source);
    return state == AL_INITIAL || state == AL_STOPPED;
}

/// Returns an OpenAL buffer with the content of a sound file, or 0 if it can't be played.
ALuint createBuffer(const std::string& fileName) {
    if (!alcGetCurrentContext()) return 0;  // there is no sound card
    const auto file = SoundFile::open(fileName);
    if (!file) return 0;
    std::vector<float> values, newValues(std::size_t(file->sampleRate()) * 2);
    while (const std::size_t length = file->read(newValues))
        values.insert(values.end(), newValues.begin(), newValues.begin() + long(length));
    if (file->isDamaged()) return 0;
    ALuint buffer = 0;
    alGenBuffers(1, &buffer);
    alBufferData(buffer, AL_FORMAT_STEREO_FLOAT32, values.data(), ALsizei(values.size() * sizeof(float)),
                 file->sampleRate());
    return buffer;
}

}  // namespace

SoundEffects::SoundEffects() { alGenSources(ALsizei(sources_.size()), sources_.data()); }

// --- Loading

void SoundEffects::load(const std::string& file) {
    if (!bufferByFile_.contains(file)) bufferByFile_[file] = createBuffer(file);
}

void SoundEffects::unload(const std::string& file) {
    const auto entry = bufferByFile_.extract(file);
    const bool hasBuffer = entry && entry.mapped() != 0;
    if (hasBuffer) unloadedBuffers_.push_back(entry.mapped());
    deleteUnloadedBuffers();
}

void SoundEffects::unloadAll() {
    while (!bufferByFile_.empty()) unload(bufferByFile_.begin()->first);
}

void SoundEffects::deleteUnloadedBuffers() {
    // Detach the buffers of stopped sources, because a buffer can't be deleted while a source refers to it.
    constexpr ALint kNoBuffer = 0;
    for (const ALuint source : sources_)
        if (isFree(source)) alSourcei(source, AL_BUFFER, kNoBuffer);
    alGetError();  // clears earlier errors
    std::erase_if(unloadedBuffers_, [](ALuint buffer) {
        alDeleteBuffers(1, &buffer);
        return alGetError() == AL_NO_ERROR;  // an error means that the buffer is still being played
    });
}

// --- Playback

void SoundEffects::play(const std::string& file) {
    load(file);  // does nothing if the file is already loaded
    const ALuint buffer = bufferByFile_[file];
    if (isPaused_ || buffer == 0) return;
    advance();  // executes a pending stop now, so that it doesn't end the new sound
    auto source = std::find_if(sources_.begin(), sources_.end(), isFree);
    if (source == sources_.end()) source = sources_.begin();  // interrupts the oldest sound
    alSourceStop(*source);
    alSourcei(*source, AL_BUFFER, ALint(buffer));
    alSourcef(*source, AL_GAIN, 1);
    alSourcePlay(*source);
    std::rotate(source, source + 1, sources_.end());  // moves the source to the end, as the most recently used one
}

void SoundEffects::stop() { muteThen(alSourceStopv); }

void SoundEffects::pause() {
    isPaused_ = true;
    muteThen(alSourcePausev);
}

void SoundEffects::resume() {
    isPaused_ = false;
    advance();  // executes a pending pause now, so that it doesn't pause the sounds later
    for (const ALuint source : sources_) {
        alSourcef(source, AL_GAIN, 1);  // `pause` has muted the sound
        if (stateOf(source) == AL_PAUSED) alSourcePlay(source);
    }
}

/// Mutes all sounds now. The next `advance` stops or pauses them by calling `stopOrPause`. Without this delay, there
/// would be an audible click.
void SoundEffects::muteThen(void (*stopOrPause)(int count, const unsigned* sources)) {
    advance();  // executes the previous call if it is still pending
    for (const ALuint source : sources_) alSourcef(source, AL_GAIN, 0);
    pendingCall_ = stopOrPause;
}

void SoundEffects::advance() {
    if (pendingCall_) pendingCall_(int(sources_.size()), sources_.data());
    pendingCall_ = nullptr;
}

std::chrono::milliseconds SoundEffects::maxIdleTime() const { return pendingCall_ ? 20ms : 1h; }

}  // namespace engine
