#include "engine/Action.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/Clock.h"
#include "engine/Node.h"

namespace engine {

void Action::begin(Node* node) {
    if (const Ref<Node> last = node_.lock()) last->stopAction(this);
    ++runs_;
    node_ = node;
    elapsed_ = 0;
    start(*node);
    Scheduler::instance().followNode(this, node);
    Scheduler::instance().schedule(this, &Action::advance);
}

void Action::end() {
    ++runs_;
    Scheduler::instance().unschedule(this, &Action::advance);
    if (const Ref<Node> node = std::exchange(node_, {}).lock()) ended(*node);
}

void Action::advance(float seconds) {
    const Ref<Node> node = node_.lock();
    if (!node) return;
    const unsigned run = runs_;
    elapsed_ += seconds;
    apply(*node, seconds_ > 0 ? std::min(elapsed_ / seconds_, 1.0f) : 1.0f);
    if (run == runs_ && isDone()) node->stopAction(this);  // unless `apply` has stopped or restarted the action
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
        node.setVisible(std::fmod(progress * float(times_), 1.0f) >= 0.5f);
    }
    void ended(Node& node) override { node.setVisible(visible_); }
    int times_;
    bool visible_ = true;
};

class Shake : public Action {
public:
    Shake(float seconds, float width) : Action(seconds), width_(width) {}

private:
    // Discard the offset from the previous run. If the node was destroyed during that run, `ended` was never called to
    // reset it.
    void start(Node&) override { shown_ = {}; }
    void apply(Node& node, float) override {
        const auto offset = [&] { return width_ * (float(randomNumber() % 2001) / 1000 - 1); };
        moveTo(node, {offset(), offset()});
    }
    void ended(Node& node) override { moveTo(node, {}); }
    /// Replaces only this action's part of the offset, because other actions may shake the node at the same time.
    void moveTo(Node& node, Point offset) {
        node.setShift(node.shift() + offset - shown_);
        shown_ = offset;
    }
    float width_;
    Point shown_;
};

class Call : public Action {
public:
    Call(float seconds, std::function<void()> function) : Action(seconds), function_(std::move(function)) {}

private:
    void apply(Node&, float progress) override {
        if (progress < 1 || !function_) return;
        const auto function = function_;  // a copy: the function may run this action again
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
