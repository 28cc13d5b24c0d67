#include "PictureRenderer.h"

#include <algorithm>
#include <charconv>
#include <numbers>
#include <random>

#include "Reader.h"
#include "StyleSheet.h"
#include "engine/Director.h"
#include "engine/Numbers.h"

namespace package {
namespace {

constexpr int kMaxSymbolDepth = 12;
constexpr const char* kSansFont = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";
constexpr const char* kSerifFont = "/usr/share/fonts/truetype/dejavu/DejaVuSerif-Bold.ttf";

std::optional<Vec> numberPairFrom(std::string_view text, std::string_view separator) {
    const auto parts = split(text, separator);
    const auto x = parts.size() == 2 ? engine::parseNumber<float>(parts[0]) : std::nullopt;
    const auto y = x ? engine::parseNumber<float>(parts[1]) : std::nullopt;
    return y ? std::optional(Vec{*x, *y}) : std::nullopt;
}

/// Reader for the value types that only picture descriptions use: points, sizes, colours and gradients.
class ShapeReader : public Reader {
public:
    ShapeReader(const Line& line, const StyleSheet& styles, const SourceLocation& location)
        : Reader(line, location), styles_(styles) {}

    Vec point(const char* name, Vec defaultValue) {
        return read(name, defaultValue, [](std::string_view text) { return numberPairFrom(text, ","); });
    }
    Vec size(const char* name, Vec defaultValue) {
        return read(name, defaultValue, [](std::string_view text) { return numberPairFrom(text, "x"); });
    }
    Contour points(const char* name) {
        Contour contour;
        const std::string value = text(name);
        for (const std::string_view pointText : split(value, " ")) {
            const auto point = numberPairFrom(pointText, ",");
            if (point)
                contour.push_back(*point);
            else
                reportError(location_, "invalid point: " + std::string(pointText));
        }
        return contour;
    }

    /// Reads a colour: "#rrggbb", or a name such as "$gold". The suffix "*1.2" makes it lighter, "*0.8" darker, and
    /// "/40" reduces its opacity to 40 percent.
    std::optional<Rgba> color(const char* name) {
        const std::string* const value = useProperty(name);
        return value ? std::optional(colorFrom(*value)) : std::nullopt;
    }
    /// Reads a gradient: colours separated by "..", from top to bottom. If the value starts with "radial:", they go
    /// from the centre outwards.
    std::optional<Gradient> gradient(const char* name) {
        const std::string* const value = useProperty(name);
        if (!value) return std::nullopt;
        Gradient gradient;
        std::string_view colors = *value;
        constexpr std::string_view kRadialPrefix = "radial:";
        if (colors.starts_with(kRadialPrefix)) {
            gradient.isRadial = true;
            colors.remove_prefix(kRadialPrefix.size());
        }
        for (const std::string_view color : split(colors, "..")) gradient.colors.push_back(colorFrom(color));
        gradient.center = point("fill_center", {0.5f, 0.5f});
        gradient.angle = number("fill_angle", 0);
        return gradient;
    }

    Paint paint() {
        Paint paint;
        paint.shadow = color("shadow");
        paint.shadowOffset = point("shadow_at", paint.shadowOffset);
        paint.shadowSize = number("shadow_size", paint.shadowSize);
        paint.glow = color("glow");
        paint.glowSize = number("glow_size", paint.glowSize);
        paint.outline = gradient("outline");
        paint.outlineWidth = number("outline_width", paint.outlineWidth);
        paint.fill = gradient("fill");
        paint.fillSoftness = number("soft", paint.fillSoftness);
        paint.noise = number("noise", paint.noise);
        paint.noiseScale = number("noise_size", paint.noiseScale);
        paint.bevel = number("bevel", paint.bevel);
        paint.bevelDepth = number("bevel_depth", paint.bevelDepth);
        paint.stroke = gradient("stroke");
        paint.strokeWidth = number("stroke_width", paint.strokeWidth);
        paint.opacity = number("opacity", 100) / 100;
        return paint;
    }

private:
    /// Parses a colour with any number of suffixes, such as "$gold*1.2/40" (see `color`).
    Rgba colorFrom(std::string_view text) const {
        std::size_t suffixStart = std::min(text.find_first_of("*/"), text.size());
        const std::string hexColor = styles_.resolveColorNames(std::string(text.substr(0, suffixStart)), location_);
        const char* const digits = hexColor.data() + 1;
        unsigned rgb = 0;
        const bool isValid = hexColor.size() == 7 && std::from_chars(digits, digits + 6, rgb, 16).ptr == digits + 6;
        if (!isValid) reportError(location_, "invalid colour: " + std::string(text));
        Rgba color{float(rgb >> 16) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, 1};
        while (suffixStart < text.size()) {
            const char operation = text[suffixStart];
            const std::size_t suffixEnd = std::min(text.find_first_of("*/", suffixStart + 1), text.size());
            const std::string_view operand = text.substr(suffixStart + 1, suffixEnd - suffixStart - 1);
            const float factor = engine::parseNumber<float>(operand).value_or(1);
            if (operation == '/')
                color.a *= factor / 100;
            else if (factor <= 1)
                color = {color.r * factor, color.g * factor, color.b * factor, color.a};
            else
                color = mix(color, {1, 1, 1, color.a}, std::min(factor - 1, 1.0f));
            suffixStart = suffixEnd;
        }
        return color;
    }

    const StyleSheet& styles_;
};

class Drawing {
public:
    Drawing(const StyleSheet& styles, const std::string& file, Canvas& canvas)
        : styles_(styles), file_(file), canvas_(canvas) {}

    void draw(const std::vector<Line>& lines, const Transform& transform, const Mask& mask, float opacity) {
        for (const Line& line : lines) {
            ShapeReader reader(line, styles_, {file_, line.number});
            if (line.words.front() == "group")
                drawGroup(line, reader, transform, mask, opacity);
            else if (line.words.front() == "scatter")
                drawScattered(line, reader, transform, mask, opacity);
            else
                drawShape(line, reader, transform, mask, opacity);
            reader.reportUnknownProperties();
        }
    }

private:
    void drawShape(const Line& line, ShapeReader& reader, const Transform& transform, const Mask& mask, float opacity) {
        const ShapePtr shape = createShape(line, reader);
        Paint paint = reader.paint();  // called even if `shape` is null, to mark the properties as known
        paint.opacity *= opacity;
        if (!shape) return;
        canvas_.paint(*shape, paint, transform, mask);
        if (!line.children.empty())
            draw(line.children, transform, canvas_.maskInside(*shape, transform, mask), opacity);
    }

    ShapePtr createShape(const Line& line, ShapeReader& reader) {
        const std::string& kind = line.words.front();
        const Vec center = reader.has("at") ? reader.point("at", {}) : Vec{};
        if (kind == "box") {
            const bool hasCutCorners = reader.has("cut");
            const float cornerSize = reader.number(hasCutCorners ? "cut" : "radius", 0);
            return createBox(center, reader.size("size", {8, 8}), cornerSize, hasCutCorners);
        }
        if (kind == "circle") {
            const float radius = reader.number("radius", 4);
            return createEllipse(center, reader.size("size", {2 * radius, 2 * radius}));
        }
        if (kind == "star") {
            const float radius = reader.number("radius", 8);
            const float innerRadius = reader.number("inner", radius * 0.45f);
            return createPolygon({starContour(center, int(reader.number("points", 5)), radius, innerRadius)});
        }
        if (kind == "polygon" || kind == "line") {
            Contour points = reader.points("points");
            for (Vec& point : points) point = point + center;
            const bool isClosed = kind == "polygon";
            if (points.size() < 2) {
                reader.reportErrorHere(kind + " requires at least two points");
                return nullptr;
            }
            if (reader.flag("mirror")) points = symmetricContour(points);
            if (reader.flag("smooth")) points = smoothCurve(points, isClosed);
            if (isClosed) return createPolygon({std::move(points)});
            const auto [startWidth, endWidth] = reader.range("width", 1);
            return createLine(std::move(points), startWidth, endWidth);
        }
        if (kind == "text") {
            const char* const font = reader.text("font") == "serif" ? kSerifFont : kSansFont;
            auto contours = textContours(font, reader.text("text"), reader.number("font_size", 12), center,
                                         reader.number("cell", 0));
            if (contours.empty()) {
                reader.reportErrorHere("empty text, or missing font");
                return nullptr;
            }
            return createPolygon(std::move(contours));
        }
        reader.reportErrorHere("unknown shape or symbol: " + kind);
        return nullptr;
    }

    /// Draws the child shapes with a common position, rotation, scale and opacity. If `count` is greater than 1, draws
    /// several copies, evenly rotated around the position.
    void drawGroup(const Line& line, ShapeReader& reader, const Transform& transform, const Mask& mask, float opacity) {
        const Vec position = reader.point("at", {});
        const Vec flip{reader.flag("flip_x") ? -1.0f : 1.0f, reader.flag("flip_y") ? -1.0f : 1.0f};
        const float scale = reader.number("scale", 1);
        const float rotation = reader.number("rotation", 0);
        const int count = int(reader.number("count", 1));
        opacity *= reader.number("opacity", 100) / 100;
        for (int i = 0; i < count; ++i) {
            const float copyRotation = rotation + 360 * float(i) / float(count);
            draw(line.children, transform.after(placementOf(position, scale, copyRotation, flip)), mask, opacity);
        }
    }

    /// Draws copies of the child shapes at random positions within an area. The same `seed` always produces the same
    /// picture.
    void drawScattered(const Line& line, ShapeReader& reader, const Transform& transform, const Mask& mask,
                       float opacity) {
        const Vec center = reader.point("at", {}), size = reader.size("size", {10, 10});
        const auto [minScale, maxScale] = reader.range("scale", 1);
        const auto [minRotation, maxRotation] = reader.range("rotation", 0);
        const int count = int(reader.number("count", 10));
        std::minstd_rand random(unsigned(reader.number("seed", 1)) * 7919u + 17u);
        const auto randomBetween = [&](float min, float max) {
            return min + (max - min) * float(random() % 10007) / 10006;
        };
        constexpr Vec kNotFlipped{1, 1};
        for (int i = 0; i < count; ++i) {
            const float x = randomBetween(-0.5f, 0.5f), y = randomBetween(-0.5f, 0.5f);
            const Vec position = center + Vec{size.x * x, size.y * y};
            const float scale = randomBetween(minScale, maxScale);
            const float rotation = randomBetween(minRotation, maxRotation);
            draw(line.children, transform.after(placementOf(position, scale, rotation, kNotFlipped)), mask, opacity);
        }
    }

    /// `flip` is -1 for each mirrored axis, and 1 for the others.
    static Transform placementOf(Vec position, float scale, float rotation, Vec flip) {
        const float radians =
            -rotation * std::numbers::pi_v<float> / 180;  // negated to rotate clockwise, as in layouts
        const float cosine = std::cos(radians) * scale, sine = std::sin(radians) * scale;
        return {cosine * flip.x, -sine * flip.y, sine * flip.x, cosine * flip.y, position};
    }

    const StyleSheet& styles_;
    const std::string& file_;
    Canvas& canvas_;
};

}  // namespace

std::optional<Vec> sizeFrom(const std::string& text) { return numberPairFrom(text, "x"); }
std::optional<Vec> pointFrom(const std::string& text) { return numberPairFrom(text, ","); }

std::vector<Line> PictureRenderer::expandSymbols(const std::vector<Line>& lines, const std::string& file,
                                                 int symbolDepth) const {
    std::vector<Line> result;
    for (Line line : lines) {
        const SourceLocation location{file, line.number};
        if (const auto symbol = symbols_.find(line.words.front()); symbol != symbols_.end()) {
            if (symbolDepth == kMaxSymbolDepth) {
                reportError(location, line.words.front() + " contains itself");
                continue;
            }
            std::vector<Line> symbolLines = expandSymbols(symbol->second.expand(line, location), file, symbolDepth + 1);
            const bool needsGroup = !line.properties.empty();  // to apply the remaining properties, such as a position
            if (!needsGroup) {
                result.insert(result.end(), symbolLines.begin(), symbolLines.end());
                continue;
            }
            line.words = {"group"};
            line.children = std::move(symbolLines);
        } else {
            line.children = expandSymbols(line.children, file, symbolDepth);
        }
        result.push_back(std::move(line));
    }
    return result;
}

engine::Image PictureRenderer::draw(const std::vector<Line>& lines, Vec size, const std::string& file) const {
    constexpr float kScale = engine::Director::kPixelsPerPoint;
    const int width = int(std::lround(size.x * kScale)), height = int(std::lround(size.y * kScale));
    Canvas canvas(width, height);
    // The origin is the centre of the picture, and y points up.
    const Transform toPixels{kScale, 0, 0, -kScale, {float(width) / 2, float(height) / 2}};
    const Mask noMask;
    constexpr float kOpaque = 1;
    Drawing(styles_, file, canvas).draw(lines, toPixels, noMask, kOpaque);
    return canvas.image();
}

}  // namespace package
