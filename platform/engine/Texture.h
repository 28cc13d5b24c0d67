// Textures, frames (rectangular parts of textures), and the cache that finds both by name.
#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Object.h"

namespace engine {

/// Image that can be drawn. Its size is known immediately. Its pixels are uploaded to graphics memory when it is first
/// drawn, and again after the graphics context has been lost. Textures can also be used without graphics.
class Texture : public Object {
public:
    /// Creates a texture from RGBA pixels, top row first. The colours are not premultiplied by alpha.
    static Texture* createFromPixels(int width, int height, std::vector<std::uint8_t> pixels);
    /// Creates a white texture that only stores the opacity, with one byte per pixel. It is fully transparent at first.
    static Texture* createMask(int width, int height);

    int pixelWidth() const { return pixelWidth_; }
    int pixelHeight() const { return pixelHeight_; }
    /// Size in points. One point is two pixels.
    Size contentSize() const;

    struct Source;
    Source& source() const { return *source_; }

private:
    friend class TextureCache;
    friend class RenderTexture;
    Texture(int pixelWidth, int pixelHeight);
    ~Texture() override;
    int pixelWidth_;
    int pixelHeight_;
    std::unique_ptr<Source> source_;
};

/// Rectangular part of a texture. `rect` is in points, measured from the texture's upper left corner.
class SpriteFrame : public Object {
public:
    static SpriteFrame* create(Texture* texture, Rect rect);
    /// Creates a frame that covers the whole texture.
    static SpriteFrame* create(Texture* texture);
    Texture* texture() const { return texture_.get(); }
    const Rect& rect() const { return rect_; }

private:
    friend class TextureCache;
    SpriteFrame(Texture* texture, Rect rect) : texture_(texture), rect_(rect) {}
    Ref<Texture> texture_;
    Rect rect_;
};

/// Cache of textures and frames, by file name. `dropUnused` removes those that are only referenced by the cache. After
/// a content update, frames that are still in use show the new images.
class TextureCache {
public:
    static TextureCache& instance();

    /// Returns the texture of a PNG file or packed texture (see Image.h). The file extension doesn't matter. Returns
    /// null and logs an error if the file is missing or isn't an image.
    Texture* texture(const std::string& path);
    /// Returns the part of an atlas with this name, such as "ui/button.png", or the whole image file if there is no
    /// such part. The parts are listed in "textures/atlas.txt":
    ///   picture PATH            an atlas image, whose parts follow
    ///   NAME X Y WIDTH HEIGHT   a part of the image, in pixels
    SpriteFrame* frame(const std::string& name);
    void dropUnused();
    /// Decodes and uploads all textures that are in use, so that this doesn't delay the first frame that draws them. A
    /// scene calls this function after it has loaded its layouts. Does nothing if the game runs without graphics.
    void uploadUsedTextures();
    std::size_t count() const;

    /// Key for decrypting packed textures (see Image.h).
    void setKey(const std::array<std::uint32_t, 4>& key);
    const std::array<std::uint32_t, 4>& key() const;

private:
    TextureCache();
    ~TextureCache() = delete;
    void reloadContent();
    struct State;
    State* state_;
};

}  // namespace engine
