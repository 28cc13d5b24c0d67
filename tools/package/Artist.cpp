#include "Artist.h"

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

constexpr int kDeepestSymbol = 12;
constexpr const char* kSansFont = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";
constexpr const char* kSerifFont = "/usr/share/fonts/truetype/dejavu/DejaVuSerif-Bold.ttf";

std::optional<Vec> pair(std::string_view text, std::string_view separator) {
    const auto parts = split(text, separator);
    const auto x = parts.size() == 2 ? engine::numberFrom<float>(parts[0]) : std::nullopt;
    const auto y = x ? engine::numberFrom<float>(parts[1]) : std::nullopt;
    return y ? std::optional(Vec{*x, *y}) : std::nullopt;
}

/// Reader for the value types that only picture descriptions use: points, sizes, colours and gradients.
class ShapeReader : public Reader {
public:
    ShapeReader(const Line& line, const StyleSheet& styles, const SourceLocation& location)
        : Reader(line, location), styles_(styles) {}

    Vec point(const char* name, Vec otherwise) {
        return read(name, otherwise, [](std::string_view text) { return pair(text, ","); });
    }
    Vec size(const char* name, Vec otherwise) {
        return read(name, otherwise, [](std::string_view text) { return pair(text, "x"); });
    }
    Contour points(const char* name) {
        Contour contour;
        const std::string written = text(name);
        for (const std::string_view part : split(written, " ")) {
            const auto point = pair(part, ",");
            if (point)
                contour.push_back(*point);
            else
                report(location_, "invalid point: " + std::string(part));
        }
        return contour;
    }

    /// Reads a colour: "#rrggbb", or a name such as "$gold". The suffix "*1.2" makes it lighter, "*0.8" darker, and
    /// "/40" reduces its opacity to 40 percent.
    std::optional<Rgba> color(const char* name) {
        const std::string* const value = find(name);
        return value ? std::optional(colorFrom(*value)) : std::nullopt;
    }
    /// Reads a gradient: colours separated by "..", from top to bottom. If the value starts with "radial:", they go
    /// from the centre outwards.
    std::optional<Gradient> gradient(const char* name) {
        const std::string* const value = find(name);
        if (!value) return std::nullopt;
        Gradient gradient;
        std::string_view rest = *value;
        if (rest.starts_with("radial:")) {
            gradient.radial = true;
            rest.remove_prefix(7);
        }
        for (const std::string_view part : split(rest, "..")) gradient.colors.push_back(colorFrom(part));
        gradient.center = point("fill_center", {0.5f, 0.5f});
        gradient.angle = number("fill_angle", 0);
        return gradient;
    }

    Paint paint() {
        Paint p;
        p.shadow = color("shadow");
        p.shadowAt = point("shadow_at", p.shadowAt);
        p.shadowSize = number("shadow_size", p.shadowSize);
        p.glow = color("glow");
        p.glowSize = number("glow_size", p.glowSize);
        p.outline = gradient("outline");
        p.outlineWidth = number("outline_width", p.outlineWidth);
        p.fill = gradient("fill");
        p.soft = number("soft", p.soft);
        p.noise = number("noise", p.noise);
        p.noiseSize = number("noise_size", p.noiseSize);
        p.bevel = number("bevel", p.bevel);
        p.bevelDepth = number("bevel_depth", p.bevelDepth);
        p.stroke = gradient("stroke");
        p.strokeWidth = number("stroke_width", p.strokeWidth);
        p.opacity = number("opacity", 100) / 100;
        return p;
    }

private:
    Rgba colorFrom(std::string_view text) const {
        std::size_t end = std::min(text.find_first_of("*/"), text.size());
        const std::string base = styles_.withColors(std::string(text.substr(0, end)), location_);
        unsigned value = 0;
        if (base.size() != 7 || std::from_chars(base.data() + 1, base.data() + 7, value, 16).ptr != base.data() + 7)
            report(location_, "invalid colour: " + std::string(text));
        Rgba color{float(value >> 16) / 255, float(value >> 8 & 255) / 255, float(value & 255) / 255, 1};
        while (end < text.size()) {
            const char change = text[end];
            const std::size_t next = std::min(text.find_first_of("*/", end + 1), text.size());
            const float amount = engine::numberFrom<float>(text.substr(end + 1, next - end - 1)).value_or(1);
            if (change == '/')
                color.a *= amount / 100;
            else if (amount <= 1)
                color = {color.r * amount, color.g * amount, color.b * amount, color.a};
            else
                color = mix(color, {1, 1, 1, color.a}, std::min(amount - 1, 1.0f));
            end = next;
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
                group(line, reader, transform, mask, opacity);
            else if (line.words.front() == "scatter")
                scatter(line, reader, transform, mask, opacity);
            else
                shape(line, reader, transform, mask, opacity);
            reader.reportUnused();
        }
    }

private:
    void shape(const Line& line, ShapeReader& reader, const Transform& transform, const Mask& mask, float opacity) {
        const ShapePtr shape = shapeFrom(line, reader);
        Paint paint = reader.paint();
        paint.opacity *= opacity;
        if (!shape) return;
        canvas_.paint(*shape, paint, transform, mask);
        if (!line.children.empty()) draw(line.children, transform, canvas_.inside(*shape, transform, mask), opacity);
    }

    ShapePtr shapeFrom(const Line& line, ShapeReader& reader) {
        const std::string& kind = line.words.front();
        const Vec at = reader.has("at") ? reader.point("at", {}) : Vec{};
        if (kind == "box") {
            const bool cut = reader.has("cut");
            return makeBox(at, reader.size("size", {8, 8}), reader.number(cut ? "cut" : "radius", 0), cut);
        }
        if (kind == "circle") {
            const float radius = reader.number("radius", 4);
            return makeEllipse(at, reader.size("size", {2 * radius, 2 * radius}));
        }
        if (kind == "star") {
            const float radius = reader.number("radius", 8);
            return makePolygon(
                {starContour(at, int(reader.number("points", 5)), radius, reader.number("inner", radius * 0.45f))});
        }
        if (kind == "polygon" || kind == "line") {
            Contour points = reader.points("points");
            for (Vec& point : points) point = point + at;
            const bool closed = kind == "polygon";
            if (points.size() < 2) return reader.complain(kind + " requires at least two points"), nullptr;
            if (reader.flag("mirror")) points = mirrored(points);
            if (reader.flag("smooth")) points = smoothed(points, closed);
            if (closed) return makePolygon({std::move(points)});
            const auto [start, end] = reader.range("width", 1);
            return makeLine(std::move(points), start, end);
        }
        if (kind == "text") {
            auto contours = textContours(reader.text("font") == "serif" ? kSerifFont : kSansFont, reader.text("text"),
                                         reader.number("font_size", 12), at, reader.number("cell", 0));
            if (contours.empty()) return reader.complain("empty text, or missing font"), nullptr;
            return makePolygon(std::move(contours));
        }
        reader.complain("unknown shape or symbol: " + kind);
        return nullptr;
    }

    /// Draws the child shapes with a common position, rotation, scale and opacity. If `count` is greater than 1, draws
    /// several copies, rotated evenly around the position.
    void group(const Line& line, ShapeReader& reader, const Transform& transform, const Mask& mask, float opacity) {
        const Vec at = reader.point("at", {});
        const Vec flip{reader.flag("flip_x") ? -1.0f : 1.0f, reader.flag("flip_y") ? -1.0f : 1.0f};
        const float scale = reader.number("scale", 1);
        const float rotation = reader.number("rotation", 0);
        const int count = int(reader.number("count", 1));
        opacity *= reader.number("opacity", 100) / 100;
        for (int i = 0; i < count; ++i)
            draw(line.children, transform.after(placed(at, scale, rotation + 360 * float(i) / float(count), flip)),
                 mask, opacity);
    }

    /// Draws copies of the child shapes at random positions within an area. The same `seed` always produces the same
    /// picture.
    void scatter(const Line& line, ShapeReader& reader, const Transform& transform, const Mask& mask, float opacity) {
        const Vec at = reader.point("at", {}), size = reader.size("size", {10, 10});
        const auto [smallest, largest] = reader.range("scale", 1);
        const auto [leastTurn, mostTurn] = reader.range("rotation", 0);
        const int count = int(reader.number("count", 10));
        std::minstd_rand random(unsigned(reader.number("seed", 1)) * 7919u + 17u);
        const auto between = [&](float from, float to) { return from + (to - from) * float(random() % 10007) / 10006; };
        for (int i = 0; i < count; ++i) {
            const float x = between(-0.5f, 0.5f), y = between(-0.5f, 0.5f);
            const float scale = between(smallest, largest);
            draw(line.children,
                 transform.after(placed(at + Vec{size.x * x, size.y * y}, scale, between(leastTurn, mostTurn), {1, 1})),
                 mask, opacity);
        }
    }

    static Transform placed(Vec at, float scale, float rotation, Vec flip) {
        const float turn = -rotation * std::numbers::pi_v<float> / 180;  // negated to rotate clockwise, as in layouts
        const float c = std::cos(turn) * scale, s = std::sin(turn) * scale;
        return {c * flip.x, -s * flip.y, s * flip.x, c * flip.y, at};
    }

    const StyleSheet& styles_;
    const std::string& file_;
    Canvas& canvas_;
};

}  // namespace

std::optional<Vec> sizeFrom(const std::string& text) { return pair(text, "x"); }
std::optional<Vec> pointFrom(const std::string& text) { return pair(text, ","); }

std::vector<Line> Artist::written(const std::vector<Line>& lines, const std::string& file, int depth) const {
    std::vector<Line> result;
    for (Line line : lines) {
        const SourceLocation location{file, line.number};
        if (const auto symbol = symbols_.find(line.words.front()); symbol != symbols_.end()) {
            if (depth == kDeepestSymbol) {
                report(location, line.words.front() + " contains itself");
                continue;
            }
            std::vector<Line> expanded = written(symbol->second.expand(line, location), file, depth + 1);
            if (line.properties.empty()) {
                result.insert(result.end(), expanded.begin(), expanded.end());
                continue;
            }
            line.words = {"group"};
            line.children = std::move(expanded);
        } else {
            line.children = written(line.children, file, depth);
        }
        result.push_back(std::move(line));
    }
    return result;
}

engine::Image Artist::draw(const std::vector<Line>& lines, Vec size, const std::string& file) const {
    constexpr float kScale = engine::Director::kPixelsPerPoint;
    const int width = int(std::lround(size.x * kScale)), height = int(std::lround(size.y * kScale));
    Canvas canvas(width, height);
    // The origin is the centre of the picture, and y points up.
    Drawing(styles_, file, canvas).draw(lines, {kScale, 0, 0, -kScale, {float(width) / 2, float(height) / 2}}, {}, 1);
    return canvas.image();
}

}  // namespace package
