// What nodes draw with. Only the engine makes one, and only while graphics run.
#pragma once
#include <memory>
#include <span>
#include <string>

#include "engine/Geometry.h"
#include "engine/Node.h"

namespace engine {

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
};

/// A program of the client, kept as its two sources and built again after a lost context.
class Shader : public Object {
public:
    /// Attributes: a_position, a_color, a_texCoord; uniforms: u_matrix, u_texture, and the effects' further textures.
    /// An empty vertex source takes the engine's own.
    static Shader* create(std::string vertexSource, std::string fragmentSource);
    /// False once it was tried and did not compile; then the engine's own program draws instead.
    bool works() const;

    struct State;
    State& state() const { return *state_; }

private:
    Shader();
    ~Shader() override;
    std::unique_ptr<State> state_;
};

}  // namespace engine
