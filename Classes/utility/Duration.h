// How long something takes or still lasts, as a text.
#pragma once
#include <cstdint>
#include <string>

namespace qorv::utility {

/// "01:05:09": hours, minutes and seconds. A day and a bit is "25:00:00"; what is over is "00:00:00".
std::string durationText(std::int64_t seconds);

}  // namespace qorv::utility
