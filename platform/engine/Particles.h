#pragma once
#include <memory>

#include "engine/Node.h"
#include "engine/Texture.h"

namespace engine {

/// Particle system for sparks, dust and glitter. It emits particles from the first time that it is on screen until it
/// is stopped. When the node leaves the screen, all particles are removed, so that a reused effect starts empty.
class Particles : public Node {
public:
    static Particles* create();
    ~Particles() override;
    bool init() override;

    /// Removes all particles and starts emitting again.
    void reset();
    void start();
    /// Stops emitting. Existing particles stay until the end of their life.
    void stop();
    /// Emits as many particles at once as it normally emits in a second, even while it is stopped.
    void burst();
    bool isActive() const;
    /// Emission rate in particles per second.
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
