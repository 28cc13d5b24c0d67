#include "engine/Texture.h"

#include <sstream>
#include <unordered_map>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Renderer.h"
#include "engine/SystemLog.h"
#include "engine/TextureSource.h"

namespace engine {
namespace {
constexpr const char* kAtlasIndex = "textures/atlas.txt";
}

Texture::Texture(int pixelWidth, int pixelHeight)
    : pixelWidth_(pixelWidth), pixelHeight_(pixelHeight), source_(std::make_unique<Source>()) {}

Texture::~Texture() { forgetTexture(source_->name, source_->frameBuffer, source_->generation); }

Texture* Texture::createFromPixels(int width, int height, std::vector<std::uint8_t> pixels) {
    if (width <= 0 || height <= 0 || pixels.size() != std::size_t(4) * width * height) {
        ASSERTION_LINE();
        return nullptr;
    }
    auto* const texture = new Texture(width, height);
    texture->source_->image = {width, height, std::move(pixels)};
    texture->autorelease();
    return texture;
}

Texture* Texture::createMask(int width, int height) {
    auto* const texture = new Texture(width, height);
    texture->source_->image = {width, height, std::vector<std::uint8_t>(std::size_t(width) * std::size_t(height))};
    texture->source_->isMask = true;
    texture->autorelease();
    return texture;
}

Size Texture::contentSize() const {
    return {float(pixelWidth_) / Director::kPixelsPerPoint, float(pixelHeight_) / Director::kPixelsPerPoint};
}

SpriteFrame* SpriteFrame::create(Texture* texture, Rect rect) {
    if (!texture) return nullptr;
    auto* const frame = new SpriteFrame(texture, rect);
    frame->autorelease();
    return frame;
}

SpriteFrame* SpriteFrame::create(Texture* texture) {
    return texture ? create(texture, {{0, 0}, texture->contentSize()}) : nullptr;
}

struct TextureCache::State {
    struct Part {
        std::string picture;
        Rect rect;
    };
    std::unordered_map<std::string, Ref<Texture>> textures;
    std::unordered_map<std::string, Ref<SpriteFrame>> frames;
    std::unordered_map<std::string, Part> parts;
    bool partsRead = false;
    TextureKey key{};

    void readParts() {
        if (std::exchange(partsRead, true)) return;
        std::istringstream index(Files::instance().read(kAtlasIndex).value_or(""));
        std::string line, picture;
        while (std::getline(index, line)) {
            std::istringstream words(line);
            std::string name;
            float x, y, width, height;
            words >> name;
            if (name == "picture")
                words >> picture;
            else if (words >> x >> y >> width >> height)
                parts[name] = {picture,
                               {Point{x, y} * (1 / Director::kPixelsPerPoint),
                                {width / Director::kPixelsPerPoint, height / Director::kPixelsPerPoint}}};
        }
    }
};

TextureCache::TextureCache() : state_(new State) {
    Files::instance().onContentInvalidated([this] { reloadContent(); });
}

TextureCache& TextureCache::instance() {
    static auto* const cache = new TextureCache;
    return *cache;
}

Texture* TextureCache::texture(const std::string& path) {
    if (const auto known = state_->textures.find(path); known != state_->textures.end()) return known->second.get();
    const auto bytes = Files::instance().read(path);
    const auto size = bytes ? checkImage(*bytes, state_->key) : std::nullopt;
    if (!size) {
        writeSystemLog(LogLevel::kError, "texture", (bytes ? "no picture, or a broken one: " : "no file: ") + path);
        return nullptr;
    }
    auto texture = Ref<Texture>::adopt(new Texture(size->width, size->height));
    texture->source_->path = path;
    state_->textures.emplace(path, texture);
    return texture.get();
}

SpriteFrame* TextureCache::frame(const std::string& name) {
    if (const auto known = state_->frames.find(name); known != state_->frames.end()) return known->second.get();
    state_->readParts();
    const auto part = state_->parts.find(name);
    SpriteFrame* const frame = part == state_->parts.end()
                                   ? SpriteFrame::create(texture(name))
                                   : SpriteFrame::create(texture(part->second.picture), part->second.rect);
    if (frame) state_->frames.emplace(name, frame);
    return frame;
}

void TextureCache::dropUnused() {
    std::erase_if(state_->frames, [](const auto& entry) { return entry.second->referenceCount() == 1; });
    std::erase_if(state_->textures, [](const auto& entry) { return entry.second->referenceCount() == 1; });
}

void TextureCache::prepare() {
    Renderer* const renderer = Renderer::current();
    if (!renderer) return;
    for (const auto& [path, texture] : state_->textures)
        if (texture->referenceCount() > 1) renderer->prepare(*texture);
}

void TextureCache::reloadContent() {
    state_->textures.clear();
    state_->parts.clear();
    state_->partsRead = false;
    for (const auto& [name, frame] : std::exchange(state_->frames, {})) {
        if (frame->referenceCount() == 1) continue;
        if (const SpriteFrame* const now = this->frame(name)) {
            frame->texture_ = now->texture_;
            frame->rect_ = now->rect_;
            state_->frames[name] = frame;
        } else {
            // The updated content no longer contains this frame, and the atlas may now show another image at its
            // position. The texture must therefore never be loaded again. If the graphics context is lost, the frame
            // becomes transparent.
            frame->texture()->source().path.clear();
            frame->texture()->source().image = {1, 1, std::vector<std::uint8_t>(4)};
        }
    }
}

std::size_t TextureCache::count() const { return state_->textures.size(); }

void TextureCache::setKey(const std::array<std::uint32_t, 4>& key) { state_->key = key; }

const TextureKey& TextureCache::key() const { return state_->key; }

}  // namespace engine
