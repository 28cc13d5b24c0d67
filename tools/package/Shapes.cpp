/*
 * Computes signed distances for boxes, ellipses, polygons and lines, and builds contours that can
 * be passed on to the last two. The concrete classes stay in the unnamed namespace, so callers
 * create them through the `create` functions and use them as a `Shape`. Constructors prepare what
 * doesn't depend on the queried point, such as edge vectors and the total length. After that,
 * `distance` and `bounds` only read members, so a shape never changes once it exists.
 */
#include "Shapes.h"

#include <algorithm>
#include <limits>
#include <numbers>

namespace package {
namespace {

constexpr float kPi = std::numbers::pi_v<float>;

// Starts with inverted bounds so that the first point replaces both corners. Without any points,
// the result stays inverted, with `min` greater than `max`.
Bounds boundsOf(const std::vector<Contour>& contours) {
    constexpr float kFar = std::numeric_limits<float>::max();
    Bounds bounds{{kFar, kFar}, {-kFar, -kFar}};
    for (const Contour& contour : contours)
        for (const Vec point : contour) {
            bounds.min = {std::min(bounds.min.x, point.x), std::min(bounds.min.y, point.y)};
            bounds.max = {std::max(bounds.max.x, point.x), std::max(bounds.max.y, point.y)};
        }
    return bounds;
}

class Box : public Shape {
public:
    // The radius is limited to half of the shorter side, because the corner arcs would overlap
    // otherwise. A 10 x 6 box with radius 8 gets radius 3, which makes its short sides
    // semicircles.
    Box(Vec center, Vec size, float radius, bool hasCutCorners)
        : center_(center),
          halfSize_(size * 0.5f),
          radius_(std::min({radius, halfSize_.x, halfSize_.y})),
          hasCutCorners_(hasCutCorners) {}
    float distance(Vec point) const override {
        // The rectangle is symmetric, so mirror the point into the upper right quadrant and check only that corner.
        const Vec fromCenter{std::abs(point.x - center_.x), std::abs(point.y - center_.y)};
        if (hasCutCorners_) {
            // The cut is the line x + y = halfWidth + halfHeight - radius, and the factor
            // sqrt(2)/2 turns the excess over it into a perpendicular distance. In a 10 x 6 box
            // with radius 2, the point (5, 1) gives 5 + 1 - 5 - 3 + 2 = 0, so it is on the edge.
            const float distanceToCut =
                (fromCenter.x + fromCenter.y - halfSize_.x - halfSize_.y + radius_) * std::numbers::sqrt2_v<float> / 2;
            return std::max({fromCenter.x - halfSize_.x, fromCenter.y - halfSize_.y, distanceToCut});
        }
        // Measures from the centre of the corner's arc, then subtracts the radius. `outside` is
        // non-zero only beyond that centre in x or y, and `inside` only if the point is before it
        // in both. For a 10 x 6 box with radius 2, the point (5, 0) becomes (2, -1), so the
        // distance is 0 + 2 - 2 = 0.
        const Vec fromArcCenter = fromCenter - halfSize_ + Vec{radius_, radius_};
        const float inside = std::min(std::max(fromArcCenter.x, fromArcCenter.y), 0.0f);
        const float outside = length({std::max(fromArcCenter.x, 0.0f), std::max(fromArcCenter.y, 0.0f)});
        return inside + outside - radius_;
    }
    Bounds bounds() const override { return {center_ - halfSize_, center_ + halfSize_}; }

private:
    Vec center_, halfSize_;
    float radius_;
    bool hasCutCorners_;
};

class Ellipse : public Shape {
public:
    Ellipse(Vec center, Vec size) : center_(center), halfSize_(size * 0.5f) {}
    float distance(Vec point) const override {
        // Exact for circles. For other ellipses, this is a good approximation near the edge.
        const Vec offset = point - center_;
        const float relativeRadius = length({offset.x / halfSize_.x, offset.y / halfSize_.y});  // 1 on the edge
        const float slope = length({offset.x / (halfSize_.x * halfSize_.x), offset.y / (halfSize_.y * halfSize_.y)});
        const bool isCenter = slope <= 1e-6f;
        // Divides the implicit function `relativeRadius - 1` by the length of its gradient, `slope
        // / relativeRadius`. For a circle of radius 5 and a point 10 from the centre, this is 2 *
        // (2 - 1) / 0.4 = 5. At the centre the slope is 0, so the distance to the nearest edge is
        // returned instead of dividing by it.
        return isCenter ? -std::min(halfSize_.x, halfSize_.y) : relativeRadius * (relativeRadius - 1) / slope;
    }
    Bounds bounds() const override { return {center_ - halfSize_, center_ + halfSize_}; }

private:
    Vec center_, halfSize_;
};

class Polygon : public Shape {
public:
    explicit Polygon(const std::vector<Contour>& contours) : bounds_(boundsOf(contours)) {
        for (const Contour& contour : contours)
            for (std::size_t i = 0; i < contour.size(); ++i) {
                const Vec start = contour[i];
                // The modulo joins the last point to the first, so contours needn't repeat their
                // first point.
                const Vec toEnd = contour[(i + 1) % contour.size()] - start;
                const float squaredLength = dot(toEnd, toEnd);
                // Repeated points give edges without length. They are skipped because their
                // inverse length would be infinite.
                if (squaredLength > 0) edges_.push_back({start, toEnd, 1 / squaredLength});
            }
    }
    float distance(Vec point) const override {
        float minSquaredDistance = std::numeric_limits<float>::max();
        int windingNumber = 0;  // number of times that the contours wind around the point
        for (const Edge& edge : edges_) {
            const Vec toPoint = point - edge.start;
            // Projects the point onto the edge. 0 is the start and 1 the end, and clamping keeps
            // the nearest point within the edge.
            const float nearestPart = std::clamp(dot(toPoint, edge.toEnd) * edge.inverseSquaredLength, 0.0f, 1.0f);
            const Vec fromNearest = toPoint - edge.toEnd * nearestPart;
            minSquaredDistance = std::min(minSquaredDistance, dot(fromNearest, fromNearest));

            const float side = edge.toEnd.x * toPoint.y - edge.toEnd.y * toPoint.x;  // positive if left of the edge
            // `<=` on both ends assigns a corner at exactly the point's height to one side, so a
            // contour passing through it is counted once rather than twice or not at all.
            const bool startsBelow = edge.start.y <= point.y, endsBelow = edge.start.y + edge.toEnd.y <= point.y;
            // Counts only edges that cross the horizontal ray to the right of the point: upward
            // ones add 1, downward ones subtract 1. A hole therefore has to run in the opposite
            // direction to its surrounding contour, so that the sum inside it is 0.
            if (startsBelow && !endsBelow && side > 0) ++windingNumber;
            if (!startsBelow && endsBelow && side < 0) --windingNumber;
        }
        const bool isInside = windingNumber != 0;
        return isInside ? -std::sqrt(minSquaredDistance) : std::sqrt(minSquaredDistance);
    }
    Bounds bounds() const override { return bounds_; }

private:
    struct Edge {
        Vec start, toEnd;
        float inverseSquaredLength;
    };
    std::vector<Edge> edges_;
    Bounds bounds_;
};

class Stroke : public Shape {
public:
    Stroke(Contour points, float startWidth, float endWidth)
        : points_(std::move(points)), startRadius_(startWidth / 2), endRadius_(endWidth / 2) {
        // `distance` needs the total length to know how far along the line a point is.
        for (std::size_t i = 1; i < points_.size(); ++i) length_ += length(points_[i] - points_[i - 1]);
    }
    float distance(Vec point) const override {
        float minDistance = std::numeric_limits<float>::max();
        float lengthBeforeSegment = 0;
        for (std::size_t i = 1; i < points_.size(); ++i) {
            const Vec start = points_[i - 1], toEnd = points_[i] - start;
            const float segmentLength = length(toEnd);
            // Skips repeated points, which would cause a division by zero here. If no segment
            // remains, the result is the largest float, so no point is inside.
            if (segmentLength <= 0) continue;
            const float nearestPart =
                std::clamp(dot(point - start, toEnd) / (segmentLength * segmentLength), 0.0f, 1.0f);
            // Interpolates the radius by the length along the whole line, not by segment. With
            // widths 4 and 2, it is 1.5 halfway, however the points are spaced.
            const float radius = startRadius_ + (endRadius_ - startRadius_) *
                                                    (lengthBeforeSegment + nearestPart * segmentLength) / length_;
            minDistance = std::min(minDistance, length(point - start - toEnd * nearestPart) - radius);
            lengthBeforeSegment += segmentLength;
        }
        return minDistance;
    }
    Bounds bounds() const override {
        const Bounds centerLine = boundsOf({points_});
        const float maxRadius = std::max(startRadius_, endRadius_);
        return {centerLine.min - Vec{maxRadius, maxRadius}, centerLine.max + Vec{maxRadius, maxRadius}};
    }

private:
    Contour points_;
    float startRadius_, endRadius_;
    float length_ = 0;
};

}  // namespace

ShapePtr createBox(Vec center, Vec size, float radius, bool hasCutCorners) {
    return std::make_unique<Box>(center, size, radius, hasCutCorners);
}
ShapePtr createEllipse(Vec center, Vec size) { return std::make_unique<Ellipse>(center, size); }
ShapePtr createPolygon(std::vector<Contour> contours) { return std::make_unique<Polygon>(std::move(contours)); }
ShapePtr createLine(Contour points, float startWidth, float endWidth) {
    return std::make_unique<Stroke>(std::move(points), startWidth, endWidth);
}

// Alternates between outer and inner points, starting with an outer one in the direction of
// positive y. Five points give ten vertices, 36 degrees apart.
Contour starContour(Vec center, int points, float radius, float innerRadius) {
    Contour contour;
    for (int i = 0; i < 2 * points; ++i) {
        const float angle = kPi / 2 + kPi * float(i) / float(points);
        contour.push_back(center + Vec{std::cos(angle), std::sin(angle)} * (i % 2 ? innerRadius : radius));
    }
    return contour;
}

Contour smoothCurve(const Contour& points, bool isClosed) {
    constexpr int kStepsPerSegment = 8;
    const int count = int(points.size());
    if (count < 3) return points;
    // The spline needs a neighbour on each side of a segment. A closed curve wraps around, so
    // index -1 of four points is 3. An open one repeats its end points.
    const auto pointAt = [&](int i) {
        const int index = isClosed ? (i + count) % count : std::clamp(i, 0, count - 1);
        return points[std::size_t(index)];
    };
    const int segmentCount = isClosed ? count : count - 1;
    Contour curve;
    for (int i = 0; i < segmentCount; ++i) {
        // Catmull-Rom spline from `b` to `c`.
        const Vec a = pointAt(i - 1), b = pointAt(i), c = pointAt(i + 1), d = pointAt(i + 2);
        for (int step = 0; step < kStepsPerSegment; ++step) {
            const float t = float(step) / kStepsPerSegment;
            curve.push_back(
                (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) *
                0.5f);
        }
    }
    // Each segment yields its start but not its end, so an open curve still lacks its last point:
    // four points give 3 * 8 + 1 = 25. A closed curve has 4 * 8 = 32 and leaves the closing edge
    // to its user.
    if (!isClosed) curve.push_back(points.back());
    return curve;
}

Contour symmetricContour(const Contour& rightHalf) {
    Contour contour = rightHalf;
    // Goes backwards so that the mirrored half continues where the right half ended. (0, 2), (1,
    // 0), (0, -2) is followed only by (-1, 0).
    for (auto point = rightHalf.rbegin(); point != rightHalf.rend(); ++point) {
        const bool isOnAxis = std::abs(point->x) <= 0.001f;  // its mirror image would be the same point
        if (!isOnAxis) contour.push_back({-point->x, point->y});
    }
    return contour;
}

}  // namespace package
