#include "Canvas.h"

#include <algorithm>
#include <cstdint>
#include <numbers>

namespace package {
namespace {

constexpr Vec kLight{-0.35f, -0.94f};  // direction of the light source; y points down

float fraction(float distance, float softness) { return std::clamp(0.5f - distance / softness, 0.0f, 1.0f); }

/// Returns the fraction of a pixel that lies between two distances from a shape's edge.
float band(float distance, float from, float to) { return fraction(from - distance, 1) * fraction(distance - to, 1); }

float lattice(int x, int y) {
    std::uint32_t h = std::uint32_t(x) * 374761393u + std::uint32_t(y) * 668265263u;
    h = (h ^ h >> 13) * 1274126177u;
    return float((h ^ h >> 16) & 0xFFFF) / 65535;
}

/// Returns fractal noise from about -1 to 1.
float clouds(Vec p) {
    float sum = 0, weight = 0.5f;
    for (int octave = 0; octave < 4; ++octave, p = p * 2.03f, weight *= 0.5f) {
        const float x = std::floor(p.x), y = std::floor(p.y);
        const auto ease = [](float t) { return t * t * (3 - 2 * t); };
        const float u = ease(p.x - x), v = ease(p.y - y);
        const int i = int(x), j = int(y);
        sum += weight * std::lerp(std::lerp(lattice(i, j), lattice(i + 1, j), u),
                                  std::lerp(lattice(i, j + 1), lattice(i + 1, j + 1), u), v);
    }
    return (sum - 0.47f) * 2.4f;
}

Rgba lit(Rgba color, float light) {
    const Rgba to = light > 0 ? Rgba{1, 1, 1, color.a} : Rgba{0, 0, 0, color.a};
    return mix(color, to, std::min(std::abs(light), 1.0f));
}

}  // namespace

Rgba mix(Rgba from, Rgba to, float part) {
    return {std::lerp(from.r, to.r, part), std::lerp(from.g, to.g, part), std::lerp(from.b, to.b, part),
            std::lerp(from.a, to.a, part)};
}

Rgba Gradient::at(Vec point, const Bounds& bounds) const {
    if (colors.size() < 2) return colors.empty() ? Rgba{} : colors.front();
    const Vec size{std::max(bounds.high.x - bounds.low.x, 0.001f), std::max(bounds.high.y - bounds.low.y, 0.001f)};
    const Vec p{(point.x - bounds.low.x) / size.x, (point.y - bounds.low.y) / size.y};
    float part;
    if (radial) {
        part = length(p - center) * 2;
    } else {
        const float turn = angle * std::numbers::pi_v<float> / 180;
        part = 0.5f + (p.x - 0.5f) * std::sin(turn) - (p.y - 0.5f) * std::cos(turn);
    }
    const float place = std::clamp(part, 0.0f, 1.0f) * float(colors.size() - 1);
    const std::size_t i = std::min(std::size_t(place), colors.size() - 2);
    return mix(colors[i], colors[i + 1], place - float(i));
}

Transform Transform::after(const Transform& first) const {
    return {a * first.a + b * first.c, a * first.b + b * first.d, c * first.a + d * first.c, c * first.b + d * first.d,
            (*this)(first.shift)};
}

Transform Transform::inverse() const {
    const float per = 1 / (a * d - b * c);
    Transform back{d * per, -b * per, -c * per, a * per, {}};
    back.shift = back(shift) * -1;
    return back;
}

Canvas::Area Canvas::covered(const Shape& shape, const Transform& transform, float margin) const {
    const Bounds bounds = shape.bounds();
    Vec low{1e9f, 1e9f}, high{-1e9f, -1e9f};
    for (const Vec corner :
         {bounds.low, bounds.high, Vec{bounds.low.x, bounds.high.y}, Vec{bounds.high.x, bounds.low.y}}) {
        const Vec p = transform(corner);
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    const auto clamp = [](float at, int end) { return int(std::clamp(at, 0.0f, float(end))); };
    return {clamp(low.x - margin, width_), clamp(low.y - margin, height_), clamp(high.x + margin + 1, width_),
            clamp(high.y + margin + 1, height_)};
}

void Canvas::blend(std::size_t pixel, Rgba color, float coverage) {
    Rgba& under = pixels_[pixel];
    const float alpha = color.a * coverage;
    under = {color.r * alpha + under.r * (1 - alpha), color.g * alpha + under.g * (1 - alpha),
             color.b * alpha + under.b * (1 - alpha), alpha + under.a * (1 - alpha)};
}

void Canvas::paint(const Shape& shape, const Paint& paint, const Transform& transform, const Mask& mask) {
    const float scale = transform.scale();
    const Transform back = transform.inverse();
    const Bounds bounds = shape.bounds();
    const auto distanceAt = [&](Vec pixel) { return shape.distance(back(pixel)) * scale; };

    const float reach = std::max({paint.shadow ? paint.shadowSize + length(paint.shadowAt) : 0,
                                  paint.glow ? paint.glowSize : 0, paint.outline ? paint.outlineWidth : 0, paint.soft});
    const Area area = covered(shape, transform, reach * scale + 1);
    for (int y = area.top; y < area.bottom; ++y)
        for (int x = area.left; x < area.right; ++x) {
            const std::size_t pixel = std::size_t(y) * width_ + x;
            const float visible = paint.opacity * (mask.empty() ? 1 : mask[pixel]);
            if (visible <= 0) continue;
            const Vec at{float(x) + 0.5f, float(y) + 0.5f};
            const Vec point = back(at);
            const float distance = shape.distance(point) * scale;
            // Without a fill, the shadow, glow and outline must not be visible inside the shape.
            const float outside = paint.fill ? 1 : 1 - fraction(distance, 1);

            if (paint.shadow) {
                const Vec shift = Vec{paint.shadowAt.x, -paint.shadowAt.y} * scale;
                const float size = std::max(paint.shadowSize * scale, 1.0f);
                const float part = fraction(distanceAt(at - shift), 2 * size);
                blend(pixel, *paint.shadow, part * part * (3 - 2 * part) * outside * visible);
            }
            if (paint.glow) {
                const float part = std::clamp(1 - distance / (paint.glowSize * scale), 0.0f, 1.0f);
                blend(pixel, *paint.glow, part * part * outside * visible);
            }
            if (paint.outline)
                blend(pixel, paint.outline->at(point, bounds),
                      fraction(distance - paint.outlineWidth * scale, 1) * outside * visible);
            if (paint.fill) {
                const float part = fraction(distance, std::max(paint.soft * scale * 2, 1.0f));
                if (part > 0) {
                    Rgba color = paint.fill->at(point, bounds);
                    if (paint.noise > 0) {
                        const float light = 1 + 1.6f * clouds(point * (1 / paint.noiseSize)) * paint.noise;
                        color = {color.r * light, color.g * light, color.b * light, color.a};
                    }
                    const float rim = paint.bevel * scale;
                    if (rim > 0 && distance > -rim) {
                        const Vec slope{distanceAt(at + Vec{1, 0}) - distance, distanceAt(at + Vec{0, 1}) - distance};
                        const float near = std::min(1 + distance / rim, 1.0f);
                        color = lit(color, dot(slope, kLight) * near * paint.bevelDepth);
                    }
                    blend(pixel, color, (paint.soft > 0 ? part * part * (3 - 2 * part) : part) * visible);
                }
            }
            if (paint.stroke)
                blend(pixel, paint.stroke->at(point, bounds), band(distance, -paint.strokeWidth * scale, 0) * visible);
        }
}

Mask Canvas::inside(const Shape& shape, const Transform& transform, const Mask& mask) const {
    Mask result(pixels_.size(), 0.0f);
    const Transform back = transform.inverse();
    const Area area = covered(shape, transform, 1);
    for (int y = area.top; y < area.bottom; ++y)
        for (int x = area.left; x < area.right; ++x) {
            const std::size_t pixel = std::size_t(y) * width_ + x;
            const Vec at{float(x) + 0.5f, float(y) + 0.5f};
            result[pixel] =
                fraction(shape.distance(back(at)) * transform.scale(), 1) * (mask.empty() ? 1 : mask[pixel]);
        }
    return result;
}

engine::Image Canvas::image() const {
    engine::Image image{width_, height_, std::vector<std::uint8_t>(pixels_.size() * 4)};
    const auto byte = [](float part) { return std::uint8_t(std::lround(std::clamp(part, 0.0f, 1.0f) * 255)); };
    for (std::size_t i = 0; i < pixels_.size(); ++i) {
        const Rgba& p = pixels_[i];
        const float per = p.a > 0.002f ? 1 / p.a : 0;
        std::uint8_t* const out = &image.pixels[4 * i];
        out[0] = byte(p.r * per);
        out[1] = byte(p.g * per);
        out[2] = byte(p.b * per);
        out[3] = byte(p.a);
    }
    // Give transparent pixels the colour of a visible neighbour. Otherwise, texture filtering would draw a dark edge
    // around stretched pictures.
    for (int pass = 0; pass < 2; ++pass) {
        const std::vector<std::uint8_t> before = image.pixels;
        const auto isBlank = [&](std::size_t i) {
            return !(before[4 * i] | before[4 * i + 1] | before[4 * i + 2] | before[4 * i + 3]);
        };
        for (int y = 0; y < height_; ++y)
            for (int x = 0; x < width_; ++x) {
                const std::size_t i = std::size_t(y) * width_ + x;
                if (!isBlank(i)) continue;
                for (const auto& [dx, dy] : {std::pair{-1, 0}, {1, 0}, {0, -1}, {0, 1}}) {
                    if (x + dx < 0 || x + dx >= width_ || y + dy < 0 || y + dy >= height_) continue;
                    const std::size_t beside = std::size_t(y + dy) * width_ + x + dx;
                    if (isBlank(beside)) continue;
                    std::copy_n(&before[4 * beside], 3, &image.pixels[4 * i]);
                    break;
                }
            }
    }
    return image;
}

}  // namespace package
