// The game in English, where names and descriptions are longest.
#pragma once
#include "engine/Storage.h"

namespace support {

struct English {
    English() { engine::setDeviceLanguage("en"); }
    ~English() { engine::setDeviceLanguage("zh"); }
};

/// A fixture whose game begins in English.
template <class Fixture>
class InEnglish : English, public Fixture {};

}  // namespace support
