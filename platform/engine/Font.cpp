#include <ft2build.h>
#include FT_FREETYPE_H

#include <cmath>
#include <map>
#include <sstream>
#include <unordered_map>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/SystemLog.h"
#include "engine/Text.h"
#include "engine/TextureSource.h"

namespace engine {
namespace {

constexpr int kPageSize = 1024;  // pixels of a glyph picture's side
/// Where a font stands on the devices that we know, for a description that is missing.
constexpr const char* kUsualFont = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";

/// A picture that glyphs are written into as they are needed.
struct Page {
    Ref<Texture> texture;
    int x = 1, y = 1, rowHeight = 0;

    Page()
        : texture(
              Texture::createFromPixels(kPageSize, kPageSize, std::vector<std::uint8_t>(4 * kPageSize * kPageSize))) {}
    /// The place of a new glyph; false when the page is full.
    bool reserve(int width, int height) {
        if (x + width + 1 > kPageSize) {
            x = 1;
            y += rowHeight + 1;
            rowHeight = 0;
        }
        rowHeight = std::max(rowHeight, height);
        return y + height + 1 <= kPageSize;
    }
};

class ScalableFont : public Font {
public:
    ScalableFont(std::shared_ptr<const std::string> file, FT_Face face, float size)
        : file_(std::move(file)), face_(face), pixels_(unsigned(std::lround(size * Director::kPixelsPerPoint))) {
        FT_Set_Pixel_Sizes(face_, 0, pixels_);
    }
    ~ScalableFont() override { FT_Done_Face(face_); }

    const Glyph& glyph(char32_t character) override {
        const auto known = glyphs_.find(character);
        return known == glyphs_.end() ? glyphs_.emplace(character, render(character)).first->second : known->second;
    }
    float lineHeight() const override { return points(face_->size->metrics.ascender - face_->size->metrics.descender); }
    float descent() const override { return points(-face_->size->metrics.descender); }

private:
    static float points(FT_Pos fixed) { return float(fixed) / 64 / Director::kPixelsPerPoint; }

    Glyph render(char32_t character) {
        const FT_UInt index = FT_Get_Char_Index(face_, character);
        if (index == 0)
            writeSystemLog(LogLevel::kWarning, "font", "no glyph for U+" + std::to_string(unsigned(character)));
        if (FT_Load_Glyph(face_, index, FT_LOAD_RENDER) != 0) return {};
        const FT_GlyphSlot slot = face_->glyph;
        const FT_Bitmap& bitmap = slot->bitmap;
        const int width = int(bitmap.width), height = int(bitmap.rows);
        Glyph glyph;
        glyph.advance = points(slot->advance.x);
        if (width == 0 || height == 0 || width >= kPageSize || height >= kPageSize) return glyph;
        if (pages_.empty() || !pages_.back().reserve(width, height)) {
            pages_.emplace_back();
            pages_.back().reserve(width, height);
        }
        Page& page = pages_.back();
        Texture::Source& source = page.texture->source();
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                std::uint8_t* const pixel =
                    &source.image.pixels[std::size_t(4) * ((page.y + y) * kPageSize + page.x + x)];
                pixel[0] = pixel[1] = pixel[2] = 255;
                pixel[3] = bitmap.buffer[y * bitmap.pitch + x];
            }
        ++source.version;
        const float scale = 1 / Director::kPixelsPerPoint;
        glyph.texture = page.texture.get();
        glyph.source = {{float(page.x), float(page.y)}, {float(width), float(height)}};
        glyph.offset = {float(slot->bitmap_left) * scale, float(slot->bitmap_top - height) * scale};
        glyph.size = {float(width) * scale, float(height) * scale};
        page.x += width + 1;
        return glyph;
    }

    std::shared_ptr<const std::string> file_;  // the face reads from it
    FT_Face face_;
    unsigned pixels_;
    std::unordered_map<char32_t, Glyph> glyphs_;
    std::vector<Page> pages_;
};

/// A picture of equal cells, in rows from the upper left.
class CellFont : public Font {
public:
    CellFont(Texture* texture, int width, int height, char32_t first)
        : texture_(texture), width_(width), height_(height), first_(first) {}

    const Glyph& glyph(char32_t character) override {
        const int perRow = std::max(texture_->pixelWidth() / width_, 1);
        const int index = int((character - first_) % 256);
        glyph_.texture = texture_.get();
        glyph_.source = {{float(index % perRow * width_), float(index / perRow * height_)},
                         {float(width_), float(height_)}};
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

Font* openScalable(const std::string& path, float size) {
    static auto* const library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    static auto* const files = new std::map<std::string, std::shared_ptr<const std::string>>;
    auto& file = (*files)[path];
    if (!file)
        if (auto bytes = Files::instance().read(path)) file = std::make_shared<const std::string>(std::move(*bytes));
    FT_Face face = nullptr;
    if (!file ||
        FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(file->data()), FT_Long(file->size()), 0, &face))
        return nullptr;
    return new ScalableFont(file, face, size);
}

Font* open(const std::string& path, float size) {
    const std::string text = Files::instance().read(path).value_or(std::string("scalable ") + kUsualFont);
    std::istringstream description(text);
    std::string kind;
    while (description >> kind) {
        if (kind == "scalable") {
            std::string file;
            std::getline(description, file);
            std::istringstream candidates(file);
            while (candidates >> file)
                if (Font* const font = openScalable(file, size)) return font;
        } else if (kind == "cells") {
            std::string picture, cell;
            char first = 0;
            int width = 0, height = 0;
            description >> picture >> cell >> first;
            if (std::sscanf(cell.c_str(), "%dx%d", &width, &height) != 2 || width <= 0 || height <= 0) break;
            Texture* const texture = TextureCache::instance().texture(picture);
            return texture ? new CellFont(texture, width, height, char32_t(first)) : nullptr;
        } else {
            break;
        }
    }
    return nullptr;
}

}  // namespace

Font* Font::load(const std::string& path, float size) {
    static auto* const fonts = new std::map<std::pair<std::string, float>, Ref<Font>>;
    auto& font = (*fonts)[{path, size}];
    if (!font) font = Ref<Font>::adopt(open(path, size > 0 && size < 400 ? size : 12));
    if (!font) writeSystemLog(LogLevel::kError, "font", "cannot read " + path);
    return font.get();
}

std::u32string decodeUtf8(std::string_view text) {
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
