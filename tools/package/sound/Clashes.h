#pragma once
#include <string>
#include <vector>

#include "sound/Mix.h"

namespace package {

/// What may grate and no picture shows: seconds, sevenths and tritones between voices on strong beats. A line each.
std::vector<std::string> clashes(const Score& score, const Orchestra& orchestra);

}  // namespace package
