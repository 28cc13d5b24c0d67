#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <memory>
#include <set>
#include <sstream>
#include <unordered_map>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Layout.h"
#include "engine/SystemLog.h"
#include "engine/Text.h"
#include "engine/TextureSource.h"

namespace engine {
namespace {

constexpr int kPageSize = 1024;  // width and height of a glyph texture, in pixels
/// System font that is used if the package doesn't define a default font.
constexpr const char* kUsualFontFile = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";
constexpr const char* kUsualFont = "font/main.font";
constexpr float kUsualSize = 14;
constexpr float kLargestSize = 400;

/// Texture to which glyphs are added as they are needed. All fonts share these textures, so that text in different
/// sizes can be drawn with a single draw call.
struct Page {
    Ref<Texture> texture;
    int x = 1, y = 1, rowHeight = 0;

    Page() : texture(Texture::createMask(kPageSize, kPageSize)) { texture->source().isSharp = true; }
    /// Reserves space for a glyph at `x`, `y`. Returns false if the texture is full.
    bool reserve(int width, int height) {
        if (x + width + 1 > kPageSize) {
            x = 1;
            y += rowHeight + 1;
            rowHeight = 0;
        }
        if (y + height + 1 > kPageSize) return false;
        rowHeight = std::max(rowHeight, height);
        return true;
    }
    Rect write(const FT_Bitmap& bitmap) {
        const int width = int(bitmap.width), height = int(bitmap.rows);
        Texture::Source& source = texture->source();
        for (int row = 0; row < height; ++row)
            std::copy_n(bitmap.buffer + row * bitmap.pitch, width, &source.image.pixels[(y + row) * kPageSize + x]);
        source.changeRows(y, y + height);
        const Rect place{{float(x), float(y)}, {float(width), float(height)}};
        x += width + 1;
        return place;
    }
};

/// Cached fonts, font files and glyph textures. The cache is cleared when the game's content changes. Fonts that are
/// still in use keep the files and textures that they need.
struct Kept {
    std::map<std::pair<std::string, float>, Ref<Font>> fonts;
    std::map<std::string, std::shared_ptr<const std::string>> files;  // contents of the font files, by path
    std::vector<Page> pages;
};

Kept& kept() {
    static auto* const all = [] {
        auto* const made = new Kept;
        Files::instance().onContentInvalidated([made] { *made = {}; });
        return made;
    }();
    return *all;
}

Page& pageFor(int width, int height) {
    std::vector<Page>& pages = kept().pages;
    if (pages.empty() || !pages.back().reserve(width, height)) {
        pages.emplace_back();
        pages.back().reserve(width, height);
    }
    return pages.back();
}

void reportMissing(char32_t character) {
    static auto* const reported = new std::set<char32_t>;
    if (!reported->insert(character).second) return;
    char line[32];
    std::snprintf(line, sizeof line, "no glyph for U+%04X", unsigned(character));
    writeSystemLog(LogLevel::kWarning, "font", line);
}

/// Font file opened at a certain size. All sizes share the file's content.
struct Face {
    std::shared_ptr<const std::string> bytes;
    FT_Face face = nullptr;
};

Face openFace(const std::string& path) {
    static auto* const library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    auto& bytes = kept().files[path];
    if (!bytes)
        if (auto read = Files::instance().read(path)) bytes = std::make_shared<std::string>(std::move(*read));
    Face result{bytes};
    if (bytes)
        FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(bytes->data()), FT_Long(bytes->size()), 0,
                           &result.face);
    return result;
}

/// Font that consists of one or more font files. The first file determines the line height. Each further file is only
/// opened when a character is missing from the previous ones.
class ScalableFont : public Font {
public:
    /// Returns null if none of the files can be read.
    static Font* open(std::vector<std::string> files, float size) {
        auto font = std::unique_ptr<ScalableFont>(new ScalableFont(std::move(files), size));
        return font->openNext() ? font.release() : nullptr;
    }
    ~ScalableFont() override {
        for (const Face& opened : faces_) FT_Done_Face(opened.face);
    }

    const Glyph& glyph(char32_t character) override {
        const auto known = glyphs_.find(character);
        return known == glyphs_.end() ? glyphs_.emplace(character, render(character)).first->second : known->second;
    }
    float lineHeight() const override { return points(metrics().ascender - metrics().descender); }
    float descent() const override { return points(-metrics().descender); }

private:
    ScalableFont(std::vector<std::string> files, float size) : files_(std::move(files)), size_(size) {}

    static float points(FT_Pos fixed) { return float(fixed) / 64 / Director::kPixelsPerPoint; }
    const FT_Size_Metrics& metrics() const { return faces_.front().face->size->metrics; }

    bool openNext() {
        while (nextFile_ < files_.size()) {
            const Face opened = openFace(files_[nextFile_++]);
            if (!opened.face) continue;
            FT_Set_Pixel_Sizes(opened.face, 0, FT_UInt(std::lround(size_ * Director::kPixelsPerPoint)));
            faces_.push_back(opened);
            return true;
        }
        return false;
    }

    /// Returns the font file that contains a character, and the index of its glyph. If no file contains the character,
    /// returns the first file's symbol for missing characters.
    std::pair<FT_Face, FT_UInt> find(char32_t character) {
        for (std::size_t i = 0; i < faces_.size() || openNext(); ++i)
            if (const FT_UInt index = FT_Get_Char_Index(faces_[i].face, character)) return {faces_[i].face, index};
        reportMissing(character);
        return {faces_.front().face, 0};
    }

    Glyph render(char32_t character) {
        const auto [face, index] = find(character);
        if (FT_Load_Glyph(face, index, FT_LOAD_RENDER | FT_LOAD_NO_BITMAP) != 0) return {};
        const FT_GlyphSlot slot = face->glyph;
        const int width = int(slot->bitmap.width), height = int(slot->bitmap.rows);
        Glyph glyph;
        glyph.advance = points(slot->advance.x);
        if (width == 0 || height == 0 || width + 2 > kPageSize || height + 2 > kPageSize) return glyph;
        Page& page = pageFor(width, height);
        constexpr float kScale = 1 / Director::kPixelsPerPoint;
        constexpr float kEdge = 0.5f;  // transparent border in pixels, which smooths the edges of scaled text
        const Rect place = page.write(slot->bitmap);
        const Size size{place.size.width + 2 * kEdge, place.size.height + 2 * kEdge};
        if (pages_.empty() || pages_.back() != page.texture) pages_.push_back(page.texture);
        glyph.texture = page.texture.get();
        glyph.source = {place.origin - Point{kEdge, kEdge}, size};
        glyph.offset = Point{float(slot->bitmap_left) - kEdge, float(slot->bitmap_top - height) - kEdge} * kScale;
        glyph.size = {size.width * kScale, size.height * kScale};
        return glyph;
    }

    std::vector<std::string> files_;
    std::size_t nextFile_ = 0;
    float size_;
    std::vector<Face> faces_;
    std::vector<Ref<Texture>> pages_;  // textures that contain the glyphs
    std::unordered_map<char32_t, Glyph> glyphs_;
};

/// Bitmap font: an image that is divided into cells of equal size, in rows from the upper left. The first cell contains
/// the character `first`, and the other cells the characters after it. Character codes wrap around after 255. A
/// character without a cell is invisible, but as wide as the others.
class CellFont : public Font {
public:
    CellFont(Texture* texture, int width, int height, char first)
        : texture_(texture), width_(width), height_(height), first_(char32_t(std::uint8_t(first))) {
        texture->source().isSharp = true;
    }

    const Glyph& glyph(char32_t character) override {
        const int perRow = std::max(texture_->pixelWidth() / width_, 1);
        const int index = int((character - first_) % 256);
        const int row = index / perRow, column = index % perRow;
        glyph_.texture = (row + 1) * height_ <= texture_->pixelHeight() ? texture_.get() : nullptr;
        glyph_.source = {{float(column * width_), float(row * height_)}, {float(width_), float(height_)}};
        glyph_.size = {float(width_) / Director::kPixelsPerPoint, float(height_) / Director::kPixelsPerPoint};
        glyph_.advance = glyph_.size.width;
        return glyph_;
    }
    float lineHeight() const override { return float(height_) / Director::kPixelsPerPoint; }
    float descent() const override { return 0; }

private:
    Ref<Texture> texture_;
    int width_, height_;
    char32_t first_;
    Glyph glyph_;
};

Font* open(const std::string& path, float size) {
    auto text = Files::instance().read(path);
    if (!text && path == kUsualFont) text = std::string("scalable ") + kUsualFontFile;
    std::istringstream description(text.value_or(""));
    std::string kind;
    description >> kind;
    if (kind == "scalable") {
        using Words = std::istream_iterator<std::string>;
        return ScalableFont::open({Words(description), Words()}, size);
    }
    if (kind == "cells") {
        std::string picture, cell;
        char first = 0;
        if (!(description >> picture >> cell >> first)) return nullptr;
        Texture* const texture = TextureCache::instance().texture(picture);
        const auto size = LayoutValue(cell).size();
        const auto fits = [](float side, int whole) { return side >= 1 && side <= float(whole); };
        if (!texture || !size || !fits(size->width, texture->pixelWidth()) ||
            !fits(size->height, texture->pixelHeight()))
            return nullptr;
        return new CellFont(texture, int(size->width), int(size->height), first);
    }
    return nullptr;
}

}  // namespace

Font* Font::load(const std::string& path, float size) {
    const std::string known = path.empty() ? kUsualFont : path;
    if (!(size > 0 && size <= kLargestSize)) size = kUsualSize;
    auto& font = kept().fonts[{known, size}];
    if (!font) font = Ref<Font>::adopt(open(known, size));
    if (!font) writeSystemLog(LogLevel::kError, "font", "cannot read " + known);
    return font.get();
}

std::u32string decodeUtf8(std::string_view text) {
    // Smallest valid character for each number of continuation bytes. Smaller characters must be encoded in fewer
    // bytes.
    constexpr char32_t kFirst[] = {0, 0x80, 0x800, 0x10000};
    std::u32string result;
    for (std::size_t i = 0; i < text.size();) {
        const auto lead = std::uint8_t(text[i++]);
        const int following = lead < 0x80                   ? 0
                              : lead >= 0xF0 && lead < 0xF8 ? 3
                              : lead >= 0xE0                ? 2
                              : lead >= 0xC2                ? 1
                                                            : -1;
        char32_t character = lead < 0x80 ? lead : lead & (0x3F >> std::max(following, 0));
        bool valid = following >= 0 && lead < 0xF8;
        for (int n = 0; valid && n < following; ++n) {
            valid = i < text.size() && (std::uint8_t(text[i]) & 0xC0) == 0x80;
            if (valid) character = character << 6 | (std::uint8_t(text[i++]) & 0x3F);
        }
        const bool isSurrogate = character >= 0xD800 && character < 0xE000;
        valid = valid && character >= kFirst[following] && character <= 0x10FFFF && !isSurrogate;
        result += valid ? character : U'\uFFFD';
    }
    return result;
}

std::string encodeUtf8(std::u32string_view text) {
    std::string result;
    for (const char32_t c : text) {
        if (c < 0x80) {
            result += char(c);
            continue;
        }
        const int following = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
        constexpr unsigned kLeads[] = {0, 0xC0, 0xE0, 0xF0};
        result += char(kLeads[following] | (c >> (6 * following)));
        for (int n = following - 1; n >= 0; --n) result += char(0x80 | (c >> (6 * n) & 0x3F));
    }
    return result;
}

}  // namespace engine
