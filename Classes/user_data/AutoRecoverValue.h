#pragma once

namespace qorv::utility {

/// An amount that grows by itself, a step each interval, until it reaches its maximum. The server may set it above.
template <class T>
struct AutoRecoverValue {
    T value_{};
    T step_{};
    T max_{};
    float interval_ = 0;  // seconds
    float elapsed_ = 0;   // towards the next step

    void update(float seconds) {
        if (value_ >= max_) {
            elapsed_ = 0;
            return;
        }
        if (interval_ <= 0) return;  // without an interval nothing grows
        elapsed_ += seconds;
        while (elapsed_ >= interval_) {
            value_ += step_;
            elapsed_ -= interval_;
            if (value_ >= max_) return;
        }
    }
};

}  // namespace qorv::utility
