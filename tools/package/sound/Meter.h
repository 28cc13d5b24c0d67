#pragma once
#include <string_view>
#include <vector>

namespace package {

/// Time signature. "3+2+2" means seven beats per bar, with a strong beat at the start of each group.
class Meter {
public:
    explicit Meter(std::string_view beats);

    /// Returns the number of beats in a bar, or 0 if the time signature is invalid.
    int beats() const { return beats_; }
    /// Returns the positions of the strong beats in a bar, counted from 0.
    const std::vector<int>& strongBeats() const { return strongBeats_; }
    /// Returns the accent in dB of a note that starts at this position in the bar, from 0 (start) to 1 (end).
    float accentAt(double positionInBar) const;

private:
    int beats_ = 0;
    std::vector<int> strongBeats_;
};

}  // namespace package
