// Bitmap on which shapes are painted.
#pragma once
#include <optional>
#include <vector>

#include "Shapes.h"
#include "engine/Image.h"

namespace package {

struct Rgba {
    float r = 0, g = 0, b = 0, a = 1;
};
/// Interpolates linearly between two colours. Returns `from` if `fraction` is 0, and `to` if it is 1.
Rgba mix(Rgba from, Rgba to, float fraction);

/// Gradient of evenly spaced colours that spans the bounds of a shape.
struct Gradient {
    std::vector<Rgba> colors;
    bool isRadial = false;
    Vec center{0.5f, 0.5f};  // centre of a radial gradient, from 0 to 1 within the bounds
    float angle = 0;         // direction of a linear gradient in degrees: 0 is top to bottom, 90 is left to right
    Rgba colorAt(Vec point, const Bounds& bounds) const;
};

/// Fill, outline and effects of a shape, drawn in the order of these fields. Lengths are in points.
struct Paint {
    std::optional<Rgba> shadow;
    Vec shadowOffset{0, -1};
    float shadowSize = 2;
    std::optional<Rgba> glow;  // extends outwards from the edge and fades out
    float glowSize = 4;
    std::optional<Gradient> outline;  // drawn outside the edge
    float outlineWidth = 1;
    std::optional<Gradient> fill;
    float fillSoftness = 0;  // distance over which the fill's edge fades out
    float noise = 0;         // strength of the brightness noise in the fill, 0 to 1
    float noiseScale = 8;
    float bevel = 0;  // width of a rim that is shaded as if lit from above
    float bevelDepth = 0.5f;
    std::optional<Gradient> stroke;  // drawn inside the edge
    float strokeWidth = 1;
    float opacity = 1;
};

/// Affine transformation from a drawing's coordinates (in points, y points up) to pixels (y points down).
struct Transform {
    float a = 1, b = 0, c = 0, d = 1;
    Vec shift;
    Vec operator()(Vec point) const {
        return {a * point.x + b * point.y + shift.x, c * point.x + d * point.y + shift.y};
    }
    /// Returns a transformation that applies `first`, then this one.
    Transform after(const Transform& first) const;
    Transform inverse() const;
    float scale() const { return std::sqrt(std::abs(a * d - b * c)); }
};

/// Maximum opacity for painting each pixel, from 0 to 1. An empty mask doesn't limit painting.
using Mask = std::vector<float>;

class Canvas {
public:
    Canvas(int width, int height)
        : width_(width), height_(height), pixels_(std::size_t(width) * height, Rgba{0, 0, 0, 0}) {}
    void paint(const Shape& shape, const Paint& paint, const Transform& transform, const Mask& mask);
    /// Returns the intersection of `mask` and the shape's interior.
    Mask maskInside(const Shape& shape, const Transform& transform, const Mask& mask) const;
    engine::Image image() const;

private:
    struct PixelArea {
        int left, top, right, bottom;
    };
    /// Returns the smallest area that contains the shape and a margin in pixels.
    PixelArea areaOf(const Shape& shape, const Transform& transform, float margin) const;
    void blend(std::size_t pixelIndex, Rgba color, float coverage);

    int width_, height_;
    std::vector<Rgba> pixels_;  // with premultiplied alpha
};

}  // namespace package
