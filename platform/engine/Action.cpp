/*
 * Turns elapsed time into changes on a node. Starting an action records the node's state and
 * schedules a callback, which converts the time passed into a progress from 0 to 1 and hands it to
 * the subclass. Once the duration is over, the action asks its node to stop it, and stopping lets
 * the subclass undo temporary changes. The node is held weakly between callbacks, so an action
 * doesn't keep its node alive.
 */
#include "engine/Action.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/Clock.h"
#include "engine/Node.h"

namespace engine {

// A running action is stopped on its previous node first. This way, `onStopped` undoes the old
// changes before `onStarted` records the state for the new run.
void Action::begin(Node* node) {
    if (const Ref<Node> previousNode = node_.lock()) previousNode->stopAction(this);
    ++runGeneration_;
    node_ = node;
    elapsed_ = 0;
    onStarted(*node);
    Scheduler::instance().followNode(this, node);
    Scheduler::instance().schedule(this, &Action::advance);
}

void Action::end() {
    // Tells an `advance` call further up the stack that its run is over.
    ++runGeneration_;
    Scheduler::instance().unschedule(this, &Action::advance);
    // `node_` is emptied before `onStopped` runs, so a nested call to `end` finds no node and
    // can't undo the changes twice.
    if (const Ref<Node> node = std::exchange(node_, {}).lock()) onStopped(*node);
}

void Action::advance(float seconds) {
    const Ref<Node> node = node_.lock();
    if (!node) return;
    const unsigned currentRun = runGeneration_;
    elapsed_ += seconds;
    // A duration of 0 finishes in the first call, without a division by zero. With 0.5 s and 0.6 s
    // elapsed, the quotient 1.2 is limited to 1.
    const float progress = seconds_ > 0 ? std::min(elapsed_ / seconds_, 1.0f) : 1.0f;
    apply(*node, progress);
    const bool isSameRun = currentRun == runGeneration_;  // false if `apply` has stopped or restarted the action
    // Without the check of the run, an action stopped by its own callback would be stopped again,
    // because `elapsed_` still exceeds the duration.
    if (isSameRun && isDone()) node->stopAction(this);
}

namespace {

class Fade : public Action {
public:
    Fade(float seconds, unsigned char opacity) : Action(seconds), endOpacity_(opacity) {}

private:
    void onStarted(Node& node) override { startOpacity_ = node.opacity(); }
    void apply(Node& node, float progress) override {
        node.setOpacity(std::uint8_t(std::lround(startOpacity_ + (endOpacity_ - startOpacity_) * progress)));
    }
    float startOpacity_ = 0;
    float endOpacity_;
};

class Blink : public Action {
public:
    Blink(float seconds, int count) : Action(seconds), blinkCount_(count) {}

private:
    void onStarted(Node& node) override { wasVisible_ = node.isVisible(); }
    void apply(Node& node, float progress) override {
        // Each blink is hidden in its first half and visible in its second. With 3 blinks,
        // progress 0.25 gives 0.75, so the node is visible. Progress 1 gives 0, which is hidden,
        // so `onStopped` must restore the visibility.
        const float progressOfBlink = std::fmod(progress * float(blinkCount_), 1.0f);
        node.setVisible(progressOfBlink >= 0.5f);
    }
    void onStopped(Node& node) override { node.setVisible(wasVisible_); }
    int blinkCount_;
    bool wasVisible_ = true;
};

class Shake : public Action {
public:
    Shake(float seconds, float maxOffset) : Action(seconds), maxOffset_(maxOffset) {}

private:
    // Discard the offset from the previous run. If the node was destroyed during that run, `onStopped` was never called
    // to reset it.
    void onStarted(Node&) override { appliedOffset_ = {}; }
    void apply(Node& node, float) override {
        const auto randomOffset = [&] {
            const float fraction = float(randomNumber() % 2001) / 1000 - 1;  // from -1 to 1
            return maxOffset_ * fraction;
        };
        setOffset(node, {randomOffset(), randomOffset()});
    }
    void onStopped(Node& node) override { setOffset(node, {}); }
    /// Replaces only this action's part of the offset, because other actions may shake the node at the same time.
    void setOffset(Node& node, Point offset) {
        // If the total offset is 5 and this action contributed 3, changing its part to -1 gives 5
        // - 1 - 3 = 1. The 2 points from others remain.
        node.setPositionOffset(node.positionOffset() + offset - appliedOffset_);
        appliedOffset_ = offset;
    }
    float maxOffset_;
    Point appliedOffset_;
};

class CallAfterDelay : public Action {
public:
    CallAfterDelay(float seconds, std::function<void()> function) : Action(seconds), function_(std::move(function)) {}

private:
    void apply(Node&, float progress) override {
        if (progress < 1 || !function_) return;
        const auto function = function_;
        function();
    }
    std::function<void()> function_;
};

template <class T, class... Args>
Action* createAction(Args&&... args) {
    auto* const action = new T(std::forward<Args>(args)...);
    action->autorelease();
    return action;
}

}  // namespace

Action* fadeTo(float seconds, unsigned char opacity) { return createAction<Fade>(seconds, opacity); }
Action* blink(float seconds, int count) { return createAction<Blink>(seconds, count); }
Action* shake(float seconds, float maxOffset) { return createAction<Shake>(seconds, maxOffset); }
Action* callAfter(float seconds, std::function<void()> function) {
    return createAction<CallAfterDelay>(seconds, std::move(function));
}

}  // namespace engine
