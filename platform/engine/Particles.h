#pragma once
#include <memory>

#include "engine/Node.h"
#include "engine/Texture.h"

namespace engine {

/// Particle system for sparks, dust and glitter. It starts to emit particles when it first appears on screen, and
/// continues until it is stopped. When the node leaves the screen, all particles are removed, so that a reused effect
/// starts empty.
class Particles : public Node {
public:
    static Particles* create();
    ~Particles() override;
    bool init() override;

    /// Removes all particles and starts emitting again.
    void reset();
    void start();
    /// Stops emitting. Existing particles remain until their lifetime ends.
    void stop();
    /// Emits one second's worth of particles at once, even if the particle system is stopped.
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
    void emitParticles(float particleCount);
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace engine
