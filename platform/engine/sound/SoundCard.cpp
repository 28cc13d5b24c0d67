/*
 * Opens the default OpenAL device with a context that becomes current at once, as the music and
 * effects need, and forwards each step of playback to both.
 */
#include "engine/sound/SoundCard.h"

#include <AL/alext.h>

#include <algorithm>

namespace engine {

SoundCard::Device::Device(ALCdevice* openDevice, std::vector<ALCint> attributes) : device(openDevice) {
    // Enable the limiter, so that many simultaneous sounds don't cause distortion. Disable HRTF, which would change the
    // stereo sound.
    constexpr ALCint kEnd = 0;
    // OpenAL reads the attributes as pairs of name and value up to a 0, so the caller's list must
    // not bring its own end marker.
    attributes.insert(attributes.end(), {ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, ALC_HRTF_SOFT, ALC_FALSE, kEnd});
    context = alcCreateContext(device, attributes.data());
    alcMakeContextCurrent(context);
}

SoundCard::Device::~Device() {
    // Another card may have made its own context current by now, and that one must stay.
    if (alcGetCurrentContext() == context) alcMakeContextCurrent(nullptr);
    alcDestroyContext(context);
    alcCloseDevice(device);
}

std::unique_ptr<SoundCard> SoundCard::open() {
    ALCdevice* const device = alcOpenDevice(/*devicename=*/nullptr);
    return device ? std::make_unique<SoundCard>(device) : nullptr;
}

SoundCard::SoundCard(ALCdevice* device, std::vector<ALCint> attributes) : device_(device, std::move(attributes)) {}

bool SoundCard::isConnected() const {
    ALCint isConnected = ALC_FALSE;
    alcGetIntegerv(device_.device, ALC_CONNECTED, 1, &isConnected);
    return isConnected;
}

void SoundCard::copyStateOf(const SoundCard& previousCard) {
    music.copyStateOf(previousCard.music);
    // Effects that are sounding are not carried over, only whether they are paused.
    if (previousCard.effects.arePaused()) effects.pause();
}

void SoundCard::advance(float seconds) {
    music.advance(seconds);
    effects.advance();
}

std::chrono::milliseconds SoundCard::maxIdleTime() const {
    return std::min(music.maxIdleTime(), effects.maxIdleTime());
}

}  // namespace engine
