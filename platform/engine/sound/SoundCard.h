#pragma once
#include <AL/alc.h>

#include <memory>
#include <vector>

#include "engine/sound/Effects.h"
#include "engine/sound/Music.h"

namespace engine {

/// Sound card that plays music and effects. There can only be one active instance, and only one thread may use it.
class SoundCard {
    struct Device {
        Device(ALCdevice* opened, std::vector<ALCint> attributes);
        ~Device();
        ALCdevice* device;
        ALCcontext* context;
    } device_;  // first, since `music` and `effects` need it when they are constructed

public:
    /// Opens the default sound card of the machine. Returns null if there is none.
    static std::unique_ptr<SoundCard> open();
    /// Takes ownership of the device. `attributes` configure its OpenAL context, without the 0 that ends the list. If
    /// the device is null, nothing is played; the object only keeps the state for another sound card.
    explicit SoundCard(ALCdevice* device, std::vector<ALCint> attributes = {});

    /// Returns false if there is no sound card or it has been disconnected.
    bool isConnected() const;
    /// Continues the music of an earlier sound card.
    void takeOver(const SoundCard& earlier);

    void advance(float seconds);
    /// Returns how long the caller can wait before it has to call `advance` again, if it calls no other method before.
    std::chrono::milliseconds rest() const;

    Music music;
    Effects effects;
};

}  // namespace engine
