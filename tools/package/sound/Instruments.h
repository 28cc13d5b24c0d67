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
    /// `playsInBreaths()` returns true.
    virtual Samples play(std::span<const Tone> tones, Random& random) const = 0;
    virtual bool playsInBreaths() const { return false; }
    /// Returns whether the notes have a clear pitch, so that they can be dissonant with other instruments. False for
    /// drums.
    virtual bool sings() const { return true; }

    int octave = 4;  // octave of the note written as "1"
    float loud = 0;  // volume adjustment in dB
    float side = 0;  // stereo position: -1 is left, 1 is right
    float room = 0;  // share of the sound that is sent to the reverberation
};
using InstrumentPtr = std::unique_ptr<Instrument>;

/// Creates the instrument that the line defines. Returns null and reports an error if its kind is unknown.
InstrumentPtr instrumentFrom(const Line& line, const std::string& file);

// Each of these functions creates one kind of instrument.
InstrumentPtr makeString(Reader& reader);
InstrumentPtr makeStruck(Reader& reader);
InstrumentPtr makePipe(Reader& reader);
InstrumentPtr makeAir(Reader& reader);

}  // namespace package
