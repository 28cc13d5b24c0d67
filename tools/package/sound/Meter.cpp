#include "sound/Meter.h"

#include <algorithm>
#include <cmath>

#include "Reader.h"

namespace package {

Meter::Meter(std::string_view beats) {
    for (const std::string_view group : split(beats, "+")) {
        const int count = engine::numberFrom<int>(group).value_or(0);
        if (count < 1 || count > 16) {
            beats_ = 0;
            return;
        }
        strongBeats_.push_back(beats_);
        beats_ += count;
    }
}

float Meter::accent(double part) const {
    const double beat = part * beats_;
    const int whole = int(std::lround(beat));
    if (std::abs(beat - whole) > 0.01) return -1.2f;
    if (whole == 0) return 1.2f;
    return std::find(strongBeats_.begin(), strongBeats_.end(), whole) == strongBeats_.end() ? 0 : 0.6f;
}

}  // namespace package
