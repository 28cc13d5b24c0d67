// Paints shapes into pixels.
#pragma once
#include <optional>
#include <vector>

#include "Shapes.h"
#include "engine/Image.h"

namespace package {

struct Rgba {
    float r = 0, g = 0, b = 0, a = 1;
};
Rgba mix(Rgba from, Rgba to, float part);

/// Colours across a shape's bounds, evenly spaced.
struct Gradient {
    std::vector<Rgba> colors;
    bool radial = false;
    Vec center{0.5f, 0.5f};  // of a radial one, within the bounds
    float angle = 0;         // of a linear one: 0 from the top down, 90 from the left to the right
    Rgba at(Vec point, const Bounds& bounds) const;
};

/// How a shape is painted, in this order. Lengths in points.
struct Paint {
    std::optional<Rgba> shadow;
    Vec shadowAt{0, -1};
    float shadowSize = 2;
    std::optional<Rgba> glow;  // fades away outside the edge
    float glowSize = 4;
    std::optional<Gradient> outline;  // outside the edge
    float outlineWidth = 1;
    std::optional<Gradient> fill;
    float soft = 0;   // the fill fades over this length
    float noise = 0;  // 0 to 1, clouds in the fill
    float noiseSize = 8;
    float bevel = 0;  // the width of a rim that catches light from above
    float bevelDepth = 0.5f;
    std::optional<Gradient> stroke;  // inside the edge
    float strokeWidth = 1;
    float opacity = 1;
};

/// From a drawing's own points (y up) to pixels (y down).
struct Transform {
    float a = 1, b = 0, c = 0, d = 1;
    Vec shift;
    Vec operator()(Vec p) const { return {a * p.x + b * p.y + shift.x, c * p.x + d * p.y + shift.y}; }
    Transform after(const Transform& first) const;
    Transform inverse() const;
    float scale() const { return std::sqrt(std::abs(a * d - b * c)); }
};

/// What part of each pixel may be painted; empty for all.
using Mask = std::vector<float>;

class Canvas {
public:
    Canvas(int width, int height)
        : width_(width), height_(height), pixels_(std::size_t(width) * height, Rgba{0, 0, 0, 0}) {}
    void paint(const Shape& shape, const Paint& paint, const Transform& transform, const Mask& mask);
    /// The mask for what is to stay inside the shape.
    Mask inside(const Shape& shape, const Transform& transform, const Mask& mask) const;
    engine::Image image() const;

private:
    struct Area {
        int left, top, right, bottom;
    };
    Area covered(const Shape& shape, const Transform& transform, float margin) const;
    void blend(std::size_t pixel, Rgba color, float coverage);

    int width_, height_;
    std::vector<Rgba> pixels_;  // premultiplied
};

}  // namespace package
