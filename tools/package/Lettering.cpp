// Converts text to vector outlines, which are used to draw the digits of bitmap fonts and the game's name.
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <map>
#include <mutex>

#include "Shapes.h"

namespace package {
namespace {

/// Receives the segments of a glyph's outline from FreeType and approximates its curves with straight lines.
struct Pen {
    std::vector<Contour> contours;
    Vec shift;
    float scale;

    Vec pointFrom(const FT_Vector* vector) const { return Vec{float(vector->x), float(vector->y)} * scale + shift; }
    /// `pointAt` returns the point at a position on the curve, from 0 (start) to 1 (end).
    template <class Function>
    void addCurve(const Function& pointAt) {
        constexpr int kSteps = 6;
        for (int i = 1; i <= kSteps; ++i) contours.back().push_back(pointAt(float(i) / kSteps));
    }
    static Pen& from(void* userData) { return *static_cast<Pen*>(userData); }
};

int startContour(const FT_Vector* start, void* userData) {
    Pen& pen = Pen::from(userData);
    pen.contours.push_back({pen.pointFrom(start)});
    return 0;
}

int addLine(const FT_Vector* end, void* userData) {
    Pen& pen = Pen::from(userData);
    pen.contours.back().push_back(pen.pointFrom(end));
    return 0;
}

int addQuadraticCurve(const FT_Vector* control, const FT_Vector* end, void* userData) {
    Pen& pen = Pen::from(userData);
    const Vec a = pen.contours.back().back(), b = pen.pointFrom(control), c = pen.pointFrom(end);
    pen.addCurve([=](float t) { return a * ((1 - t) * (1 - t)) + b * (2 * t * (1 - t)) + c * (t * t); });
    return 0;
}

int addCubicCurve(const FT_Vector* firstControl, const FT_Vector* secondControl, const FT_Vector* end, void* userData) {
    Pen& pen = Pen::from(userData);
    const Vec a = pen.contours.back().back(), b = pen.pointFrom(firstControl), c = pen.pointFrom(secondControl),
              d = pen.pointFrom(end);
    pen.addCurve([=](float t) {
        const float s = 1 - t;
        return a * (s * s * s) + b * (3 * s * s * t) + c * (3 * s * t * t) + d * (t * t * t);
    });
    return 0;
}

constexpr FT_Outline_Funcs kPenFunctions = {
    .move_to = startContour,
    .line_to = addLine,
    .conic_to = addQuadraticCurve,
    .cubic_to = addCubicCurve,
    .shift = 0,
    .delta = 0,
};

FT_Face openFace(const std::string& file) {
    static FT_Library library = nullptr;
    static std::map<std::string, FT_Face> faces;
    if (!library) FT_Init_FreeType(&library);
    const auto [it, isNew] = faces.emplace(file, nullptr);
    FT_Face& face = it->second;
    if (isNew) FT_New_Face(library, file.c_str(), 0, &face);  // `face` stays null if the file can't be read
    return face;
}

/// Decodes the UTF-8 character at `position`, and advances `position` to the next one.
char32_t readCharacter(const std::string& text, std::size_t& position) {
    const auto firstByte = static_cast<unsigned char>(text[position++]);
    const int remainingBytes = firstByte >= 0xF0 ? 3 : firstByte >= 0xE0 ? 2 : firstByte >= 0xC0 ? 1 : 0;
    char32_t character = remainingBytes ? firstByte & (0x3F >> remainingBytes) : firstByte;
    for (int i = 0; i < remainingBytes && position < text.size(); ++i)
        character = character << 6 | (static_cast<unsigned char>(text[position++]) & 0x3F);
    return character;
}

}  // namespace

std::vector<Contour> textContours(const std::string& fontFile, const std::string& text, float size, Vec center,
                                  float cellWidth) {
    static std::mutex mutex;  // pictures are drawn on several threads, which share the fonts
    const std::lock_guard lock(mutex);
    const FT_Face face = openFace(fontFile);
    if (!face) return {};

    Pen pen{{}, {0, 0}, size / float(face->units_per_EM)};
    float width = 0;
    const bool hasCells = cellWidth > 0;
    for (std::size_t position = 0; position < text.size();) {
        FT_Load_Char(face, readCharacter(text, position), FT_LOAD_NO_SCALE);
        const float characterWidth = float(face->glyph->advance.x) * pen.scale;
        const float margin = hasCells ? (cellWidth - characterWidth) / 2 : 0;
        pen.shift = {width + margin, 0};
        FT_Outline_Decompose(&face->glyph->outline, &kPenFunctions, &pen);
        width += hasCells ? cellWidth : characterWidth;
    }
    // Centre the text vertically, based on the height of capital letters.
    const Vec offset = center - Vec{width / 2, size * 0.36f};
    for (Contour& contour : pen.contours)
        for (Vec& point : contour) point = point + offset;
    return std::move(pen.contours);
}

}  // namespace package
