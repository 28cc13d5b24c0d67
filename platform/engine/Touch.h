// Touch input: the position of the finger, and the dispatcher that passes touches to the nodes.
#pragma once
#include "engine/Geometry.h"

namespace engine {

class Node;

/// Finger positions on the screen, in points: now, at the previous event, and at the start of the touch.
struct Touch {
    Point location;
    Point previousLocation;
    Point startLocation;
};

/// Passes touches to the nodes on screen that have touch input enabled.
///
/// A modal node and everything drawn above it are called before the nodes drawn below it. Among nodes that are covered
/// by the same number of modal nodes, the one with the lowest priority value is called first; at equal priority, the
/// one that was registered last.
///
/// Only a node that claims a touch receives the rest of its events. If that node swallows touches, no other nodes are
/// called. A node that is added while a touch is being dispatched only receives later touches. A removed node gets no
/// further events of the current touch, even if it is added again.
///
/// If the finger moves far enough to scroll, a scroll view takes over the touch from a control inside it. The current
/// touch is cancelled when a modal node is added and when the scene changes. While a scene change is pending or a fade
/// is in progress, no touches are delivered.
class TouchDispatcher {
public:
    static TouchDispatcher& instance();

    // Called by the device and by tests. Only one finger is supported: `beginTouch` is ignored until the previous touch
    // has ended.
    void beginTouch(Point location);
    void moveTouch(Point location);
    void endTouch(Point location);
    void cancelTouch();
    /// Calls `onBackKey` on every node on screen that has the back key enabled.
    void pressBackKey();

    // Called by `Node` when it enters or leaves the screen, and when its touch settings change.

    /// Registers a node, or updates the settings of a registered one. The node keeps a touch that it has already
    /// claimed.
    void add(Node* node, int priority, bool swallows);
    void remove(Node* node);
    void addBackKey(Node* node);
    void removeBackKey(Node* node);
    void addModal(Node* node);
    void removeModal(Node* node);

    /// Returns a modal node, other than `ignoredNode`, that is drawn above `node`. Returns null if there is none.
    Node* findModalAbove(const Node& node, const Node* ignoredNode = nullptr) const;

private:
    TouchDispatcher();
    ~TouchDispatcher() = delete;
    struct State;
    State* state_;
};

}  // namespace engine
