/*
 * Simulates and draws square particles that move, change size and colour, and fade out as they
 * age. `onEnter` schedules `advance`, which moves the particles, drops the expired ones and, while
 * the system is active, hands the number of particles due to `emitParticles`. Speed, direction and
 * lifetime are fixed for each particle at emission. Gravity, sizes, colours and the frame are read
 * from the shared `State` on every step or draw, so changing them also affects particles already
 * in flight.
 */
#include "engine/Particles.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "engine/Clock.h"
#include "engine/Layout.h"
#include "engine/Renderer.h"

namespace engine {
namespace {

constexpr std::size_t kMaxParticles = 500;
// Keeps lifetimes above zero, because `draw` divides by them.
constexpr float kMinLifetime = 0.01f;

// The remainder goes up to 10000, so `max` itself can be returned. For 0.7 and 1.3, a remainder of
// 5000 gives 1.0.
float randomBetween(float min, float max) { return min + (max - min) * float(randomNumber() % 10001) / 10000; }

struct Particle {
    // In the node's own coordinates, so existing particles move along with the node.
    Point position, velocity;
    float age = 0, lifetime = 1;  // in seconds
};

}  // namespace

struct Particles::State {
    Ref<SpriteFrame> frame;
    float rate = 20, lifetime = 1, speed = 40, spread = 360, direction = 90;  // see LAYOUTS.md
    Point gravity;
    float startSize = 8, endSize = 0;
    Color startColor, endColor;
    std::vector<Particle> particles;
    float pendingFraction = 0;  // fraction of the next particle that is already due; carried over to the next frame
    bool isActive = true;
};

Particles::Particles() : state_(std::make_unique<State>()) {}
// Defined here because `std::unique_ptr` needs the complete `State` to delete it.
Particles::~Particles() = default;

Particles* Particles::create() { return initAndAutorelease(new Particles); }

bool Particles::init() { return Node::init(); }

void Particles::reset() {
    state_->particles.clear();
    state_->pendingFraction = 0;
    start();
}

void Particles::start() { state_->isActive = true; }
void Particles::stop() { state_->isActive = false; }

// Leaves `pendingFraction` alone and ignores a fractional rest: a rate of 20 emits 20 particles, a
// rate of 0.5 none.
void Particles::burst() {
    const float particlesOfOneSecond = state_->rate;
    emitParticles(particlesOfOneSecond);
}

bool Particles::isActive() const { return state_->isActive; }
void Particles::setRate(float rate) { state_->rate = std::max(rate, 0.0f); }
float Particles::rate() const { return state_->rate; }
std::size_t Particles::count() const { return state_->particles.size(); }

void Particles::onEnter() {
    Node::onEnter();
    schedule(&Particles::advance);
}

// `isActive` is kept, so a stopped system is still stopped when the node returns.
void Particles::onExit() {
    Node::onExit();
    state_->particles.clear();
    state_->pendingFraction = 0;
}

void Particles::advance(float seconds) {
    State& state = *state_;
    for (Particle& particle : state.particles) {
        particle.age += seconds;
        // Velocity changes before position, so gravity already counts in this step: from rest, a
        // gravity of -100 over 0.1 s gives a velocity of -10 and a move of -1.
        particle.velocity = particle.velocity + state.gravity * seconds;
        particle.position = particle.position + particle.velocity * seconds;
    }
    // Must come before the check of `isActive`, so that the particles of a stopped system still
    // expire. It also makes room below the limit for new ones.
    std::erase_if(state.particles, [](const Particle& particle) { return particle.age >= particle.lifetime; });
    if (!state.isActive) return;
    float newParticles = 0;
    // At a rate of 20, a step of 0.12 s makes 2.4 particles due: 2 are emitted and 0.4 is carried
    // over, so the next such step reaches 2.8.
    state.pendingFraction = std::modf(state.pendingFraction + state.rate * seconds, &newParticles);
    emitParticles(newParticles);
}

void Particles::emitParticles(float particleCount) {
    State& state = *state_;
    // Particles beyond the limit are dropped, not emitted later.
    for (; particleCount >= 1 && state.particles.size() < kMaxParticles; --particleCount) {
        // The spread is centred on the direction: 90 with a spread of 60 gives 60 to 120 degrees,
        // where 90 is straight up.
        const float degrees = state.direction + randomBetween(-state.spread / 2, state.spread / 2);
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        const float speed = state.speed * randomBetween(0.7f, 1.3f);
        const Point position{randomBetween(0, contentSize().width), randomBetween(0, contentSize().height)};
        const Point velocity{std::cos(angle) * speed, std::sin(angle) * speed};
        const float lifetime = state.lifetime * randomBetween(0.7f, 1.3f);
        state.particles.push_back({position, velocity, /*age=*/0, lifetime});
    }
}

bool Particles::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    if (name == "gravity" && value.point()) {
        state_->gravity = *value.point();
        return true;
    }
    if (name == "start_color" && value.color()) {
        state_->startColor = *value.color();
        return true;
    }
    if (name == "end_color" && value.color()) {
        state_->endColor = *value.color();
        return true;
    }
    constexpr float kNoMinimum = -std::numeric_limits<float>::infinity();
    const struct {
        std::string_view name;
        // A reference into the state, so assigning to `member` below changes the setting itself,
        // although the array is const.
        float& member;
        float min;
    } numberProperties[] = {{"rate", state_->rate, 0},
                            {"life", state_->lifetime, kMinLifetime},
                            {"speed", state_->speed, 0},
                            {"spread", state_->spread, 0},
                            {"direction", state_->direction, kNoMinimum},
                            {"start_size", state_->startSize, 0},
                            {"end_size", state_->endSize, 0}};
    for (const auto& [propertyName, member, min] : numberProperties) {
        if (propertyName != name) continue;
        const auto number = value.number();
        // Values below the minimum are rejected and the old setting stays, whereas `setRate`
        // clamps them.
        if (!number || *number < min) return false;
        member = *number;
        return true;
    }
    return Node::setLayoutProperty(name, value);
}

// A null frame is accepted; `draw` then passes a null texture and leaves the texture coordinates
// unset.
bool Particles::setLayoutFrame(SpriteFrame* frame) {
    state_->frame = frame;
    return true;
}

void Particles::draw(Renderer& renderer) {
    const State& state = *state_;
    std::vector<Quad> quads;
    quads.reserve(state.particles.size());
    for (const Particle& particle : state.particles) {
        // Stays below 1, because `advance` removes particles as soon as their age reaches their
        // lifetime.
        const float progress = particle.age / particle.lifetime;
        const float halfSize = (state.startSize + (state.endSize - state.startSize) * progress) / 2;
        const auto interpolate = [&](std::uint8_t startValue, std::uint8_t endValue) {
            // The difference may be negative, but the result stays between both values and fits a
            // byte: 200 to 100 at 0.25 gives 175.
            return std::uint8_t(float(startValue) + float(endValue - startValue) * progress);
        };
        Quad quad;
        for (int i = 0; i < 4; ++i) {
            const float x = float(i % 2), y = float(i / 2);  // 0 at the left and bottom, 1 at the right and top
            quad.corners[i].position = particle.position + Point{(x * 2 - 1) * halfSize, (y * 2 - 1) * halfSize};
            if (!state.frame) continue;
            const Size textureSize = state.frame->texture()->contentSize();
            const Rect& rect = state.frame->rect();
            // Vertical texture coordinates run downwards, hence `1 - y`: the bottom corners read
            // the far edge of the frame's rectangle.
            quad.corners[i].texture = {(rect.origin.x + x * rect.size.width) / textureSize.width,
                                       (rect.origin.y + (1 - y) * rect.size.height) / textureSize.height};
        }
        quad.color = {interpolate(state.startColor.r, state.endColor.r),
                      interpolate(state.startColor.g, state.endColor.g),
                      interpolate(state.startColor.b, state.endColor.b)};
        quad.opacity = std::uint8_t(255 * (1 - progress));
        quads.push_back(quad);
    }
    renderer.draw(state.frame ? state.frame->texture() : nullptr, quads);
}

}  // namespace engine
