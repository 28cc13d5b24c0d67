#pragma once
#include <string>
#include <vector>

#include "sound/Mix.h"

namespace package {

/// Returns a description of each dissonant interval (second, seventh or tritone) between notes that sound together on a
/// strong beat. These intervals are hard to spot in a spectrogram.
std::vector<std::string> findDissonances(const Score& score, const Orchestra& orchestra);

}  // namespace package
