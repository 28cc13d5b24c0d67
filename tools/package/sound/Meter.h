#pragma once
#include <string_view>
#include <vector>

namespace package {

/// How a bar is beaten: "3+2+2" are seven beats, and each group begins with a strong one.
class Meter {
public:
    explicit Meter(std::string_view beats);

    /// 0 when it makes no sense.
    int beats() const { return beats_; }
    /// Counted from 0.
    const std::vector<int>& strongBeats() const { return strongBeats_; }
    /// dB for a note that begins at this part of a bar.
    float accent(double part) const;

private:
    int beats_ = 0;
    std::vector<int> strongBeats_;
};

}  // namespace package
