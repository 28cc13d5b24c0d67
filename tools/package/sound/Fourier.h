// Turns signals of one length, a power of two, into their spectrum and back.
#pragma once
#include <complex>
#include <vector>

namespace package {

using Spectrum = std::vector<std::complex<float>>;

class Fourier {
public:
    explicit Fourier(std::size_t size);
    std::size_t size() const { return 2 * turns_.size(); }
    void forward(Spectrum& values) const;
    void back(Spectrum& values) const;

private:
    Spectrum turns_;  // half a circle
};

/// Written out, because the library's own product looks for infinite numbers first.
inline std::complex<float> product(std::complex<float> a, std::complex<float> b) {
    return {a.real() * b.real() - a.imag() * b.imag(), a.real() * b.imag() + a.imag() * b.real()};
}

}  // namespace package
