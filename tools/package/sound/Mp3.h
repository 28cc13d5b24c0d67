#pragma once
#include <string>

#include "sound/Samples.h"

namespace package {

/// Empty when this machine cannot write it.
std::string encodeMp3(const Stereo& sound);

}  // namespace package
