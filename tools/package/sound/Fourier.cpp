#include "sound/Fourier.h"

#include <numbers>
#include <utility>

namespace package {

Fourier::Fourier(std::size_t size) : rootsOfUnity_(size / 2) {
    for (std::size_t i = 0; i < rootsOfUnity_.size(); ++i)
        rootsOfUnity_[i] = std::complex<float>(std::polar(1.0, -2 * std::numbers::pi * double(i) / double(size)));
}

void Fourier::transform(Spectrum& values) const {
    const std::size_t count = size();
    // Bit-reversal permutation: swap each value with the one whose index has the same bits in reverse order.
    for (std::size_t i = 1, reversed = 0; i < count; ++i) {
        std::size_t bit = count / 2;
        for (; reversed & bit; bit /= 2) reversed ^= bit;
        reversed ^= bit;
        if (i < reversed) std::swap(values[i], values[reversed]);
    }
    // Combine the transforms of neighbouring halves, until a single transform remains.
    Spectrum roots(count / 2);
    for (std::size_t half = 1; half < count; half *= 2) {
        for (std::size_t i = 0; i < half; ++i) roots[i] = rootsOfUnity_[i * (rootsOfUnity_.size() / half)];
        for (std::size_t start = 0; start < count; start += 2 * half)
            for (std::size_t i = 0; i < half; ++i) {
                std::complex<float>& first = values[start + i];
                std::complex<float>& second = values[start + half + i];
                const std::complex<float> rotated = product(second, roots[i]);
                second = first - rotated;
                first += rotated;
            }
    }
}

void Fourier::transformBack(Spectrum& values) const {
    for (auto& value : values) value = std::conj(value);
    transform(values);
    for (auto& value : values) value = std::conj(value) / float(values.size());
}

}  // namespace package
