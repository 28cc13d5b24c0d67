#include "engine/sound/Music.h"

#include <AL/al.h>
#include <AL/alext.h>

#include <algorithm>

namespace engine {
namespace {

using namespace std::chrono_literals;

// Length of the fade-in and fade-out, in seconds. The fade-in doesn't affect the first note, because every piece begins
// with 0.1 seconds of silence.
constexpr float kFadeInSeconds = 0.1f;
constexpr float kFadeOutSeconds = 0.3f;
/// Length of the fade-out in seconds when the music is stopped or paused. A sound that ends abruptly causes a click.
constexpr float kStopSeconds = 0.1f;

constexpr std::chrono::milliseconds kFadeInterval = 20ms;     // interval between volume changes during a fade
constexpr std::chrono::milliseconds kIdle = 1h;               // wait time when there is nothing to do
constexpr std::chrono::milliseconds kBufferDuration = 250ms;  // length of the music in each buffer

}  // namespace

Music::Music() {
    alGenSources(1, &source_);
    alGenBuffers(ALsizei(buffers_.size()), buffers_.data());
}

void Music::copyStateOf(const Music& previousMusic) {
    requestedPiece_ = previousMusic.requestedPiece_;
    positions_ = previousMusic.positions_;
    isPaused_ = previousMusic.isPaused_;
}

bool Music::isRunning() const {
    ALint state = 0;
    alGetSourcei(source_, AL_SOURCE_STATE, &state);
    return state == AL_PLAYING;
}

std::chrono::milliseconds Music::maxIdleTime() const {
    if (requestedPiece_ != currentPiece_ || volume_ != targetVolume()) return kFadeInterval;
    // After paused music has faded out, `advance` must be called once more to pause the source.
    if (isPaused_) return isRunning() ? kFadeInterval : kIdle;
    return file_ ? kBufferDuration : kIdle;
}

void Music::advance(float seconds) {
    const bool hasFadedOut = volume_ == 0;
    if (hasFadedOut) {
        if (requestedPiece_ != currentPiece_) changePiece();
        if (isPaused_) alSourcePause(source_);
    }
    const bool isStopping = isPaused_ || requestedPiece_.file.empty();
    const float fadeOutSeconds = isStopping ? kStopSeconds : kFadeOutSeconds;
    if (volume_ < targetVolume())
        volume_ = std::min(volume_ + seconds / kFadeInSeconds, 1.f);
    else
        volume_ = std::max(volume_ - seconds / fadeOutSeconds, targetVolume());
    alSourcef(source_, AL_GAIN, volume_);
    if (volume_ > 0) queueBuffers();
}

void Music::changePiece() {
    alSourceStop(source_);
    alSourcei(source_, AL_BUFFER, 0);  // removes all buffers from the queue
    unqueuedBuffers_.assign(buffers_.begin(), buffers_.end());
    currentPiece_ = requestedPiece_;
    file_ = currentPiece_.file.empty() ? nullptr : SoundFile::open(currentPiece_.file);
    // Resume looping music where it was interrupted, so that players don't always hear only its beginning.
    if (file_ && currentPiece_.loops) file_->seekTo(positions_[currentPiece_.file]);
}

void Music::queueBuffers() {
    ALint playedBuffers = 0;
    alGetSourcei(source_, AL_BUFFERS_PROCESSED, &playedBuffers);
    for (; playedBuffers > 0; --playedBuffers) alSourceUnqueueBuffers(source_, 1, &unqueuedBuffers_.emplace_back());
    while (!unqueuedBuffers_.empty()) {
        const std::vector<float> values = decodeNextPart();
        const bool hasEnded = values.empty();
        if (hasEnded) break;
        const ALuint buffer = unqueuedBuffers_.back();
        unqueuedBuffers_.pop_back();
        alBufferData(buffer, AL_FORMAT_STEREO_FLOAT32, values.data(), ALsizei(values.size() * sizeof(float)),
                     file_->sampleRate());
        alSourceQueueBuffers(source_, 1, &buffer);
    }
    if (!isRunning()) alSourcePlay(source_);  // also restarts a source that has run out of buffers
}

/// Decodes the next part of the music in stereo: a left and a right value for each audio frame. At the end of the file,
/// looping music continues from the beginning.
std::vector<float> Music::decodeNextPart() {
    const std::size_t frames = std::size_t(file_->sampleRate() * kBufferDuration / 1s);
    std::vector<float> values(frames * 2);
    std::size_t length = 0;
    while (length < values.size()) {
        const std::size_t newValues = file_->read(std::span(values).subspan(length));
        length += newValues;
        const bool isAtEnd = newValues == 0;
        if (!isAtEnd) continue;
        const bool continues = currentPiece_.loops && file_->rewind();
        if (!continues) break;
    }
    positions_[currentPiece_.file] = file_->position();
    values.resize(length);
    return values;
}

}  // namespace engine
