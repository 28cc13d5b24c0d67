#pragma once
#include <string>

#include "sound/Samples.h"

namespace package {

/// Returns the contents of an MP3 file, or an empty string if encoding fails.
std::string encodeMp3(const Stereo& sound);

}  // namespace package
