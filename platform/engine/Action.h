// Actions: simple animations of a node. All other animations are timelines (Timeline.h).
#pragma once
#include <functional>

#include "engine/Object.h"

namespace engine {

class Node;

/// Animation that runs on one node at a time. It uses scaled time (see `Director::setTimeScale`) and pauses while the
/// node is off screen. After it has ended, it can be run again, even from its own callback.
class Action : public Object {
public:
    explicit Action(float seconds) : seconds_(seconds) {}
    bool isDone() const { return elapsed_ >= seconds_; }

protected:
    virtual void onStarted(Node& node) { (void)node; }
    /// Applies the animation to the node. `progress` increases from 0 to 1. In the last call, it is always exactly 1.
    virtual void apply(Node& node, float progress) = 0;
    /// Called when the action ends or is stopped. Overrides undo temporary changes to the node, for example to its
    /// visibility.
    virtual void onStopped(Node& node) { (void)node; }

private:
    friend class Node;
    void begin(Node* node);
    void end();
    void advance(float seconds);

    Weak<Node> node_;
    float seconds_;
    float elapsed_ = 0;
    unsigned runGeneration_ = 0;  // changes when the action starts or stops, so that `advance` can detect it
};

// These functions create autoreleased actions for `Node::runAction`.
Action* fadeTo(float seconds, unsigned char opacity);
/// Blinks the given number of times, then restores the node's visibility, even if the action is stopped early.
Action* blink(float seconds, int count);
/// Shakes the node around its position, by up to `maxOffset` points. Timelines and other code can move the node at the
/// same time. An infinite duration shakes the node until the action is stopped.
Action* shake(float seconds, float maxOffset);
Action* callAfter(float seconds, std::function<void()> function);

}  // namespace engine
