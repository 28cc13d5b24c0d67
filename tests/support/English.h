// Helpers for running a test in English, the language with the longest names and descriptions.
#pragma once
#include "engine/Storage.h"

namespace support {

struct English {
    English() { engine::setDeviceLanguage("en"); }
    ~English() { engine::setDeviceLanguage("zh"); }
};

/// Wraps a fixture so that its game starts in English. `English` must be the first base class, so that it sets the
/// language before the fixture is constructed.
template <class Fixture>
class InEnglish : English, public Fixture {};

}  // namespace support
