// Renderer that uses OpenGL ES 2.
#pragma once
#include <GLES2/gl2.h>

#include <vector>

#include "engine/Renderer.h"
#include "engine/TextureSource.h"

namespace engine {

class GlRenderer : public Renderer {
public:
    /// Requires a current OpenGL context. `contextGeneration` is a number that identifies this context.
    GlRenderer(unsigned contextGeneration, int width, int height);

    void beginFrame();
    void endFrame(float curtain);
    int drawCalls() const { return drawCalls_; }
    unsigned contextGeneration() const { return contextGeneration_; }

    void push(const Node& node) override;
    void pop() override;
    void beginClip(const Rect& rect) override;
    void endClip() override;
    void draw(Texture* texture, std::span<const Quad> quads) override;
    void beginTarget(Texture& target, const std::optional<std::array<float, 4>>& clear) override;
    void endTarget() override;
    void uploadTexture(Texture& texture) override { uploadIfNeeded(texture); }

private:
    struct Vertex {
        float x, y, u, v;
        std::uint8_t color[4];
    };
    /// Transform, colours and render state of the node being drawn, combined with those of its ancestors.
    struct NodeAppearance {
        Transform transform;
        float opacity = 1;
        float color[3] = {1, 1, 1};
        const RenderState* renderState = nullptr;
    };
    struct ClipArea {
        int x, y, width, height;  // in pixels, from the lower left
    };
    struct Target {
        unsigned frameBuffer;
        int width, height;  // in pixels
        Size size;          // in points
        bool isFlipped;     // whether to invert the y axis: textures store their top row first
        std::vector<NodeAppearance> appearanceStack;
        std::vector<ClipArea> clipAreaStack;
    };

    /// Draws the current batch (all quads that `draw` has collected) in a single draw call.
    void drawCollectedQuads();
    void bindTarget();
    void applyClip();
    /// Uploads the pixels of a texture if they are new or have changed. Returns the texture's OpenGL name.
    GLuint uploadIfNeeded(Texture& texture);
    GLuint programOf(const Shader* shader, bool forMask);
    GLuint buildProgram(const std::string& vertexSource, const std::string& fragmentSource, bool& failed);
    void applyBlending(const RenderState& renderState, bool isPremultiplied);
    void bindAdditionalTextures(const RenderState& renderState, GLuint program);
    void uploadPixels(Texture& texture);
    /// Returns the transform of the node being drawn. It is aligned to whole pixels if the texture's `snapsToPixels` is
    /// set.
    Transform alignedTransform(const Texture& texture) const;

    unsigned contextGeneration_;
    std::vector<Target> targets_;  // the screen, then nested render textures; drawing goes to the last one
    std::vector<Vertex> vertices_;
    std::vector<std::uint16_t> indices_;
    Texture* texture_ = nullptr;                // texture of the current batch
    const RenderState* renderState_ = nullptr;  // render state of the current batch; null for the default
    GLuint defaultProgram_ = 0;
    GLuint defaultMaskProgram_ = 0;
    Ref<Texture> whiteTexture_;
    int drawCalls_ = 0;
};

}  // namespace engine
