// What a node can do by itself over time (a scroll view's container also scrolls). All else moves by timelines.
#pragma once
#include <functional>

#include "engine/Object.h"

namespace engine {

class Node;

/// Runs on one node at a time, on its time: scaled, and standing still while the node is off the stage. It can be run
/// again after it has ended, also from its own call.
class Action : public Object {
public:
    explicit Action(float seconds) : seconds_(seconds) {}
    bool isDone() const { return elapsed_ >= seconds_; }

protected:
    virtual void start(Node& node) { (void)node; }
    /// `progress` runs from 0 to 1 and ends with exactly 1.
    virtual void apply(Node& node, float progress) = 0;
    /// It has been stopped or has ended: what must not stay is put right here.
    virtual void ended(Node& node) { (void)node; }

private:
    friend class Node;
    void begin(Node* node);
    void end();
    void advance(float seconds);

    Weak<Node> node_;
    float seconds_;
    float elapsed_ = 0;
    unsigned runs_ = 0;
};

// Each comes autoreleased, ready for `Node::runAction`.
Action* fadeTo(float seconds, unsigned char opacity);
/// Stopped early, it leaves the node as visible as it was.
Action* blink(float seconds, int times);
/// Shakes about the node's place, wherever timelines and others move that meanwhile, and leaves it there, also when it
/// is stopped early. An infinite time shakes until then.
Action* shake(float seconds, float width);
Action* callAfter(float seconds, std::function<void()> function);

}  // namespace engine
