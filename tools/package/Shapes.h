// Shapes as distances to their edge, from which fills, strokes, glows and bevels all follow with smooth edges.
#pragma once
#include <cmath>
#include <memory>
#include <string>
#include <vector>

namespace package {

struct Vec {
    float x = 0, y = 0;
    Vec operator+(Vec o) const { return {x + o.x, y + o.y}; }
    Vec operator-(Vec o) const { return {x - o.x, y - o.y}; }
    Vec operator*(float f) const { return {x * f, y * f}; }
};
inline float dot(Vec a, Vec b) { return a.x * b.x + a.y * b.y; }
inline float length(Vec v) { return std::sqrt(dot(v, v)); }

struct Bounds {
    Vec low, high;
};

class Shape {
public:
    virtual ~Shape() = default;
    /// Negative inside.
    virtual float distance(Vec point) const = 0;
    virtual Bounds bounds() const = 0;
};
using ShapePtr = std::unique_ptr<Shape>;
using Contour = std::vector<Vec>;

/// `cut`: corners are cut off straight instead of rounded.
ShapePtr makeBox(Vec center, Vec size, float radius, bool cut);
ShapePtr makeEllipse(Vec center, Vec size);
/// Closed contours. A point is inside when they wind around it.
ShapePtr makePolygon(std::vector<Contour> contours);
/// Round ends; its width may change from its start to its end.
ShapePtr makeLine(Contour points, float startWidth, float endWidth);

Contour starContour(Vec center, int points, float radius, float innerRadius);
/// A curve through all points.
Contour smoothed(const Contour& points, bool closed);
/// The right half, from the top down, completed to the left.
Contour mirrored(const Contour& points);

/// The outlines of a text, centred at a point. With a cell width, each character stands in the middle of a cell of its
/// own. Empty when the font file cannot be read.
std::vector<Contour> textContours(const std::string& fontFile, const std::string& text, float size, Vec center,
                                  float cellWidth);

}  // namespace package
