#include "engine/Particles.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/Clock.h"
#include "engine/Layout.h"
#include "engine/Renderer.h"

namespace engine {
namespace {

constexpr std::size_t kMostParticles = 500;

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
    float owed = 0;  // parts of a particle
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
bool Particles::isActive() const { return state_->active; }
void Particles::setRate(float rate) { state_->rate = std::max(rate, 0.0f); }
float Particles::rate() const { return state_->rate; }
std::size_t Particles::count() const { return state_->flying.size(); }

void Particles::onEnter() {
    Node::onEnter();
    schedule(&Particles::advance);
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
    s.owed = std::min(s.owed + s.rate * seconds, float(kMostParticles));
    for (; s.owed >= 1 && s.flying.size() < kMostParticles; --s.owed) {
        const float angle = (s.direction + random(-s.spread / 2, s.spread / 2)) * std::numbers::pi_v<float> / 180;
        const float speed = s.speed * random(0.7f, 1.3f);
        const Point place{random(0, contentSize().width), random(0, contentSize().height)};
        s.flying.push_back({place, {std::cos(angle) * speed, std::sin(angle) * speed}, 0, s.life * random(0.7f, 1.3f)});
    }
}

bool Particles::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    if (name == "frame") return (state_->frame = TextureCache::instance().frame(value.text())).get() != nullptr;
    if (name == "gravity" && value.point()) return state_->gravity = *value.point(), true;
    if (name == "start_color" && value.color()) return state_->startColor = *value.color(), true;
    if (name == "end_color" && value.color()) return state_->endColor = *value.color(), true;
    const std::pair<std::string_view, float*> numbers[] = {
        {"rate", &state_->rate},       {"life", &state_->life},           {"speed", &state_->speed},
        {"spread", &state_->spread},   {"direction", &state_->direction}, {"start_size", &state_->startSize},
        {"end_size", &state_->endSize}};
    for (const auto& [key, number] : numbers)
        if (key == name) return value.number() ? *number = std::max(*value.number(), 0.0f), true : false;
    return Node::setLayoutProperty(name, value);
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
