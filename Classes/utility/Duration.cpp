/*
 * Turns a number of seconds into clock-style text.
 */
#include "utility/Duration.h"

#include <algorithm>

namespace qorv::utility {
namespace {

std::string twoDigits(std::int64_t number) { return (number < 10 ? "0" : "") + std::to_string(number); }

}  // namespace

std::string formatDuration(std::int64_t seconds) {
    seconds = std::max<std::int64_t>(seconds, 0);
    // For 3909 seconds, the parts are 1, 65 % 60 = 5 and 9, which gives "01:05:09".
    return twoDigits(seconds / 3600) + ":" + twoDigits(seconds / 60 % 60) + ":" + twoDigits(seconds % 60);
}

}  // namespace qorv::utility
