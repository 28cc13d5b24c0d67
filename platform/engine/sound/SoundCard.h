// The device that music and effects are played on.
#pragma once
#include <AL/alc.h>

#include <memory>
#include <vector>

#include "engine/sound/Effects.h"
#include "engine/sound/Music.h"

namespace engine {

/// One at a time is heard, and one thread uses it.
class SoundCard {
    struct Device {
        Device(ALCdevice* opened, std::vector<ALCint> attributes);
        ~Device();
        ALCdevice* device;
        ALCcontext* context;
    } device_;  // first: music and effects need it from their beginning

public:
    /// The machine's own. Null when there is none.
    static std::unique_ptr<SoundCard> open();
    /// Owns the device from now on. The attributes are those of its context, without the 0 at their end. Without a
    /// device it reads no file, and only knows what another card can take over.
    explicit SoundCard(ALCdevice* device, std::vector<ALCint> attributes = {});

    /// False once it has been pulled out.
    bool isConnected() const;
    /// Plays what this one should.
    void takeOver(const SoundCard& earlier);

    void advance(float seconds);
    /// After which `advance` is due, if nothing else happens.
    std::chrono::milliseconds rest() const;

    Music music;
    Effects effects;
};

}  // namespace engine
