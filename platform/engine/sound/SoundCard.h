#pragma once
#include <AL/alc.h>

#include <memory>
#include <vector>

#include "engine/sound/Music.h"
#include "engine/sound/SoundEffects.h"

namespace engine {

/// Plays music and sound effects on a sound card. Only one instance can be active at a time, and only one thread may
/// use it.
class SoundCard {
    struct Device {
        Device(ALCdevice* openDevice, std::vector<ALCint> attributes);
        ~Device();
        ALCdevice* device;
        ALCcontext* context;
    } device_;  // declared first, because `music` and `effects` need it during their construction

public:
    /// Opens the default sound card of the machine. Returns null if there is none.
    static std::unique_ptr<SoundCard> open();
    /// Takes ownership of the device. `attributes` configure its OpenAL context; the terminating 0 is added
    /// automatically. If the device is null, the object plays nothing, but remembers the requested music, so that
    /// `copyStateOf` can pass it on to a real sound card later.
    explicit SoundCard(ALCdevice* device, std::vector<ALCint> attributes = {});

    /// Returns false if there is no sound card or it has been disconnected.
    bool isConnected() const;
    /// Copies the state of the previous sound card, so that its music continues.
    void copyStateOf(const SoundCard& previousCard);

    void advance(float seconds);
    /// Returns how long the caller can wait before the next call to `advance`, unless it calls another method first.
    std::chrono::milliseconds maxIdleTime() const;

    Music music;
    SoundEffects effects;
};

}  // namespace engine
