// Sparks, dust and glitter.
#pragma once
#include <memory>

#include "engine/Node.h"
#include "engine/Texture.h"

namespace engine {

/// Throws out pictures that fly, fade and vanish. Runs from its first entering until it is stopped. What flies vanishes
/// when the node leaves the stage, so that an effect that is used again begins empty.
class Particles : public Node {
public:
    static Particles* create();
    ~Particles() override;
    bool init() override;

    /// Forgets all that fly and begins anew.
    void reset();
    void start();
    /// Throws out no more; what flies goes on to its end.
    void stop();
    /// Throws out at once what a second would, also while it is stopped.
    void burst();
    bool isActive() const;
    /// Particles a second.
    void setRate(float rate);
    float rate() const;
    std::size_t count() const;

    bool setLayoutProperty(std::string_view name, const LayoutValue& value) override;
    bool setLayoutFrame(SpriteFrame* frame) override;
    void onEnter() override;
    void onExit() override;
    void draw(Renderer& renderer) override;

protected:
    Particles();

private:
    void advance(float seconds);
    void throwOut(float count);
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace engine
