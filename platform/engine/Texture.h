// Pictures: textures, the frames cut out of them, and the caches that find both by name.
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

/// A picture that can be drawn. Its size is known at once; its pixels go to the graphics memory when it is first drawn,
/// and again after a lost context. Works without graphics.
class Texture : public Object {
public:
    /// RGBA, top row first, not premultiplied.
    static Texture* createFromPixels(int width, int height, std::vector<std::uint8_t> pixels);
    /// White all over, as opaque as its one byte a pixel says: not at all, at first.
    static Texture* createMask(int width, int height);

    int pixelWidth() const { return pixelWidth_; }
    int pixelHeight() const { return pixelHeight_; }
    /// In points: two pixels to a point.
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

/// A rectangle of a texture, in points from its upper left corner.
class SpriteFrame : public Object {
public:
    static SpriteFrame* create(Texture* texture, Rect rect);
    /// The whole texture.
    static SpriteFrame* create(Texture* texture);
    Texture* texture() const { return texture_.get(); }
    const Rect& rect() const { return rect_; }

private:
    friend class TextureCache;
    SpriteFrame(Texture* texture, Rect rect) : texture_(texture), rect_(rect) {}
    Ref<Texture> texture_;
    Rect rect_;
};

/// Finds textures and frames by the name of their file. It keeps what somebody else holds; `dropUnused` forgets the
/// rest. After a change of the content, frames that somebody holds show the new pictures of their names.
class TextureCache {
public:
    static TextureCache& instance();

    /// PNG files and packed textures, whatever the name ends in. Null, with a line in the system log, when it is no
    /// picture.
    Texture* texture(const std::string& path);
    /// A part of a shared picture by its own name ("ui/button.png"), else the whole picture file of that name. The
    /// parts stand in "textures/atlas.txt": a line "picture PATH", then a line "NAME X Y WIDTH HEIGHT" in pixels for
    /// each.
    SpriteFrame* frame(const std::string& name);
    void dropUnused();
    /// Decodes and uploads all that somebody holds, in place of each picture in the first frame that draws it. A scene
    /// calls it once it has loaded its layouts and holds what it shows later. Nothing happens without graphics.
    void prepare();
    std::size_t count() const;

    /// The key of encrypted packed textures.
    void setKey(const std::array<std::uint32_t, 4>& key);
    const std::array<std::uint32_t, 4>& key() const;

private:
    TextureCache();
    ~TextureCache() = delete;
    void readAfresh();
    struct State;
    State* state_;
};

}  // namespace engine
