// Converts text to outlines. Pictures use them for the digits of bitmap fonts and for the game's name.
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

    Vec place(const FT_Vector* p) const { return Vec{float(p->x), float(p->y)} * scale + shift; }
    template <class Curve>
    void curve(const Curve& at) {
        constexpr int kSteps = 6;
        for (int i = 1; i <= kSteps; ++i) contours.back().push_back(at(float(i) / kSteps));
    }
    static Pen& of(void* user) { return *static_cast<Pen*>(user); }
};

constexpr FT_Outline_Funcs kPenFunctions = {
    [](const FT_Vector* to, void* user) {
        Pen::of(user).contours.push_back({Pen::of(user).place(to)});
        return 0;
    },
    [](const FT_Vector* to, void* user) {
        Pen::of(user).contours.back().push_back(Pen::of(user).place(to));
        return 0;
    },
    [](const FT_Vector* control, const FT_Vector* to, void* user) {
        Pen& pen = Pen::of(user);
        const Vec a = pen.contours.back().back(), b = pen.place(control), c = pen.place(to);
        pen.curve([=](float t) { return a * ((1 - t) * (1 - t)) + b * (2 * t * (1 - t)) + c * (t * t); });
        return 0;
    },
    [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* user) {
        Pen& pen = Pen::of(user);
        const Vec a = pen.contours.back().back(), b = pen.place(first), c = pen.place(second), d = pen.place(to);
        pen.curve([=](float t) {
            const float s = 1 - t;
            return a * (s * s * s) + b * (3 * s * s * t) + c * (3 * s * t * t) + d * (t * t * t);
        });
        return 0;
    },
    0,
    0};

FT_Face openFace(const std::string& file) {
    static FT_Library library = nullptr;
    static std::map<std::string, FT_Face> faces;
    if (!library) FT_Init_FreeType(&library);
    const auto [entry, isNew] = faces.emplace(file, nullptr);
    if (isNew) FT_New_Face(library, file.c_str(), 0, &entry->second);
    return entry->second;
}

char32_t nextCharacter(const std::string& text, std::size_t& at) {
    const auto lead = static_cast<unsigned char>(text[at++]);
    const int following = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : lead >= 0xC0 ? 1 : 0;
    char32_t character = following ? lead & (0x3F >> following) : lead;
    for (int i = 0; i < following && at < text.size(); ++i)
        character = character << 6 | (static_cast<unsigned char>(text[at++]) & 0x3F);
    return character;
}

}  // namespace

std::vector<Contour> textContours(const std::string& fontFile, const std::string& text, float size, Vec center,
                                  float cellWidth) {
    static std::mutex mutex;  // several threads draw pictures, and the fonts are shared
    const std::lock_guard lock(mutex);
    const FT_Face face = openFace(fontFile);
    if (!face) return {};

    Pen pen{{}, {0, 0}, size / float(face->units_per_EM)};
    float width = 0;
    for (std::size_t at = 0; at < text.size();) {
        FT_Load_Char(face, nextCharacter(text, at), FT_LOAD_NO_SCALE);
        const float advance = float(face->glyph->advance.x) * pen.scale;
        pen.shift = {width + (cellWidth > 0 ? (cellWidth - advance) / 2 : 0), 0};
        FT_Outline_Decompose(&face->glyph->outline, &kPenFunctions, &pen);
        width += cellWidth > 0 ? cellWidth : advance;
    }
    // Centre the text vertically, based on the height of capital letters.
    const Vec move = center - Vec{width / 2, size * 0.36f};
    for (Contour& contour : pen.contours)
        for (Vec& point : contour) point = point + move;
    return std::move(pen.contours);
}

}  // namespace package
