#include "Shapes.h"

#include <algorithm>
#include <limits>
#include <numbers>

namespace package {
namespace {

constexpr float kPi = std::numbers::pi_v<float>;

Bounds around(const std::vector<Contour>& contours) {
    constexpr float kFar = std::numeric_limits<float>::max();
    Bounds bounds{{kFar, kFar}, {-kFar, -kFar}};
    for (const Contour& contour : contours)
        for (const Vec p : contour) {
            bounds.low = {std::min(bounds.low.x, p.x), std::min(bounds.low.y, p.y)};
            bounds.high = {std::max(bounds.high.x, p.x), std::max(bounds.high.y, p.y)};
        }
    return bounds;
}

class Box : public Shape {
public:
    Box(Vec center, Vec size, float radius, bool cut)
        : center_(center), half_(size * 0.5f), radius_(std::min({radius, half_.x, half_.y})), cut_(cut) {}
    float distance(Vec point) const override {
        const Vec p{std::abs(point.x - center_.x), std::abs(point.y - center_.y)};
        if (cut_) {
            const float corner = (p.x + p.y - half_.x - half_.y + radius_) * std::numbers::sqrt2_v<float> / 2;
            return std::max({p.x - half_.x, p.y - half_.y, corner});
        }
        const Vec q = p - half_ + Vec{radius_, radius_};
        return std::min(std::max(q.x, q.y), 0.0f) + length({std::max(q.x, 0.0f), std::max(q.y, 0.0f)}) - radius_;
    }
    Bounds bounds() const override { return {center_ - half_, center_ + half_}; }

private:
    Vec center_, half_;
    float radius_;
    bool cut_;
};

class Ellipse : public Shape {
public:
    Ellipse(Vec center, Vec size) : center_(center), half_(size * 0.5f) {}
    float distance(Vec point) const override {
        // Exact for circles. For other ellipses, this is a good approximation near the edge.
        const Vec p = point - center_;
        const float k = length({p.x / half_.x, p.y / half_.y});
        const float slope = length({p.x / (half_.x * half_.x), p.y / (half_.y * half_.y)});
        return slope > 1e-6f ? k * (k - 1) / slope : -std::min(half_.x, half_.y);
    }
    Bounds bounds() const override { return {center_ - half_, center_ + half_}; }

private:
    Vec center_, half_;
};

class Polygon : public Shape {
public:
    explicit Polygon(const std::vector<Contour>& contours) : bounds_(around(contours)) {
        for (const Contour& contour : contours)
            for (std::size_t i = 0; i < contour.size(); ++i) {
                const Vec from = contour[i], way = contour[(i + 1) % contour.size()] - from;
                const float squared = dot(way, way);
                if (squared > 0) edges_.push_back({from, way, 1 / squared});
            }
    }
    float distance(Vec p) const override {
        float nearest = std::numeric_limits<float>::max();
        int winding = 0;
        for (const Edge& edge : edges_) {
            const Vec to = p - edge.from;
            const float along = std::clamp(dot(to, edge.way) * edge.perSquare, 0.0f, 1.0f);
            const Vec away = to - edge.way * along;
            nearest = std::min(nearest, dot(away, away));
            const float side = edge.way.x * to.y - edge.way.y * to.x;
            const bool below = edge.from.y <= p.y, endsBelow = edge.from.y + edge.way.y <= p.y;
            winding += (below && !endsBelow && side > 0) - (!below && endsBelow && side < 0);
        }
        return winding ? -std::sqrt(nearest) : std::sqrt(nearest);
    }
    Bounds bounds() const override { return bounds_; }

private:
    struct Edge {
        Vec from, way;
        float perSquare;
    };
    std::vector<Edge> edges_;
    Bounds bounds_;
};

class Stroke : public Shape {
public:
    Stroke(Contour points, float startWidth, float endWidth)
        : points_(std::move(points)), start_(startWidth / 2), end_(endWidth / 2) {
        for (std::size_t i = 1; i < points_.size(); ++i) total_ += length(points_[i] - points_[i - 1]);
    }
    float distance(Vec p) const override {
        float nearest = std::numeric_limits<float>::max(), walked = 0;
        for (std::size_t i = 1; i < points_.size(); ++i) {
            const Vec from = points_[i - 1], way = points_[i] - from;
            const float step = length(way);
            if (step <= 0) continue;
            const float along = std::clamp(dot(p - from, way) / (step * step), 0.0f, 1.0f);
            const float radius = start_ + (end_ - start_) * (walked + along * step) / total_;
            nearest = std::min(nearest, length(p - from - way * along) - radius);
            walked += step;
        }
        return nearest;
    }
    Bounds bounds() const override {
        const Bounds line = around({points_});
        const float widest = std::max(start_, end_);
        return {line.low - Vec{widest, widest}, line.high + Vec{widest, widest}};
    }

private:
    Contour points_;
    float start_, end_;
    float total_ = 0;
};

}  // namespace

ShapePtr makeBox(Vec center, Vec size, float radius, bool cut) {
    return std::make_unique<Box>(center, size, radius, cut);
}
ShapePtr makeEllipse(Vec center, Vec size) { return std::make_unique<Ellipse>(center, size); }
ShapePtr makePolygon(std::vector<Contour> contours) { return std::make_unique<Polygon>(std::move(contours)); }
ShapePtr makeLine(Contour points, float startWidth, float endWidth) {
    return std::make_unique<Stroke>(std::move(points), startWidth, endWidth);
}

Contour starContour(Vec center, int points, float radius, float innerRadius) {
    Contour contour;
    for (int i = 0; i < 2 * points; ++i) {
        const float angle = kPi / 2 + kPi * float(i) / float(points);
        contour.push_back(center + Vec{std::cos(angle), std::sin(angle)} * (i % 2 ? innerRadius : radius));
    }
    return contour;
}

Contour smoothed(const Contour& points, bool closed) {
    constexpr int kSteps = 8;
    const int count = int(points.size());
    if (count < 3) return points;
    const auto at = [&](int i) {
        return closed ? points[std::size_t((i + count) % count)] : points[std::size_t(std::clamp(i, 0, count - 1))];
    };
    Contour curve;
    for (int i = 0; i < (closed ? count : count - 1); ++i) {
        const Vec a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
        for (int step = 0; step < kSteps; ++step) {
            const float t = float(step) / kSteps;
            curve.push_back(
                (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) *
                0.5f);
        }
    }
    if (!closed) curve.push_back(points.back());
    return curve;
}

Contour mirrored(const Contour& points) {
    Contour whole = points;
    for (auto point = points.rbegin(); point != points.rend(); ++point)
        if (std::abs(point->x) > 0.001f) whole.push_back({-point->x, point->y});
    return whole;
}

}  // namespace package
