#include "sound/Instruments.h"

#include <algorithm>

#include "Reader.h"

namespace package {
namespace {

constexpr struct {
    std::string_view name;
    InstrumentPtr (*make)(Reader&);
} kKinds[] = {{"string", makeString}, {"struck", makeStruck}, {"pipe", makePipe}, {"air", makeAir}};

}  // namespace

InstrumentPtr instrumentFrom(const Line& line, const std::string& file) {
    Reader reader(line, {file, line.number});
    const auto kind = std::find_if(std::begin(kKinds), std::end(kKinds), [&](const auto& kind) {
        return line.words.size() == 3 && line.words[2] == kind.name;
    });
    if (kind == std::end(kKinds)) return reader.complain("expected: instrument NAME string|struck|pipe|air"), nullptr;
    InstrumentPtr instrument = kind->make(reader);
    instrument->octave = int(reader.number("octave", 4));
    instrument->loud = reader.number("loud", 0);
    instrument->side = reader.number("side", 0);
    instrument->room = reader.number("room", 0);
    reader.reportUnused();
    return instrument;
}

}  // namespace package
