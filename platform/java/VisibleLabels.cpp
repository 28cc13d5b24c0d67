#include "java/VisibleLabels.h"

#include <algorithm>
#include <map>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Renderer.h"
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "engine/TextureSource.h"

namespace engine {
namespace {

/// Cache of decoded images, by path. It is cleared when the game's content changes.
std::map<std::string, Image>& decodedImages() {
    static auto* const images = [] {
        auto* const newImages = new std::map<std::string, Image>;
        Files::instance().onContentInvalidated([newImages] { newImages->clear(); });
        return newImages;
    }();
    return *images;
}

const Image& decodedImageOf(const Texture& texture) {
    const Texture::Source& source = texture.source();
    const bool isFile = !source.path.empty();
    if (!isFile) return source.image;
    const auto [it, isNew] = decodedImages().try_emplace(source.path);
    Image& image = it->second;
    if (isNew) {
        const std::string bytes = Files::instance().read(source.path).value_or("");
        image = decodeImage(bytes, TextureCache::instance().key()).value_or(Image());
    }
    return image;
}

/// Returns the alpha of a pixel in a sprite frame, from 0 to 1. `point` is relative to the frame: (0, 0) is its lower
/// left corner, (1, 1) its upper right corner.
float opacityAt(const SpriteFrame& frame, Point point) {
    const Image& image = decodedImageOf(*frame.texture());
    const Rect& rect = frame.rect();
    const int x = int((rect.origin.x + point.x * rect.size.width) * Director::kPixelsPerPoint);
    const int y = int((rect.origin.y + (1 - point.y) * rect.size.height) * Director::kPixelsPerPoint);
    // Treat render textures as transparent: their pixels aren't kept in memory, so `image` is empty.
    const bool isInImage = x >= 0 && x < image.width && y >= 0 && y < image.height;
    if (!isInImage) return 0;
    const std::size_t pixelIndex = std::size_t(y) * image.width + x;
    return float(image.pixels[pixelIndex * 4 + 3]) / 255;
}

/// Whether the node draws an image whose opacity at the point is above 0.5. `opacity` is the node's opacity, multiplied
/// by that of its ancestors.
bool coversPoint(const Node& node, Point worldPoint, float opacity) {
    const auto* const sprite = dynamic_cast<const Sprite*>(&node);
    const auto* const slice = dynamic_cast<const NineSlice*>(&node);
    const SpriteFrame* const frame = sprite ? sprite->frame() : slice ? slice->frame() : nullptr;
    const Point localPoint = node.toNodeSpace(worldPoint);
    const Size size = node.contentSize();
    const RenderState* const renderState = node.findRenderState();
    const bool isInvisible = renderState && !renderState->writesColor;
    if (isInvisible) return false;
    if (!frame || !Rect{{0, 0}, size}.contains(localPoint)) return false;
    // For a nine-slice, use the centre of the image, which is stretched over most of the node.
    const Point pointInFrame =
        sprite ? Point{localPoint.x / size.width, localPoint.y / size.height} : Point{0.5f, 0.5f};
    return opacityAt(*frame, pointInFrame) * opacity > 0.5f;
}

enum class TopmostNode { kNothing, kLabel, kCoveringImage };

/// Returns what is topmost at a point on the screen: `label`, an image that covers it, or neither.
TopmostNode classifyTopmostNode(const Node& node, Point worldPoint, const TextLabel& label, float parentOpacity = 1) {
    const float opacity = parentOpacity * float(node.opacity()) / 255;
    if (!node.isVisible() || opacity == 0) return TopmostNode::kNothing;
    if (node.showsChildrenAt(node.toNodeSpace(worldPoint))) {
        const auto& children = node.children();
        for (auto child = children.rbegin(); child != children.rend(); ++child)
            if (const TopmostNode topmost = classifyTopmostNode(**child, worldPoint, label, opacity);
                topmost != TopmostNode::kNothing)
                return topmost;
    }
    if (&node == &label) return TopmostNode::kLabel;
    return coversPoint(node, worldPoint, opacity) ? TopmostNode::kCoveringImage : TopmostNode::kNothing;
}

/// Collects the labels that contain the text, topmost first. Ignores hidden nodes.
void collectLabels(Node& node, const std::string& text, std::vector<TextLabel*>& labels) {
    const auto& children = node.children();
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if ((*child)->isVisible()) collectLabels(**child, text, labels);
    auto* const label = dynamic_cast<TextLabel*>(&node);
    if (label && label->text().find(text) != std::string::npos) labels.push_back(label);
}

}  // namespace

TextLabel* findVisibleLabel(const std::string& text) {
    return findVisibleLabel(Director::instance().runningScene(), text);
}

TextLabel* findVisibleLabel(Node* root, const std::string& text) {
    if (!root) return nullptr;
    std::vector<TextLabel*> labels;
    collectLabels(*root, text, labels);
    // Check exact matches first.
    std::stable_partition(labels.begin(), labels.end(), [&](const auto* label) { return label->text() == text; });
    const bool isScene = dynamic_cast<Scene*>(root) != nullptr;
    for (TextLabel* const label : labels) {
        const Point center = label->toWorldSpace({label->contentSize().width / 2, label->contentSize().height / 2});
        const bool isOffScreen = isScene && !Rect{{0, 0}, root->contentSize()}.contains(center);
        if (isOffScreen) continue;
        if (classifyTopmostNode(*root, center, *label) == TopmostNode::kLabel) return label;
    }
    return nullptr;
}

}  // namespace engine
