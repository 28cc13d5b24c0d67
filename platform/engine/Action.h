// What a node can do by itself over time (a scroll view's container also scrolls). All else moves by timelines.
#pragma once
#include <functional>

#include "engine/Object.h"

namespace engine {

class Node;

/// Runs on one node at a time; can be run again after it has ended.
class Action : public Object {
public:
    explicit Action(float seconds) : seconds_(seconds) {}
    bool isDone() const { return elapsed_ >= seconds_; }

    // Called by the node's clock.
    void begin(Node* node);
    void advance(float seconds);

protected:
    virtual void start(Node& node) { (void)node; }
    /// `progress` runs from 0 to 1 and ends with exactly 1.
    virtual void apply(Node& node, float progress) = 0;

private:
    Node* node_ = nullptr;  // the node holds the action
    float seconds_;
    float elapsed_ = 0;
};

// Each comes autoreleased, ready for `Node::runAction`.
Action* fadeTo(float seconds, unsigned char opacity);
Action* blink(float seconds, int times);
/// Shakes about the place where it began, and ends there.
Action* shake(float seconds, float width);
Action* callAfter(float seconds, std::function<void()> function);

}  // namespace engine
