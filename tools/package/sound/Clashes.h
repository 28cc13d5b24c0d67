#pragma once
#include <string>
#include <vector>

#include "sound/Mix.h"

namespace package {

/// Lists the dissonances between voices on strong beats (seconds, sevenths and tritones), one per line. They can't be
/// seen in a spectrogram.
std::vector<std::string> clashes(const Score& score, const Orchestra& orchestra);

}  // namespace package
