#include "engine/sound/Music.h"

#include <AL/al.h>
#include <AL/alext.h>

#include <algorithm>

namespace engine {
namespace {

using namespace std::chrono_literals;

// Length of the fade-in and fade-out, in seconds. The fade-in doesn't affect the first note, because every piece begins
// with 0.1 seconds of silence.
constexpr float kFadeIn = 0.1f;
constexpr float kFadeOut = 0.3f;
/// Length of the fade-out in seconds when the music is stopped or paused. A sound that ends abruptly causes a click.
constexpr float kStop = 0.1f;

constexpr auto kStep = 20ms;   // interval between volume changes during a fade
constexpr auto kPart = 250ms;  // length of the music in each buffer

}  // namespace

Music::Music() {
    alGenSources(1, &source_);
    alGenBuffers(ALsizei(buffers_.size()), buffers_.data());
}

void Music::takeOver(const Music& earlier) {
    wanted_ = earlier.wanted_;
    positions_ = earlier.positions_;
    isPaused_ = earlier.isPaused_;
}

bool Music::isRunning() const {
    ALint state = 0;
    alGetSourcei(source_, AL_SOURCE_STATE, &state);
    return state == AL_PLAYING;
}

std::chrono::milliseconds Music::rest() const {
    if (wanted_ != playing_ || volume_ != wantedVolume()) return kStep;
    if (isPaused_) return isRunning() ? kStep : 1h;
    return file_ ? kPart : 1h;
}

void Music::advance(float seconds) {
    if (volume_ == 0) {
        if (wanted_ != playing_) changePiece();
        if (isPaused_) alSourcePause(source_);
    }
    const float falls = isPaused_ || wanted_.file.empty() ? kStop : kFadeOut;
    volume_ = volume_ < wantedVolume() ? std::min(volume_ + seconds / kFadeIn, 1.f)
                                       : std::max(volume_ - seconds / falls, wantedVolume());
    alSourcef(source_, AL_GAIN, volume_);
    if (volume_ > 0) feed();
}

void Music::changePiece() {
    alSourceStop(source_);
    alSourcei(source_, AL_BUFFER, 0);
    idle_.assign(buffers_.begin(), buffers_.end());
    playing_ = wanted_;
    file_ = playing_.file.empty() ? nullptr : SoundFile::open(playing_.file);
    if (file_ && playing_.loops) file_->moveTo(positions_[playing_.file]);
}

void Music::feed() {
    ALint played = 0;
    alGetSourcei(source_, AL_BUFFERS_PROCESSED, &played);
    for (; played > 0; --played) alSourceUnqueueBuffers(source_, 1, &idle_.emplace_back());
    while (!idle_.empty()) {
        const std::vector<float> part = nextPart();
        if (part.empty()) break;
        const ALuint buffer = idle_.back();
        idle_.pop_back();
        alBufferData(buffer, AL_FORMAT_STEREO_FLOAT32, part.data(), ALsizei(part.size() * sizeof(float)),
                     file_->rate());
        alSourceQueueBuffers(source_, 1, &buffer);
    }
    if (!isRunning()) alSourcePlay(source_);
}

/// Decodes the next part of the music. At the end of the file, looping music continues from the beginning.
std::vector<float> Music::nextPart() {
    std::vector<float> part(std::size_t(file_->rate() * kPart / 1s) * 2);
    std::size_t length = 0;
    while (length < part.size()) {
        const std::size_t read = file_->read(std::span(part).subspan(length));
        if (read == 0 && !(playing_.loops && file_->rewind())) break;
        length += read;
    }
    positions_[playing_.file] = file_->position();
    part.resize(length);
    return part;
}

}  // namespace engine
