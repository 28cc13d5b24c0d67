// The instruments, each written as a line: "instrument lyre string ring=3 pluck=0.2".
#pragma once
#include <memory>
#include <span>

#include "Lines.h"
#include "sound/Samples.h"

namespace package {

class Reader;

struct Tone {
    double start, end;  // seconds
    float frequency;
    float strength;  // 1 is plain
};

class Instrument {
public:
    virtual ~Instrument() = default;
    /// What sounds from the first tone's start on. Only who plays in breaths gets several tones at once.
    virtual Samples play(std::span<const Tone> tones, Random& random) const = 0;
    virtual bool playsInBreaths() const { return false; }
    /// False for what has no note that another could disagree with.
    virtual bool sings() const { return true; }

    int octave = 4;  // of its step 1
    float loud = 0;  // dB
    float side = 0;  // -1 left, 1 right
    float room = 0;  // how much of it the hall answers
};
using InstrumentPtr = std::unique_ptr<Instrument>;

/// Null, and reported, when there is no such kind.
InstrumentPtr instrumentFrom(const Line& line, const std::string& file);

// The kinds.
InstrumentPtr makeString(Reader& reader);
InstrumentPtr makeStruck(Reader& reader);
InstrumentPtr makePipe(Reader& reader);
InstrumentPtr makeAir(Reader& reader);

}  // namespace package
