// Points, sizes, rectangles, colours and transforms. Lengths are in points, and the y axis points up.
#pragma once
#include <cstdint>

namespace engine {

struct Point {
    float x = 0;
    float y = 0;
    friend Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
    friend Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
    friend Point operator*(Point a, float factor) { return {a.x * factor, a.y * factor}; }
    friend bool operator==(const Point&, const Point&) = default;
};

struct Size {
    float width = 0;
    float height = 0;
    friend bool operator==(const Size&, const Size&) = default;
};

struct Rect {
    Point origin;
    Size size;
    float right() const { return origin.x + size.width; }
    float top() const { return origin.y + size.height; }
    Point middle() const { return {origin.x + size.width / 2, origin.y + size.height / 2}; }
    /// Whether the point is inside the rectangle or on its edge.
    bool contains(Point point) const {
        return point.x >= origin.x && point.x <= right() && point.y >= origin.y && point.y <= top();
    }
    friend bool operator==(const Rect&, const Rect&) = default;
};

struct Color {
    std::uint8_t r = 255;
    std::uint8_t g = 255;
    std::uint8_t b = 255;
    friend bool operator==(const Color&, const Color&) = default;
};

/// Affine transform: x' = a x + c y + tx, y' = b x + d y + ty.
struct Transform {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    Point apply(Point point) const { return {a * point.x + c * point.y + tx, b * point.x + d * point.y + ty}; }
    /// Combines two transforms. `inner` is applied first.
    Transform operator*(const Transform& inner) const {
        return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,        a * inner.c + c * inner.d,
                b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
    }
    /// Returns the factor by which the transform scales areas: 0 if it collapses them into a line or a point.
    float determinant() const { return a * d - b * c; }
    /// Returns the inverse transform. All its values are 0 if there is no inverse.
    Transform inverse() const {
        if (determinant() == 0) return {0, 0, 0, 0, 0, 0};
        const float factor = 1 / determinant();
        return {
            d * factor, -b * factor, -c * factor, a * factor, (c * ty - d * tx) * factor, (b * tx - a * ty) * factor};
    }
};

}  // namespace engine
