#include "sound/Instruments.h"

#include <algorithm>

#include "Reader.h"

namespace package {
namespace {

constexpr struct {
    std::string_view name;
    InstrumentPtr (*create)(Reader&);
} kInstrumentKinds[] = {{"string", createString}, {"struck", createStruck}, {"pipe", createPipe}, {"air", createAir}};

}  // namespace

InstrumentPtr createInstrument(const Line& line, const std::string& file) {
    Reader reader(line, {file, line.number});
    const std::string kindName = line.words.size() == 3 ? line.words[2] : "";
    const auto kind = std::find_if(std::begin(kInstrumentKinds), std::end(kInstrumentKinds),
                                   [&](const auto& kind) { return kind.name == kindName; });
    if (kind == std::end(kInstrumentKinds)) {
        reader.reportErrorHere("expected: instrument NAME string|struck|pipe|air");
        return nullptr;
    }
    InstrumentPtr instrument = kind->create(reader);
    instrument->octave = int(reader.number("octave", 4));
    instrument->volumeChange = reader.number("loud", 0);
    instrument->stereoPosition = reader.number("side", 0);
    instrument->reverbShare = reader.number("room", 0);
    reader.reportUnknownProperties();
    return instrument;
}

}  // namespace package
