#pragma once
#include <cstdint>
#include <string>

namespace qorv::utility {

/// Formats a duration as hours, minutes and seconds, such as "01:05:09". Hours are not limited to 24 ("25:00:00"), and
/// negative durations are shown as "00:00:00".
std::string formatDuration(std::int64_t seconds);

}  // namespace qorv::utility
