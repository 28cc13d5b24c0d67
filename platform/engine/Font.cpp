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

constexpr int kGlyphTextureSize = 1024;  // width and height of a glyph texture, in pixels
/// Used if the package doesn't define a default font.
constexpr const char* kSystemFontFile = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";
constexpr const char* kDefaultFont = "font/main.font";
constexpr float kDefaultSize = 14;
constexpr float kMaxSize = 400;

/// Glyph atlas: a texture to which glyphs are added on first use. All fonts share the atlases, so that text in
/// different sizes can be drawn with a single draw call.
struct GlyphTexture {
    Ref<Texture> texture;
    /// Position of the next glyph, in pixels from the upper left. There is a transparent pixel around each glyph, so
    /// that scaled text doesn't show parts of neighbouring glyphs.
    int x = 1, y = 1;
    int rowHeight = 0;

    GlyphTexture() : texture(Texture::createMask(kGlyphTextureSize, kGlyphTextureSize)) {
        texture->source().snapsToPixels = true;
    }
    /// Reserves space for a glyph at (`x`, `y`), after moving this position to the next row if the current one is full.
    /// Returns false if the texture is full.
    bool reserve(int width, int height) {
        if (x + width + 1 > kGlyphTextureSize) {
            x = 1;
            y += rowHeight + 1;
            rowHeight = 0;
        }
        if (y + height + 1 > kGlyphTextureSize) return false;
        rowHeight = std::max(rowHeight, height);
        return true;
    }
    /// Copies a glyph into the reserved space. Returns its rectangle in pixels.
    Rect write(const FT_Bitmap& bitmap) {
        const int width = int(bitmap.width), height = int(bitmap.rows);
        Texture::Source& source = texture->source();
        for (int row = 0; row < height; ++row)
            std::copy_n(bitmap.buffer + row * bitmap.pitch, width,
                        &source.image.pixels[(y + row) * kGlyphTextureSize + x]);
        source.markRowsChanged(y, y + height);
        const Rect glyphRect{{float(x), float(y)}, {float(width), float(height)}};
        x += width + 1;
        return glyphRect;
    }
};

/// Cached fonts, font files and glyph textures. The cache is cleared when the game's content changes. Fonts that are
/// still in use keep the files and textures that they need.
struct FontCache {
    std::map<std::pair<std::string, float>, Ref<Font>> fonts;
    std::map<std::string, std::shared_ptr<const std::string>> files;  // contents of the font files, by path
    std::vector<GlyphTexture> glyphTextures;
};

FontCache& fontCache() {
    static auto* const instance = [] {
        auto* const cache = new FontCache;
        Files::instance().onContentInvalidated([cache] { *cache = {}; });
        return cache;
    }();
    return *instance;
}

/// Reserves space for a glyph and returns its texture: the current one, or a new one if that is full.
GlyphTexture& textureWithSpaceFor(int width, int height) {
    std::vector<GlyphTexture>& glyphTextures = fontCache().glyphTextures;
    if (glyphTextures.empty() || !glyphTextures.back().reserve(width, height)) {
        glyphTextures.emplace_back();
        glyphTextures.back().reserve(width, height);
    }
    return glyphTextures.back();
}

void logMissingGlyph(char32_t character) {
    static auto* const loggedCharacters = new std::set<char32_t>;
    const bool isNew = loggedCharacters->insert(character).second;
    if (!isNew) return;
    char line[32];
    std::snprintf(line, sizeof line, "no glyph for U+%04X", unsigned(character));
    writeSystemLog(LogLevel::kWarning, "font", line);
}

/// Font file, opened for a single font size. All sizes share the file's content.
struct Face {
    std::shared_ptr<const std::string> fileContent;
    FT_Face face = nullptr;  // null if the file can't be read
};

Face openFace(const std::string& path) {
    static auto* const library = [] {
        FT_Library newLibrary = nullptr;
        FT_Init_FreeType(&newLibrary);
        return newLibrary;
    }();
    auto& fileContent = fontCache().files[path];
    if (!fileContent) {
        auto content = Files::instance().read(path);
        if (!content) return {};
        fileContent = std::make_shared<std::string>(std::move(*content));
    }
    Face result{fileContent};
    constexpr FT_Long kFirstFace = 0;
    FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(fileContent->data()), FT_Long(fileContent->size()),
                       kFirstFace, &result.face);
    return result;
}

/// Font with one or more font files. The first file determines the line height. The others are fallbacks, which are
/// only opened if a character is missing from the previous files.
class ScalableFont : public Font {
public:
    /// Returns null if none of the files can be read.
    static Font* create(std::vector<std::string> filePaths, float size) {
        auto font = std::unique_ptr<ScalableFont>(new ScalableFont(std::move(filePaths), size));
        const bool hasReadableFile = font->openNextFile();
        return hasReadableFile ? font.release() : nullptr;
    }
    ~ScalableFont() override {
        for (const Face& face : openFaces_) FT_Done_Face(face.face);
    }

    const Glyph& glyph(char32_t character) override {
        const auto cachedGlyph = glyphs_.find(character);
        if (cachedGlyph != glyphs_.end()) return cachedGlyph->second;
        return glyphs_.emplace(character, renderGlyph(character)).first->second;
    }
    float lineHeight() const override { return toPoints(metrics().ascender - metrics().descender); }
    float descent() const override { return toPoints(-metrics().descender); }

private:
    ScalableFont(std::vector<std::string> filePaths, float size) : filePaths_(std::move(filePaths)), size_(size) {}

    /// Converts a FreeType length, in 1/64 pixels, to points.
    static float toPoints(FT_Pos length) { return float(length) / 64 / Director::kPixelsPerPoint; }
    const FT_Size_Metrics& metrics() const { return openFaces_.front().face->size->metrics; }

    /// Opens the next file that can be read. Returns false if there are no more files.
    bool openNextFile() {
        while (nextFileIndex_ < filePaths_.size()) {
            const Face face = openFace(filePaths_[nextFileIndex_++]);
            if (!face.face) continue;
            const auto pixelSize = FT_UInt(std::lround(size_ * Director::kPixelsPerPoint));
            FT_Set_Pixel_Sizes(face.face, pixelSize, pixelSize);
            openFaces_.push_back(face);
            return true;
        }
        return false;
    }

    /// Returns the font file that contains a character, and the index of its glyph. If no file contains the character,
    /// returns the first file's placeholder glyph.
    std::pair<FT_Face, FT_UInt> findGlyph(char32_t character) {
        for (std::size_t i = 0; i < openFaces_.size() || openNextFile(); ++i) {
            const FT_UInt glyphIndex = FT_Get_Char_Index(openFaces_[i].face, character);
            if (glyphIndex != 0) return {openFaces_[i].face, glyphIndex};
        }
        logMissingGlyph(character);
        constexpr FT_UInt kMissingGlyph = 0;
        return {openFaces_.front().face, kMissingGlyph};
    }

    Glyph renderGlyph(char32_t character) {
        const auto [face, glyphIndex] = findGlyph(character);
        // Ignore bitmaps that are embedded in the font: they may have one bit per pixel, but `GlyphTexture::write`
        // expects one byte.
        const bool isLoaded = FT_Load_Glyph(face, glyphIndex, FT_LOAD_RENDER | FT_LOAD_NO_BITMAP) == 0;
        if (!isLoaded) return {};
        const FT_GlyphSlot slot = face->glyph;
        const int width = int(slot->bitmap.width), height = int(slot->bitmap.rows);
        Glyph glyph;
        glyph.advance = toPoints(slot->advance.x);
        const bool isEmpty = width == 0 || height == 0;
        const bool fitsTexture = width + 2 <= kGlyphTextureSize && height + 2 <= kGlyphTextureSize;
        if (isEmpty || !fitsTexture) return glyph;
        GlyphTexture& glyphTexture = textureWithSpaceFor(width, height);
        const Rect glyphRect = glyphTexture.write(slot->bitmap);
        const bool isNewTexture = glyphTextures_.empty() || glyphTextures_.back() != glyphTexture.texture;
        if (isNewTexture) glyphTextures_.push_back(glyphTexture.texture);

        constexpr float kPointsPerPixel = 1 / Director::kPixelsPerPoint;
        constexpr float kBorder = 0.5f;  // transparent border in pixels, which smooths the edges of scaled text
        const Size pixelSize{glyphRect.size.width + 2 * kBorder, glyphRect.size.height + 2 * kBorder};
        const Point pixelOffset{float(slot->bitmap_left) - kBorder, float(slot->bitmap_top - height) - kBorder};
        glyph.texture = glyphTexture.texture.get();
        glyph.source = {glyphRect.origin - Point{kBorder, kBorder}, pixelSize};
        glyph.offset = pixelOffset * kPointsPerPixel;
        glyph.size = {pixelSize.width * kPointsPerPixel, pixelSize.height * kPointsPerPixel};
        return glyph;
    }

    std::vector<std::string> filePaths_;
    std::size_t nextFileIndex_ = 0;
    float size_;
    std::vector<Face> openFaces_;
    std::vector<Ref<Texture>> glyphTextures_;  // keeps the textures of `glyphs_` alive
    std::unordered_map<char32_t, Glyph> glyphs_;
};

/// Bitmap font: an image divided into cells of equal size, in rows from the upper left. The cells contain consecutive
/// characters, beginning with `firstCharacter`. Character 255 is followed by character 0. Characters without a cell are
/// invisible, but have the same width.
class CellFont : public Font {
public:
    CellFont(Texture* texture, int cellWidth, int cellHeight, char firstCharacter)
        : texture_(texture),
          cellWidth_(cellWidth),
          cellHeight_(cellHeight),
          firstCharacter_(char32_t(std::uint8_t(firstCharacter))) {
        texture->source().snapsToPixels = true;
    }

    const Glyph& glyph(char32_t character) override {
        const int cellsPerRow = std::max(texture_->pixelWidth() / cellWidth_, 1);
        const int cellIndex = int((character - firstCharacter_) % 256);
        const int row = cellIndex / cellsPerRow, column = cellIndex % cellsPerRow;
        const bool hasCell = (row + 1) * cellHeight_ <= texture_->pixelHeight();
        glyph_.texture = hasCell ? texture_.get() : nullptr;
        glyph_.source = {{float(column * cellWidth_), float(row * cellHeight_)},
                         {float(cellWidth_), float(cellHeight_)}};
        glyph_.size = {float(cellWidth_) / Director::kPixelsPerPoint, float(cellHeight_) / Director::kPixelsPerPoint};
        glyph_.advance = glyph_.size.width;
        return glyph_;
    }
    float lineHeight() const override { return float(cellHeight_) / Director::kPixelsPerPoint; }
    float descent() const override { return 0; }

private:
    Ref<Texture> texture_;
    int cellWidth_, cellHeight_;
    char32_t firstCharacter_;
    Glyph glyph_;  // returned by reference from `glyph`; each call overwrites it
};

/// Creates a bitmap font. `description` contains the words after "cells" (see `Font`). Returns null if they are
/// invalid.
Font* createCellFont(std::istringstream& description) {
    std::string picture, cellSizeText;
    char firstCharacter = 0;
    const bool isComplete = bool(description >> picture >> cellSizeText >> firstCharacter);
    if (!isComplete) return nullptr;
    Texture* const texture = TextureCache::instance().texture(picture);
    const auto cellSize = LayoutValue(cellSizeText).size();
    if (!texture || !cellSize) return nullptr;
    const auto fits = [](float cellLength, int textureLength) {
        return cellLength >= 1 && cellLength <= float(textureLength);
    };
    const bool fitsTexture =
        fits(cellSize->width, texture->pixelWidth()) && fits(cellSize->height, texture->pixelHeight());
    if (!fitsTexture) return nullptr;
    return new CellFont(texture, int(cellSize->width), int(cellSize->height), firstCharacter);
}

/// Creates the font defined by a description file (see `Font`). Returns null on failure.
Font* createFont(const std::string& path, float size) {
    auto text = Files::instance().read(path);
    if (!text && path == kDefaultFont) text = std::string("scalable ") + kSystemFontFile;
    std::istringstream description(text.value_or(""));
    std::string format;
    description >> format;
    if (format == "scalable") {
        using Words = std::istream_iterator<std::string>;
        return ScalableFont::create({Words(description), Words()}, size);
    }
    if (format == "cells") return createCellFont(description);
    return nullptr;
}

/// Returns the number of bytes that follow the first byte of a UTF-8 character, or -1 if no character starts with this
/// byte.
int continuationBytesAfter(std::uint8_t firstByte) {
    if (firstByte < 0x80) return 0;
    if (firstByte < 0xC2) return -1;
    if (firstByte < 0xE0) return 1;
    if (firstByte < 0xF0) return 2;
    return firstByte < 0xF8 ? 3 : -1;
}

}  // namespace

Font* Font::load(const std::string& path, float size) {
    const std::string fontPath = path.empty() ? kDefaultFont : path;
    const bool isValidSize = size > 0 && size <= kMaxSize;
    const float fontSize = isValidSize ? size : kDefaultSize;
    auto& font = fontCache().fonts[{fontPath, fontSize}];
    if (!font) font = Ref<Font>::adopt(createFont(fontPath, fontSize));
    if (!font) writeSystemLog(LogLevel::kError, "font", "cannot read " + fontPath);
    return font.get();
}

std::u32string decodeUtf8(std::string_view text) {
    constexpr char32_t kReplacementCharacter = U'\uFFFD';
    // Smallest valid character for each number of continuation bytes. Smaller ones are overlong encodings, which UTF-8
    // forbids.
    constexpr char32_t kMinCharacter[] = {0, 0x80, 0x800, 0x10000};
    std::u32string result;
    for (std::size_t i = 0; i < text.size();) {
        const auto firstByte = std::uint8_t(text[i++]);
        const int continuationBytes = continuationBytesAfter(firstByte);
        if (continuationBytes < 0) {
            result += kReplacementCharacter;
            continue;
        }
        char32_t character = continuationBytes == 0 ? firstByte : firstByte & (0x3F >> continuationBytes);
        bool isValid = true;
        for (int n = 0; isValid && n < continuationBytes; ++n) {
            isValid = i < text.size() && (std::uint8_t(text[i]) & 0xC0) == 0x80;
            if (isValid) character = character << 6 | (std::uint8_t(text[i++]) & 0x3F);
        }
        const bool isSurrogate = character >= 0xD800 && character < 0xE000;
        const bool isInRange = character >= kMinCharacter[continuationBytes] && character <= 0x10FFFF;
        result += isValid && isInRange && !isSurrogate ? character : kReplacementCharacter;
    }
    return result;
}

std::string encodeUtf8(std::u32string_view text) {
    std::string result;
    for (const char32_t character : text) {
        if (character < 0x80) {
            result += char(character);
            continue;
        }
        const int continuationBytes = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
        constexpr unsigned kFirstByteMarkers[] = {0, 0xC0, 0xE0, 0xF0};  // indexed by the number of continuation bytes
        result += char(kFirstByteMarkers[continuationBytes] | (character >> (6 * continuationBytes)));
        for (int n = continuationBytes - 1; n >= 0; --n) result += char(0x80 | (character >> (6 * n) & 0x3F));
    }
    return result;
}

}  // namespace engine
