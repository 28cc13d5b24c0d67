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
constexpr const char* kAtlasFile = "textures/atlas.txt";

/// Whether anything besides the cache holds a reference to a cached texture or frame.
bool isUsed(const Object& cachedObject) { return cachedObject.referenceCount() > 1; }
}  // namespace

Texture::Texture(int pixelWidth, int pixelHeight)
    : pixelWidth_(pixelWidth), pixelHeight_(pixelHeight), source_(std::make_unique<Source>()) {}

Texture::~Texture() { deleteTexture(source_->name, source_->frameBuffer, source_->contextGeneration); }

Texture* Texture::createFromPixels(int width, int height, std::vector<std::uint8_t> pixels) {
    if (width <= 0 || height <= 0 || pixels.size() != std::size_t(4) * width * height) {
        LOG_FAILED_ASSERTION();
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
    struct AtlasPart {
        std::string picture;
        Rect rect;
    };
    std::unordered_map<std::string, Ref<Texture>> textures;
    std::unordered_map<std::string, Ref<SpriteFrame>> frames;
    std::unordered_map<std::string, AtlasPart> atlasParts;
    bool isAtlasRead = false;
    TextureKey key{};

    /// Reads the list of all images in atlases, with their positions. `TextureCache::frame` explains the format.
    void readAtlas() {
        if (isAtlasRead) return;
        isAtlasRead = true;
        std::istringstream index(Files::instance().read(kAtlasFile).value_or(""));
        std::string line, picture;
        while (std::getline(index, line)) {
            std::istringstream words(line);
            std::string name;
            words >> name;
            if (name == "picture") {
                words >> picture;
                continue;
            }
            float x, y, width, height;  // in pixels
            const bool isValid = bool(words >> x >> y >> width >> height);
            if (!isValid) continue;
            const Rect rect{Point{x, y} * (1 / Director::kPixelsPerPoint),
                            {width / Director::kPixelsPerPoint, height / Director::kPixelsPerPoint}};
            atlasParts[name] = {picture, rect};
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
    const auto cachedTexture = state_->textures.find(path);
    if (cachedTexture != state_->textures.end()) return cachedTexture->second.get();
    const auto bytes = Files::instance().read(path);
    const auto size = bytes ? verifiedImageSize(*bytes, state_->key) : std::nullopt;
    if (!size) {
        const std::string problem = bytes ? "no picture, or a broken one: " : "no file: ";
        writeSystemLog(LogLevel::kError, "texture", problem + path);
        return nullptr;
    }
    auto texture = Ref<Texture>::adopt(new Texture(size->width, size->height));
    texture->source_->path = path;
    state_->textures.emplace(path, texture);
    return texture.get();
}

SpriteFrame* TextureCache::frame(const std::string& name) {
    const auto cachedFrame = state_->frames.find(name);
    if (cachedFrame != state_->frames.end()) return cachedFrame->second.get();
    state_->readAtlas();
    const auto atlasPart = state_->atlasParts.find(name);
    const bool isInAtlas = atlasPart != state_->atlasParts.end();
    SpriteFrame* const frame = isInAtlas
                                   ? SpriteFrame::create(texture(atlasPart->second.picture), atlasPart->second.rect)
                                   : SpriteFrame::create(texture(name));
    if (frame) state_->frames.emplace(name, frame);
    return frame;
}

void TextureCache::dropUnused() {
    const auto isUnused = [](const auto& entry) { return !isUsed(*entry.second); };
    std::erase_if(state_->frames, isUnused);  // first, because frames hold references to textures
    std::erase_if(state_->textures, isUnused);
}

void TextureCache::uploadUsedTextures() {
    Renderer* const renderer = Renderer::current();
    if (!renderer) return;
    for (const auto& [path, texture] : state_->textures)
        if (isUsed(*texture)) renderer->uploadTexture(*texture);
}

void TextureCache::reloadContent() {
    state_->textures.clear();
    state_->atlasParts.clear();
    state_->isAtlasRead = false;
    const auto oldFrames = std::exchange(state_->frames, {});
    for (const auto& [name, frame] : oldFrames) {
        if (!isUsed(*frame)) continue;
        if (const SpriteFrame* const newFrame = this->frame(name)) {
            // Update the existing frame, because nodes and timelines refer to it.
            frame->texture_ = newFrame->texture_;
            frame->rect_ = newFrame->rect_;
            state_->frames[name] = frame;
        } else {
            // The updated content no longer contains this image, and the atlas may have another one in its place. So if
            // the graphics context is lost, upload a transparent pixel instead of loading the texture again.
            frame->texture()->source().path.clear();
            frame->texture()->source().image = {1, 1, std::vector<std::uint8_t>(4)};
        }
    }
}

std::size_t TextureCache::count() const { return state_->textures.size(); }

void TextureCache::setKey(const std::array<std::uint32_t, 4>& key) { state_->key = key; }

const TextureKey& TextureCache::key() const { return state_->key; }

}  // namespace engine
