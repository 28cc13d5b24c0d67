// What nodes draw with. Only the engine makes one, and only while graphics run.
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

/// A program of the client, kept as its two sources and built again after a lost context. The colours of a render
/// texture reach it multiplied by their alpha, those of any other picture as they are, and texts in white.
class Shader : public Object {
public:
    /// Attributes: a_position, a_color, a_texCoord; uniforms: u_matrix, u_texture, and the effects' further textures.
    /// An empty vertex source takes the engine's own.
    static Shader* create(std::string vertexSource, std::string fragmentSource);
    ~Shader() override;
    /// False once it was tried and did not compile; then the engine's own program draws instead.
    bool works() const { return !program.failed; }

    const std::string& vertexSource() const { return vertexSource_; }
    const std::string& fragmentSource() const { return fragmentSource_; }

    // The drawing side's.
    struct Program {
        unsigned name = 0;
        unsigned generation = 0;  // of the graphics context that it belongs to
        bool failed = false;
    };
    mutable Program program;
    mutable Program maskProgram;  // the same for textures of one byte a pixel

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
/// Adds light to what is below: glows, sparks, flashes.
inline constexpr Blend kAdditive{BlendFactor::kSourceAlpha, BlendFactor::kOne};

/// How a node is drawn, where that differs from the plain way. Reaches the children that have no effects of their own.
struct DrawEffects {
    Ref<Shader> shader;                                         // null: the engine's own
    std::map<std::string, Ref<Texture>, std::less<>> textures;  // further textures, by uniform name
    Blend blend;
    bool writesColor = true;
    bool writesAlpha = true;
    friend bool operator==(const DrawEffects&, const DrawEffects&) = default;
};

struct Corner {
    Point position;  // in the node's space
    Point texture;   // 0 to 1, from the upper left
};
/// Lower left, lower right, upper left, upper right.
struct Quad {
    Corner corners[4];
    Color color;
    std::uint8_t opacity = 255;
};

/// Collects quads and sends those that share texture and effects in one call.
class Renderer {
public:
    virtual ~Renderer() = default;

    /// Enters a node: its transform, opacity, colour and effects count for all that is drawn until `pop`.
    virtual void push(const Node& node) = 0;
    virtual void pop() = 0;
    /// Only what lies in this rectangle of the current node is drawn until `endClip`.
    virtual void beginClip(const Rect& rect) = 0;
    virtual void endClip() = 0;

    /// A null texture draws plain colour.
    virtual void draw(Texture* texture, std::span<const Quad> quads) = 0;

    /// All until `endTarget` goes into a texture that was made for it, from a fresh state: no transform, no clip. With
    /// a colour it is cleared first.
    virtual void beginTarget(Texture& target, const std::optional<std::array<float, 4>>& clear) = 0;
    virtual void endTarget() = 0;

    /// Brings a texture's pixels to the graphics memory now, in place of with its first drawing.
    virtual void prepare(Texture& texture) = 0;

    /// Null while no graphics run.
    static Renderer* current();
};

}  // namespace engine
