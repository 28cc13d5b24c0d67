/*
 * Paints shapes by evaluating their distance function at each pixel centre: distances are negative
 * inside, zero on the edge and positive outside. `paint` maps pixels back to the drawing's points,
 * scales the distances to pixels and turns them into coverage for each effect, which `blend` lays
 * over the premultiplied pixels. `maskInside` makes masks that limit later `paint` calls, and can
 * be nested by passing in the previous mask. `image` finally converts the result to bytes with
 * straight alpha.
 */
#include "Canvas.h"

#include <algorithm>
#include <cstdint>
#include <numbers>

namespace package {
namespace {

// Its length is about 1, so its dot product with a slope of length 1 stays between about -1 and 1.
constexpr Vec kLightDirection{-0.35f, -0.94f};  // from the shape to the light source; y points down

/// Returns the fraction of a pixel that lies inside the shape. `softness` is the width of the transition at the edge.
float coverageOf(float distance, float softness) { return std::clamp(0.5f - distance / softness, 0.0f, 1.0f); }

/// Returns the fraction of a pixel that lies in a band along the edge of a shape. `from` and `to` are the distances of
/// the band's borders from the edge.
float coverageOfBand(float distance, float from, float to) {
    // The first factor cuts off what lies before `from`, the second what lies beyond `to`. For a
    // band from -3 to 0, a distance of -1.5 gives 1, and a distance of 0 gives 0.5.
    return coverageOf(from - distance, 1) * coverageOf(distance - to, 1);
}

/// Returns a pseudo-random value from 0 to 1 that only depends on the position.
float randomValueAt(int x, int y) {
    // Unsigned arithmetic wraps around, so negative coordinates and overflow are well defined and
    // the pattern is the same in every run.
    std::uint32_t hash = std::uint32_t(x) * 374761393u + std::uint32_t(y) * 668265263u;
    hash = (hash ^ hash >> 13) * 1274126177u;
    return float((hash ^ hash >> 16) & 0xFFFF) / 65535;
}

/// Smoothstep: applies ease-in and ease-out to a fraction between 0 and 1.
float smoothStep(float fraction) { return fraction * fraction * (3 - 2 * fraction); }

/// Returns fractal noise from about -1 to 1.
float fractalNoise(Vec point) {
    // The weights 0.5, 0.25, 0.125 and 0.0625 add up to about 0.94. Each octave has cells about
    // half as large as the one before.
    float sum = 0, weight = 0.5f;
    for (int octave = 0; octave < 4; ++octave, point = point * 2.03f, weight *= 0.5f) {
        // Interpolate between the random values at the corners of the cell that contains the point.
        const int left = int(std::floor(point.x)), top = int(std::floor(point.y));
        // Rounding down with `floor` keeps the fractions between 0 and 1 for negative coordinates
        // too: -0.25 lies in cell -1, at fraction 0.75.
        const float fractionX = smoothStep(point.x - float(left)), fractionY = smoothStep(point.y - float(top));
        const float topValue = std::lerp(randomValueAt(left, top), randomValueAt(left + 1, top), fractionX);
        const float bottomValue = std::lerp(randomValueAt(left, top + 1), randomValueAt(left + 1, top + 1), fractionX);
        sum += weight * std::lerp(topValue, bottomValue, fractionY);
    }
    return (sum - 0.47f) * 2.4f;  // maps `sum`, which ranges from 0 to 0.94, to about -1 to 1
}

/// Lightens a colour if `light` is positive, and darkens it otherwise.
Rgba shade(Rgba color, float light) {
    const Rgba extreme = light > 0 ? Rgba{1, 1, 1, color.a} : Rgba{0, 0, 0, color.a};
    return mix(color, extreme, std::min(std::abs(light), 1.0f));
}

// Scales the brightness by a factor around 1: with a `noise` of 0.5, noise values of -1 and 1 give
// factors of 0.2 and 1.8. Channels may exceed 1 here, and are only clamped in `image`.
// `noiseScale` is the size of the largest noise cells in points, and must not be 0.
Rgba addNoise(Rgba color, Vec point, const Paint& paint) {
    const float brightness = 1 + 1.6f * fractalNoise(point * (1 / paint.noiseScale)) * paint.noise;
    return {color.r * brightness, color.g * brightness, color.b * brightness, color.a};
}

}  // namespace

Rgba mix(Rgba from, Rgba to, float fraction) {
    return {std::lerp(from.r, to.r, fraction), std::lerp(from.g, to.g, fraction), std::lerp(from.b, to.b, fraction),
            std::lerp(from.a, to.a, fraction)};
}

Rgba Gradient::colorAt(Vec point, const Bounds& bounds) const {
    // No colours give opaque black, and a single colour fills the whole shape. The code below
    // needs at least two.
    if (colors.size() < 2) return colors.empty() ? Rgba{} : colors.front();
    // The minimum avoids a division by zero for shapes without width or height.
    const Vec size{std::max(bounds.max.x - bounds.min.x, 0.001f), std::max(bounds.max.y - bounds.min.y, 0.001f)};
    const Vec relativePoint{(point.x - bounds.min.x) / size.x, (point.y - bounds.min.y) / size.y};
    float position;  // 0 at the first colour, 1 at the last one
    if (isRadial) {
        // With the centre at 0.5, the last colour is reached at the middle of each side, which is
        // 0.5 away. The corners lie beyond it and are clamped.
        position = length(relativePoint - center) * 2;
    } else {
        const float radians = angle * std::numbers::pi_v<float> / 180;
        // At 0 degrees this is 1 - y, which is 0 at the top because y points up. At 90 degrees it
        // is x.
        position = 0.5f + (relativePoint.x - 0.5f) * std::sin(radians) - (relativePoint.y - 0.5f) * std::cos(radians);
    }
    const float colorPosition = std::clamp(position, 0.0f, 1.0f) * float(colors.size() - 1);
    // With three colours, position 0.75 becomes 1.5: halfway between colours 1 and 2. The limit
    // matters at position 1, where the index would be 2 and `i + 1` would be out of range. It
    // becomes 1 with fraction 1, which is the last colour.
    const std::size_t i = std::min(std::size_t(colorPosition), colors.size() - 2);
    return mix(colors[i], colors[i + 1], colorPosition - float(i));
}

Transform Transform::after(const Transform& first) const {
    return {a * first.a + b * first.c, a * first.b + b * first.d, c * first.a + d * first.c, c * first.b + d * first.d,
            (*this)(first.shift)};
}

Transform Transform::inverse() const {
    // The determinant must not be 0, so a transformation that flattens shapes to a line can't be
    // inverted.
    const float inverseDeterminant = 1 / (a * d - b * c);
    Transform inverse{
        d * inverseDeterminant, -b * inverseDeterminant, -c * inverseDeterminant, a * inverseDeterminant, {}};
    // `inverse` still has no shift when it is applied here, so this only multiplies by the
    // inverted matrix. The result undoes the original shift.
    inverse.shift = inverse(shift) * -1;
    return inverse;
}

Canvas::PixelArea Canvas::areaOf(const Shape& shape, const Transform& transform, float margin) const {
    const Bounds bounds = shape.bounds();
    // All four corners are needed, because after a rotation or flip any of them can be the
    // outermost one.
    Vec minPixel{1e9f, 1e9f}, maxPixel{-1e9f, -1e9f};
    for (const Vec corner :
         {bounds.min, bounds.max, Vec{bounds.min.x, bounds.max.y}, Vec{bounds.max.x, bounds.min.y}}) {
        const Vec pixel = transform(corner);
        minPixel = {std::min(minPixel.x, pixel.x), std::min(minPixel.y, pixel.y)};
        maxPixel = {std::max(maxPixel.x, pixel.x), std::max(maxPixel.y, pixel.y)};
    }
    const auto clampToCanvas = [](float position, int size) { return int(std::clamp(position, 0.0f, float(size))); };
    // `right` and `bottom` are exclusive. With a margin of 1, a shape from 3.7 to 9.2 covers
    // pixels 2 to 10. For a shape outside the canvas, both limits are clamped to the same value
    // and the loops don't run.
    return {clampToCanvas(minPixel.x - margin, width_), clampToCanvas(minPixel.y - margin, height_),
            clampToCanvas(maxPixel.x + margin + 1, width_), clampToCanvas(maxPixel.y + margin + 1, height_)};
}

// `color` has straight alpha, while the stored pixel is premultiplied. White with coverage 0.5 on
// an empty pixel stores 0.5 in all four channels, which `image` later divides back to white.
void Canvas::blend(std::size_t pixelIndex, Rgba color, float coverage) {
    Rgba& pixel = pixels_[pixelIndex];
    const float alpha = color.a * coverage;
    pixel = {color.r * alpha + pixel.r * (1 - alpha), color.g * alpha + pixel.g * (1 - alpha),
             color.b * alpha + pixel.b * (1 - alpha), alpha + pixel.a * (1 - alpha)};
}

void Canvas::paint(const Shape& shape, const Paint& paint, const Transform& transform, const Mask& mask) {
    // Shapes measure distances in points, so they are multiplied by this to get pixels. This is
    // exact only if the transformation scales equally in all directions.
    const float scale = transform.scale();
    const Transform toPoints = transform.inverse();
    const Bounds bounds = shape.bounds();
    const auto distanceAt = [&](Vec pixel) { return shape.distance(toPoints(pixel)) * scale; };

    // Furthest reach of any effect beyond the edge, in points. A new effect that extends outwards
    // must be included here, or it is cut off at the border of the painted area.
    const float effectSize =
        std::max({paint.shadow ? paint.shadowSize + length(paint.shadowOffset) : 0, paint.glow ? paint.glowSize : 0,
                  paint.outline ? paint.outlineWidth : 0, paint.fillSoftness});
    const PixelArea area = areaOf(shape, transform, effectSize * scale + 1);
    for (int y = area.top; y < area.bottom; ++y)
        for (int x = area.left; x < area.right; ++x) {
            const std::size_t pixelIndex = std::size_t(y) * width_ + x;
            const float opacity = paint.opacity * (mask.empty() ? 1 : mask[pixelIndex]);
            if (opacity <= 0) continue;
            const Vec pixelCenter{float(x) + 0.5f, float(y) + 0.5f};
            const Vec point = toPoints(pixelCenter);
            const float distance = shape.distance(point) * scale;
            // Without a fill, the shadow, glow and outline must not be visible inside the shape.
            const float effectCoverage = paint.fill ? 1 : 1 - coverageOf(distance, 1);

            if (paint.shadow) {
                // The offset is given with y pointing up, so y is flipped for pixels. It is scaled
                // but not rotated, so shadows of rotated shapes still fall in the same direction.
                const Vec offset = Vec{paint.shadowOffset.x, -paint.shadowOffset.y} * scale;
                const float size = std::max(paint.shadowSize * scale, 1.0f);
                // Looking up the distance at the pixel minus the offset moves the shadow by the
                // offset. Its strength is 0.5 at the shadow's edge and reaches 0 at `size` pixels
                // outside.
                const float strength = smoothStep(coverageOf(distanceAt(pixelCenter - offset), 2 * size));
                blend(pixelIndex, *paint.shadow, strength * effectCoverage * opacity);
            }
            if (paint.glow) {
                // Full strength at the edge and inside. Squaring makes it fade faster: halfway
                // out, 0.25 is left.
                const float strength = std::clamp(1 - distance / (paint.glowSize * scale), 0.0f, 1.0f);
                blend(pixelIndex, *paint.glow, strength * strength * effectCoverage * opacity);
            }
            if (paint.outline) {
                // Covers the whole shape enlarged by the outline's width, not just a ring. The
                // fill is painted over the inner part, so a translucent fill lets the outline's
                // colour show through.
                const float coverage = coverageOf(distance - paint.outlineWidth * scale, 1);
                blend(pixelIndex, paint.outline->colorAt(point, bounds), coverage * effectCoverage * opacity);
            }
            if (paint.fill) {
                // The transition extends equally to both sides of the edge: a softness of 2 points
                // at scale 1 fades from 2 pixels inside to 2 pixels outside. At least one pixel is
                // kept for a smooth edge.
                const float coverage = coverageOf(distance, std::max(paint.fillSoftness * scale * 2, 1.0f));
                if (coverage > 0) {
                    Rgba color = paint.fill->colorAt(point, bounds);
                    if (paint.noise > 0) color = addNoise(color, point, paint);
                    const float bevelWidth = paint.bevel * scale;
                    const bool isOnBevel = bevelWidth > 0 && distance > -bevelWidth;
                    if (isOnBevel) {
                        // Change of the distance per pixel, which points out of the shape. At a
                        // top edge it is (0, -1), so its dot product with the light direction is
                        // 0.94 and the rim is lightened. At a bottom edge it is -0.94 and the rim
                        // is darkened.
                        const Vec slope{distanceAt(pixelCenter + Vec{1, 0}) - distance,
                                        distanceAt(pixelCenter + Vec{0, 1}) - distance};
                        // Falls to 0 at the inner border of the bevel: with a width of 4, a
                        // distance of -3 gives 0.25. The limit applies to edge pixels whose
                        // centres lie just outside.
                        const float closeness = std::min(1 + distance / bevelWidth, 1.0f);  // 1 at the edge
                        color = shade(color, dot(slope, kLightDirection) * closeness * paint.bevelDepth);
                    }
                    blend(pixelIndex, color, (paint.fillSoftness > 0 ? smoothStep(coverage) : coverage) * opacity);
                }
            }
            if (paint.stroke)
                blend(pixelIndex, paint.stroke->colorAt(point, bounds),
                      coverageOfBand(distance, -paint.strokeWidth * scale, 0) * opacity);
        }
}

Mask Canvas::maskInside(const Shape& shape, const Transform& transform, const Mask& mask) const {
    // Pixels outside the shape's area keep 0, so nothing can be painted there.
    Mask newMask(pixels_.size(), 0.0f);
    const Transform toPoints = transform.inverse();
    const PixelArea area = areaOf(shape, transform, 1);
    for (int y = area.top; y < area.bottom; ++y)
        for (int x = area.left; x < area.right; ++x) {
            const std::size_t pixelIndex = std::size_t(y) * width_ + x;
            const Vec pixelCenter{float(x) + 0.5f, float(y) + 0.5f};
            const float distance = shape.distance(toPoints(pixelCenter)) * transform.scale();
            newMask[pixelIndex] = coverageOf(distance, 1) * (mask.empty() ? 1 : mask[pixelIndex]);
        }
    return newMask;
}

engine::Image Canvas::image() const {
    engine::Image image{width_, height_, std::vector<std::uint8_t>(pixels_.size() * 4)};
    const auto toByte = [](float value) { return std::uint8_t(std::lround(std::clamp(value, 0.0f, 1.0f) * 255)); };
    for (std::size_t i = 0; i < pixels_.size(); ++i) {
        const Rgba& color = pixels_[i];
        // Avoids dividing by zero. Pixels without visible alpha get colour 0, which marks them as
        // blank for the passes below.
        const float inverseAlpha = color.a > 0.002f ? 1 / color.a : 0;  // converts premultiplied to straight alpha
        std::uint8_t* const pixel = &image.pixels[4 * i];
        pixel[0] = toByte(color.r * inverseAlpha);
        pixel[1] = toByte(color.g * inverseAlpha);
        pixel[2] = toByte(color.b * inverseAlpha);
        pixel[3] = toByte(color.a);
    }
    // Give transparent pixels the colour of a visible neighbour, so that texture filtering doesn't draw a dark edge
    // around scaled pictures. Each pass extends the colours by one pixel.
    for (int pass = 0; pass < 2; ++pass) {
        // Reading from a copy limits each pass to one pixel. Otherwise, colours just filled in
        // would spread on across the row in the same pass.
        const std::vector<std::uint8_t> oldPixels = image.pixels;
        const auto isBlank = [&](std::size_t i) {
            return !(oldPixels[4 * i] | oldPixels[4 * i + 1] | oldPixels[4 * i + 2] | oldPixels[4 * i + 3]);
        };
        for (int y = 0; y < height_; ++y)
            for (int x = 0; x < width_; ++x) {
                const std::size_t i = std::size_t(y) * width_ + x;
                if (!isBlank(i)) continue;
                for (const auto& [dx, dy] : {std::pair{-1, 0}, {1, 0}, {0, -1}, {0, 1}}) {
                    if (x + dx < 0 || x + dx >= width_ || y + dy < 0 || y + dy >= height_) continue;
                    const std::size_t neighbour = std::size_t(y + dy) * width_ + x + dx;
                    if (isBlank(neighbour)) continue;
                    // Only the colour is copied. Alpha stays 0, so the pixel remains invisible,
                    // but it no longer counts as blank unless the colour is black, and the next
                    // pass can extend it.
                    std::copy_n(&oldPixels[4 * neighbour], 3, &image.pixels[4 * i]);
                    break;
                }
            }
    }
    return image;
}

}  // namespace package
