// Instruments that play the notes of a score. Each is defined by a line such as "instrument lyre string ring=3
// pluck=0.2".
#pragma once
#include <memory>
#include <span>

#include "Lines.h"
#include "sound/Samples.h"

namespace package {

class Reader;

struct Tone {
    double start, end;  // in seconds
    float frequency;
    float strength;  // linear gain, 1 for a normal note
};

class Instrument {
public:
    virtual ~Instrument() = default;
    /// Renders tones. The returned samples begin at the start of the first tone. `tones` contains several tones only if
    /// `playsLegato()` returns true.
    virtual Samples render(std::span<const Tone> tones, Random& random) const = 0;
    /// Returns whether consecutive tones without a rest between them glide into each other.
    virtual bool playsLegato() const { return false; }
    /// Returns whether the notes have a clear pitch, so that they can be dissonant with other instruments. False for
    /// drums.
    virtual bool hasPitch() const { return true; }

    int octave = 4;            // octave of the note "1" in scores, the first note of the scale
    float volumeChange = 0;    // in dB
    float stereoPosition = 0;  // -1 is left, 1 is right
    float reverbShare = 0;     // fraction of the sound that is sent to the reverb
};
using InstrumentPtr = std::unique_ptr<Instrument>;

/// Creates the instrument defined by the line. Returns null and reports an error if its kind is unknown.
InstrumentPtr createInstrument(const Line& line, const std::string& file);

InstrumentPtr createString(Reader& reader);
InstrumentPtr createStruck(Reader& reader);
InstrumentPtr createPipe(Reader& reader);
InstrumentPtr createAir(Reader& reader);

}  // namespace package
