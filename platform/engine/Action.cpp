#include "engine/Action.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Node.h"

namespace engine {

void Action::begin(Node* node) {
    node_ = node;
    elapsed_ = 0;
    start(*node);
}

void Action::advance(float seconds) {
    elapsed_ += seconds;
    apply(*node_, seconds_ > 0 ? std::min(elapsed_ / seconds_, 1.0f) : 1.0f);
}

namespace {

class Fade : public Action {
public:
    Fade(float seconds, unsigned char opacity) : Action(seconds), to_(opacity) {}

private:
    void start(Node& node) override { from_ = node.opacity(); }
    void apply(Node& node, float progress) override {
        node.setOpacity(std::uint8_t(std::lround(from_ + (to_ - from_) * progress)));
    }
    float from_ = 0;
    float to_;
};

class Blink : public Action {
public:
    Blink(float seconds, int times) : Action(seconds), times_(times) {}

private:
    void start(Node& node) override { visible_ = node.isVisible(); }
    void apply(Node& node, float progress) override {
        node.setVisible(progress >= 1 ? visible_ : std::fmod(progress * float(times_), 1.0f) >= 0.5f);
    }
    int times_;
    bool visible_ = true;
};

class Shake : public Action {
public:
    Shake(float seconds, float width) : Action(seconds), width_(width) {}

private:
    void start(Node& node) override { home_ = node.position(); }
    void apply(Node& node, float progress) override {
        const auto offset = [&] { return width_ * (float(randomNumber() % 2001) / 1000 - 1); };
        node.setPosition(progress >= 1 ? home_ : home_ + Point{offset(), offset()});
    }
    float width_;
    Point home_;
};

class Call : public Action {
public:
    Call(float seconds, std::function<void()> function) : Action(seconds), function_(std::move(function)) {}

private:
    void apply(Node&, float progress) override {
        if (progress < 1 || !function_) return;
        const auto function = function_;  // the action can be run again from inside it
        function();
    }
    std::function<void()> function_;
};

template <class T, class... Args>
Action* autoreleased(Args&&... args) {
    auto* const action = new T(std::forward<Args>(args)...);
    action->autorelease();
    return action;
}

}  // namespace

Action* fadeTo(float seconds, unsigned char opacity) { return autoreleased<Fade>(seconds, opacity); }
Action* blink(float seconds, int times) { return autoreleased<Blink>(seconds, times); }
Action* shake(float seconds, float width) { return autoreleased<Shake>(seconds, width); }
Action* callAfter(float seconds, std::function<void()> function) {
    return autoreleased<Call>(seconds, std::move(function));
}

}  // namespace engine
