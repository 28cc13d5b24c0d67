// Shapes defined by signed distance functions. Fills, strokes, glows and bevels are all computed from the distance to
// the shape's edge, with antialiasing.
#pragma once
#include <cmath>
#include <memory>
#include <string>
#include <vector>

namespace package {

struct Vec {
    float x = 0, y = 0;
    Vec operator+(Vec other) const { return {x + other.x, y + other.y}; }
    Vec operator-(Vec other) const { return {x - other.x, y - other.y}; }
    Vec operator*(float factor) const { return {x * factor, y * factor}; }
};
inline float dot(Vec a, Vec b) { return a.x * b.x + a.y * b.y; }
inline float length(Vec v) { return std::sqrt(dot(v, v)); }

struct Bounds {
    Vec min, max;
};

class Shape {
public:
    virtual ~Shape() = default;
    /// Returns the distance to the edge. It is negative inside the shape.
    virtual float distance(Vec point) const = 0;
    virtual Bounds bounds() const = 0;
};
using ShapePtr = std::unique_ptr<Shape>;
using Contour = std::vector<Vec>;

/// Creates a rectangle with rounded corners, or with diagonally cut corners if `hasCutCorners` is true. `radius` is the
/// size of the corners.
ShapePtr createBox(Vec center, Vec size, float radius, bool hasCutCorners);
ShapePtr createEllipse(Vec center, Vec size);
/// Creates a polygon from closed contours. A point is inside if the contours wind around it (non-zero winding rule).
ShapePtr createPolygon(std::vector<Contour> contours);
/// Creates a line with round caps. Its width changes linearly from start to end.
ShapePtr createLine(Contour points, float startWidth, float endWidth);

Contour starContour(Vec center, int points, float radius, float innerRadius);
/// Returns a smooth curve through all points.
Contour smoothCurve(const Contour& points, bool isClosed);
/// Returns a symmetric contour: `rightHalf`, ordered from top to bottom, followed by its mirror image.
Contour symmetricContour(const Contour& rightHalf);

/// Returns the outlines of `text`, centred on `center`. If `cellWidth` isn't 0, each character is centred in a cell of
/// this width. Returns no contours if the font file can't be read.
std::vector<Contour> textContours(const std::string& fontFile, const std::string& text, float size, Vec center,
                                  float cellWidth);

}  // namespace package
