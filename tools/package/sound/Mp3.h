#pragma once
#include <string>

#include "sound/Samples.h"

namespace package {

/// Encodes a sound as MP3. Returns the contents of the file, or an empty string if encoding fails.
std::string encodeMp3(const Stereo& sound);

}  // namespace package
