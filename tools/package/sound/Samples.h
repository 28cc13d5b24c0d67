// Audio samples, from -1 to 1.
#pragma once
#include <cstdint>
#include <vector>

namespace package {

constexpr int kSampleRate = 32000;  // samples per second, enough for frequencies up to 16 kHz

using Samples = std::vector<float>;
struct Stereo {
    Samples left, right;
};

/// Generator of pseudo-random numbers from -1 to 1. The sequence is the same in each build, so that the rendered sounds
/// don't change.
class Random {
public:
    explicit Random(std::uint32_t seed) : state_(seed * 2654435761u + 12345u) { next(); }
    float next() {
        state_ = state_ * 1664525u + 1013904223u;
        return float(std::int32_t(state_)) / 2147483648.0f;
    }

private:
    std::uint32_t state_;
};

}  // namespace package
