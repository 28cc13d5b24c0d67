#include "java/ShownText.h"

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
        auto* const made = new std::map<std::string, Image>;
        Files::instance().onContentInvalidated([made] { made->clear(); });
        return made;
    }();
    return *images;
}

/// Returns the opacity of a frame at a point, from 0 to 1. `at` is a fraction of the frame's size, measured from the
/// lower left corner.
float opacityOf(const SpriteFrame& frame, Point at) {
    const Texture::Source& source = frame.texture()->source();
    const Image* image = &source.image;
    if (!source.path.empty()) {
        const auto [file, isNew] = decodedImages().try_emplace(source.path);
        if (isNew)
            file->second = decodeImage(Files::instance().read(source.path).value_or(""), TextureCache::instance().key())
                               .value_or(Image());
        image = &file->second;
    }
    const Rect& rect = frame.rect();
    const int x = int((rect.origin.x + at.x * rect.size.width) * Director::kPixelsPerPoint);
    const int y = int((rect.origin.y + (1 - at.y) * rect.size.height) * Director::kPixelsPerPoint);
    // Render textures don't keep their pixels in memory, so their `image` is empty. They are treated as transparent.
    if (x < 0 || x >= image->width || y < 0 || y >= image->height) return 0;
    return float(image->pixels[(std::size_t(y) * image->width + x) * 4 + 3]) / 255;
}

/// Whether the node shows an image that covers the point with an opacity above 0.5.
bool hides(const Node& node, Point world, float opacity) {
    const auto* const sprite = dynamic_cast<const Sprite*>(&node);
    const auto* const slice = dynamic_cast<const NineSlice*>(&node);
    const SpriteFrame* const frame = sprite ? sprite->frame() : slice ? slice->frame() : nullptr;
    const Point local = node.toNodeSpace(world);
    const Size size = node.contentSize();
    const RenderState* const effects = node.effectsIfAny();
    if (effects && !effects->writesColor) return false;
    if (!frame || !Rect{{0, 0}, size}.contains(local)) return false;
    // For a nine-slice, use the centre of the image, which is stretched over most of the node.
    const Point at = sprite ? Point{local.x / size.width, local.y / size.height} : Point{0.5f, 0.5f};
    return opacityOf(*frame, at) * opacity > 0.5f;
}

enum class Seen { kNothing, kLabel, kCover };

/// Returns what the player sees at a point on the screen: the label, an image that covers it, or neither.
Seen look(const Node& node, Point world, const TextLabel& label, float opacity = 1) {
    opacity *= float(node.opacity()) / 255;
    if (!node.isVisible() || opacity == 0) return Seen::kNothing;
    if (node.showsChildrenAt(node.toNodeSpace(world))) {
        const auto& children = node.children();
        for (auto child = children.rbegin(); child != children.rend(); ++child)
            if (const Seen seen = look(**child, world, label, opacity); seen != Seen::kNothing) return seen;
    }
    if (&node == &label) return Seen::kLabel;
    return hides(node, world, opacity) ? Seen::kCover : Seen::kNothing;
}

/// Collects the visible labels that contain the text, topmost first.
void collect(Node& node, const std::string& text, std::vector<TextLabel*>& found) {
    const auto& children = node.children();
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if ((*child)->isVisible()) collect(**child, text, found);
    auto* const label = dynamic_cast<TextLabel*>(&node);
    if (label && label->text().find(text) != std::string::npos) found.push_back(label);
}

}  // namespace

TextLabel* findShownText(const std::string& text) { return findShownText(Director::instance().runningScene(), text); }

TextLabel* findShownText(Node* root, const std::string& text) {
    if (!root) return nullptr;
    std::vector<TextLabel*> labels;
    collect(*root, text, labels);
    std::stable_partition(labels.begin(), labels.end(), [&](const auto* label) { return label->text() == text; });
    const bool isStage = dynamic_cast<Scene*>(root) != nullptr;
    for (TextLabel* const label : labels) {
        const Point middle = label->toWorldSpace({label->contentSize().width / 2, label->contentSize().height / 2});
        if (isStage && !Rect{{0, 0}, root->contentSize()}.contains(middle)) continue;
        if (look(*root, middle, *label) == Seen::kLabel) return label;
    }
    return nullptr;
}

}  // namespace engine
