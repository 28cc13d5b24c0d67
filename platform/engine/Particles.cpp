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
constexpr float kShortestLife = 0.01f;

float random(float from, float to) { return from + (to - from) * float(randomNumber() % 10001) / 10000; }

struct Particle {
    Point place, speed;
    float age = 0, life = 1;
};

}  // namespace

struct Particles::State {
    Ref<SpriteFrame> frame;
    float rate = 20, life = 1, speed = 40, spread = 360, direction = 90;
    Point gravity;
    float startSize = 8, endSize = 0;
    Color startColor, endColor;
    std::vector<Particle> flying;
    float owed = 0;  // fraction of a particle, carried over to the next frame
    bool active = true;
};

Particles::Particles() : state_(std::make_unique<State>()) {}
Particles::~Particles() = default;

Particles* Particles::create() { return initialized(new Particles); }

bool Particles::init() { return Node::init(); }

void Particles::reset() {
    state_->flying.clear();
    state_->owed = 0;
    start();
}

void Particles::start() { state_->active = true; }
void Particles::stop() { state_->active = false; }

void Particles::burst() { throwOut(state_->rate); }

bool Particles::isActive() const { return state_->active; }
void Particles::setRate(float rate) { state_->rate = std::max(rate, 0.0f); }
float Particles::rate() const { return state_->rate; }
std::size_t Particles::count() const { return state_->flying.size(); }

void Particles::onEnter() {
    Node::onEnter();
    schedule(&Particles::advance);
}

void Particles::onExit() {
    Node::onExit();
    state_->flying.clear();
    state_->owed = 0;
}

void Particles::advance(float seconds) {
    State& s = *state_;
    for (Particle& particle : s.flying) {
        particle.age += seconds;
        particle.speed = particle.speed + s.gravity * seconds;
        particle.place = particle.place + particle.speed * seconds;
    }
    std::erase_if(s.flying, [](const Particle& particle) { return particle.age >= particle.life; });
    if (!s.active) return;
    float whole = 0;
    s.owed = std::modf(s.owed + s.rate * seconds, &whole);
    throwOut(whole);
}

void Particles::throwOut(float count) {
    State& s = *state_;
    for (; count >= 1 && s.flying.size() < kMaxParticles; --count) {
        const float angle = (s.direction + random(-s.spread / 2, s.spread / 2)) * std::numbers::pi_v<float> / 180;
        const float speed = s.speed * random(0.7f, 1.3f);
        const Point place{random(0, contentSize().width), random(0, contentSize().height)};
        s.flying.push_back({place, {std::cos(angle) * speed, std::sin(angle) * speed}, 0, s.life * random(0.7f, 1.3f)});
    }
}

bool Particles::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    if (name == "gravity" && value.point()) return state_->gravity = *value.point(), true;
    if (name == "start_color" && value.color()) return state_->startColor = *value.color(), true;
    if (name == "end_color" && value.color()) return state_->endColor = *value.color(), true;
    constexpr float kAny = -std::numeric_limits<float>::infinity();
    const struct {
        std::string_view name;
        float& number;
        float least;
    } numbers[] = {
        {"rate", state_->rate, 0},       {"life", state_->life, kShortestLife},  {"speed", state_->speed, 0},
        {"spread", state_->spread, 0},   {"direction", state_->direction, kAny}, {"start_size", state_->startSize, 0},
        {"end_size", state_->endSize, 0}};
    for (const auto& [key, number, least] : numbers) {
        if (key != name) continue;
        const auto wanted = value.number();
        if (!wanted || *wanted < least) return false;
        number = *wanted;
        return true;
    }
    return Node::setLayoutProperty(name, value);
}

bool Particles::setLayoutFrame(SpriteFrame* frame) {
    state_->frame = frame;
    return true;
}

void Particles::draw(Renderer& renderer) {
    const State& s = *state_;
    std::vector<Quad> quads;
    quads.reserve(s.flying.size());
    for (const Particle& particle : s.flying) {
        const float t = particle.age / particle.life;
        const float half = (s.startSize + (s.endSize - s.startSize) * t) / 2;
        const auto mix = [&](std::uint8_t from, std::uint8_t to) {
            return std::uint8_t(float(from) + float(to - from) * t);
        };
        Quad quad;
        for (int i = 0; i < 4; ++i) {
            const float x = float(i % 2), y = float(i / 2);
            quad.corners[i].position = particle.place + Point{(x * 2 - 1) * half, (y * 2 - 1) * half};
            if (!s.frame) continue;
            const Size whole = s.frame->texture()->contentSize();
            const Rect& rect = s.frame->rect();
            quad.corners[i].texture = {(rect.origin.x + x * rect.size.width) / whole.width,
                                       (rect.origin.y + (1 - y) * rect.size.height) / whole.height};
        }
        quad.color = {mix(s.startColor.r, s.endColor.r), mix(s.startColor.g, s.endColor.g),
                      mix(s.startColor.b, s.endColor.b)};
        quad.opacity = std::uint8_t(255 * (1 - t));
        quads.push_back(quad);
    }
    renderer.draw(s.frame ? s.frame->texture() : nullptr, quads);
}

}  // namespace engine
