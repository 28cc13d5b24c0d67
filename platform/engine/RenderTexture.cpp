#include <cmath>

#include "engine/Director.h"
#include "engine/Renderer.h"
#include "engine/Sprite.h"
#include "engine/TextureSource.h"

namespace engine {

/// Data for redrawing the content after the graphics context has been lost. The texture shares this data, so its
/// content can be restored even if the `RenderTexture` no longer exists.
struct RenderTexture::State {
    Texture* texture;  // not a `Ref`, which would create a cycle: the texture owns this state
    std::array<float, 4> background = {0, 0, 0, 0};
    std::vector<Ref<Node>> paintedNodes = {};  // nodes painted since the last `clear`

    void repaint() {
        Renderer* const renderer = Renderer::current();
        if (!renderer) return;
        renderer->beginTarget(*texture, background);
        for (const Ref<Node>& node : paintedNodes) node->visit(*renderer);
        renderer->endTarget();
    }
};

RenderTexture::RenderTexture() = default;
RenderTexture::~RenderTexture() = default;

RenderTexture* RenderTexture::create(int width, int height) {
    if (width <= 0 || height <= 0) return nullptr;
    auto* const target = new RenderTexture;
    const auto toPixels = [](int points) { return int(float(points) * Director::kPixelsPerPoint); };
    target->texture_ = Ref<Texture>::adopt(new Texture(toPixels(width), toPixels(height)));
    target->state_ = std::make_shared<State>(State{target->texture_.get()});
    target->texture_->source().repaint = [state = target->state_] { state->repaint(); };
    target->setContentSize({float(width), float(height)});
    target->setAnchor({0.5f, 0.5f});
    target->autorelease();
    return target;
}

void RenderTexture::clear(Color color, float alpha) {
    const float factor = alpha / 255;  // the colours of render textures are premultiplied by alpha
    state_->background = {float(color.r) * factor, float(color.g) * factor, float(color.b) * factor, alpha};
    state_->paintedNodes.clear();
    state_->repaint();
}

void RenderTexture::paint(Node* node) {
    // Paint the node before adding it to the list. The first use of the texture calls `repaint`, which would paint the
    // node a second time if it were already in the list.
    paint([node](Renderer& renderer) { node->visit(renderer); });
    std::erase(state_->paintedNodes, node);  // one entry per node is enough: `repaint` draws its current state
    state_->paintedNodes.emplace_back(node);
}

void RenderTexture::paint(const std::function<void(Renderer&)>& draw) {
    Renderer* const renderer = Renderer::current();
    if (!renderer) return;
    renderer->beginTarget(*texture_, /*clear=*/std::nullopt);
    draw(*renderer);
    renderer->endTarget();
}

Texture* RenderTexture::texture() const { return texture_.get(); }

void RenderTexture::draw(Renderer& renderer) {
    const Size size = contentSize();
    const Quad quad{
        {{{0, 0}, {0, 1}}, {{size.width, 0}, {1, 1}}, {{0, size.height}, {0, 0}}, {{size.width, size.height}, {1, 0}}},
        {}};
    renderer.draw(texture(), {&quad, 1});
}

}  // namespace engine
