#pragma once

namespace qorv::utility {

/// Value that regenerates over time: it increases by `step_` every `interval_` seconds, up to `max_`. The server may
/// set it to more than `max_`.
template <class T>
struct AutoRecoverValue {
    T value_{};
    T step_{};
    T max_{};
    float interval_ = 0;  // in seconds
    float elapsed_ = 0;   // seconds since the last step

    void update(float seconds) {
        if (value_ >= max_) {
            elapsed_ = 0;
            return;
        }
        if (interval_ <= 0) return;  // the value doesn't regenerate
        elapsed_ += seconds;
        while (elapsed_ >= interval_) {
            value_ += step_;
            elapsed_ -= interval_;
            if (value_ >= max_) return;
        }
    }
};

}  // namespace qorv::utility
