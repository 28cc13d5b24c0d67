#include "sound/Meter.h"

#include <algorithm>
#include <cmath>

#include "Reader.h"

namespace package {

Meter::Meter(std::string_view beats) {
    for (const std::string_view group : split(beats, "+")) {
        const int groupBeats = engine::parseNumber<int>(group).value_or(0);
        if (groupBeats < 1 || groupBeats > 16) {
            beats_ = 0;
            return;
        }
        strongBeats_.push_back(beats_);
        beats_ += groupBeats;
    }
}

float Meter::accentAt(double positionInBar) const {
    // All accents are in dB. The first note of a bar is the loudest, and notes between two beats are the softest.
    const double beat = positionInBar * beats_;
    const int nearestBeat = int(std::lround(beat));
    const bool isBetweenBeats = std::abs(beat - nearestBeat) > 0.01;
    if (isBetweenBeats) return -1.2f;
    if (nearestBeat == 0) return 1.2f;
    const bool isStrong = std::find(strongBeats_.begin(), strongBeats_.end(), nearestBeat) != strongBeats_.end();
    return isStrong ? 0.6f : 0;
}

}  // namespace package
