#include "sound/Fourier.h"

#include <numbers>
#include <utility>

namespace package {

Fourier::Fourier(std::size_t size) : turns_(size / 2) {
    for (std::size_t i = 0; i < turns_.size(); ++i)
        turns_[i] = std::complex<float>(std::polar(1.0, -2 * std::numbers::pi * double(i) / double(size)));
}

void Fourier::forward(Spectrum& values) const {
    const std::size_t count = size();
    for (std::size_t i = 1, j = 0; i < count; ++i) {
        std::size_t bit = count / 2;
        for (; j & bit; bit /= 2) j ^= bit;
        j ^= bit;
        if (i < j) std::swap(values[i], values[j]);
    }
    Spectrum turns(count / 2);
    for (std::size_t half = 1; half < count; half *= 2) {
        for (std::size_t i = 0; i < half; ++i) turns[i] = turns_[i * (turns_.size() / half)];
        for (std::size_t start = 0; start < count; start += 2 * half)
            for (std::size_t i = 0; i < half; ++i) {
                std::complex<float>& one = values[start + i];
                std::complex<float>& other = values[start + half + i];
                const std::complex<float> turned = product(other, turns[i]);
                other = one - turned;
                one += turned;
            }
    }
}

void Fourier::back(Spectrum& values) const {
    for (auto& value : values) value = std::conj(value);
    forward(values);
    for (auto& value : values) value = std::conj(value) / float(values.size());
}

}  // namespace package
