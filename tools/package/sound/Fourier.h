// Fast Fourier transform of signals whose length is a fixed power of two.
#pragma once
#include <complex>
#include <vector>

namespace package {

using Spectrum = std::vector<std::complex<float>>;

class Fourier {
public:
    explicit Fourier(std::size_t size);
    std::size_t size() const { return 2 * rootsOfUnity_.size(); }
    void transform(Spectrum& values) const;
    void transformBack(Spectrum& values) const;

private:
    Spectrum rootsOfUnity_;  // the first `size() / 2` roots; the others are their negatives
};

/// Multiplies two complex numbers. Faster than the standard operator, which also checks for infinite values.
inline std::complex<float> product(std::complex<float> a, std::complex<float> b) {
    return {a.real() * b.real() - a.imag() * b.imag(), a.real() * b.imag() + a.imag() * b.real()};
}

}  // namespace package
