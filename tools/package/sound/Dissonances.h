#pragma once
#include <string>
#include <vector>

#include "sound/Mix.h"

namespace package {

/// Lists dissonant intervals (seconds, sevenths and tritones) between voices on strong beats, one per line. They can't
/// be seen in a spectrogram.
std::vector<std::string> findDissonances(const Score& score, const Orchestra& orchestra);

}  // namespace package
