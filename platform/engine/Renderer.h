// Interface that nodes use to draw themselves. It is only available while there is a graphics context.
#pragma once
#include <array>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "engine/Geometry.h"
#include "engine/Object.h"
#include "engine/Texture.h"

namespace engine {

class Node;

/// Shader program defined by the client. It keeps its source code, so that it can be recompiled after the graphics
/// context has been lost. Colours read from a render texture are premultiplied by alpha; those read from an image are
/// not. In glyph textures, all pixels are white, and only their alpha varies.
class Shader : public Object {
public:
    /// Attributes: a_position, a_color, a_texCoord. Uniforms: u_matrix, u_texture, and one for each additional texture
    /// in `RenderState`. An empty vertex source selects the engine's own vertex shader.
    static Shader* create(std::string vertexSource, std::string fragmentSource);
    ~Shader() override;
    /// Returns false if the program failed to compile. The engine's own program is then used instead.
    bool isUsable() const { return !program.failed; }

    const std::string& vertexSource() const { return vertexSource_; }
    const std::string& fragmentSource() const { return fragmentSource_; }

    // Compiled programs. Only the renderer uses them.
    struct Program {
        unsigned name = 0;
        unsigned contextGeneration = 0;  // number of the graphics context in which the program was compiled
        bool failed = false;
    };
    mutable Program program;
    mutable Program maskProgram;  // variant of `program` for textures that only store the opacity

private:
    Shader(std::string vertexSource, std::string fragmentSource)
        : vertexSource_(std::move(vertexSource)), fragmentSource_(std::move(fragmentSource)) {}
    std::string vertexSource_;
    std::string fragmentSource_;
};

enum class BlendFactor { kZero, kOne, kSourceAlpha, kOneMinusSourceAlpha, kOneMinusSourceColor, kDestinationColor };
struct Blend {
    BlendFactor source = BlendFactor::kSourceAlpha;
    BlendFactor destination = BlendFactor::kOneMinusSourceAlpha;
    friend bool operator==(const Blend&, const Blend&) = default;
};
/// Additive blend mode, for glows, sparks and flashes.
inline constexpr Blend kAdditive{BlendFactor::kSourceAlpha, BlendFactor::kOne};

/// Render state of a node, if it differs from the default. Children inherit it unless they have their own.
struct RenderState {
    Ref<Shader> shader;                                         // null for the engine's own shader
    std::map<std::string, Ref<Texture>, std::less<>> textures;  // additional textures by uniform name
    Blend blend;
    bool writesColor = true;
    bool writesAlpha = true;
    friend bool operator==(const RenderState&, const RenderState&) = default;
};

struct Corner {
    Point position;  // in the node's coordinates
    Point texture;   // from 0 to 1; (0, 0) is the upper left
};
/// Rectangle to be drawn. Its corners are in the order lower left, lower right, upper left, upper right.
struct Quad {
    Corner corners[4];
    Color color;
    std::uint8_t opacity = 255;
};

/// Draws quads. Consecutive quads with the same texture and render state are batched into a single draw call.
class Renderer {
public:
    virtual ~Renderer() = default;

    /// Begins drawing a node. Its transform, opacity, colour and render state apply to everything that is drawn until
    /// the matching `pop`.
    virtual void push(const Node& node) = 0;
    virtual void pop() = 0;
    /// Clips everything that is drawn until `endClip` to this rectangle, in the current node's coordinates.
    virtual void beginClip(const Rect& rect) = 0;
    virtual void endClip() = 0;

    /// Draws quads with a texture. If the texture is null, they are filled with their colour.
    virtual void draw(Texture* texture, std::span<const Quad> quads) = 0;

    /// Redirects all drawing to a render texture until `endTarget`. The current transforms and clipping don't apply
    /// there. If `clear` contains a colour, the texture is filled with it first.
    virtual void beginTarget(Texture& target, const std::optional<std::array<float, 4>>& clear) = 0;
    virtual void endTarget() = 0;

    /// Uploads the pixels of a texture to graphics memory now, instead of when it is first drawn.
    virtual void uploadTexture(Texture& texture) = 0;

    /// Returns the renderer, or null if there is no graphics context.
    static Renderer* current();
};

}  // namespace engine
