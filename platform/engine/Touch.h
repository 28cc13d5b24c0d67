// One finger on the stage, and the order in which nodes are asked about it.
#pragma once
#include "engine/Geometry.h"

namespace engine {

class Node;

/// Places are in stage points.
struct Touch {
    Point location;
    Point previous;
    Point start;
};

/// Asks the entered nodes that take touches. A modal node and what is drawn over it come before all that is drawn below
/// it; where as many modal nodes lie above, the lowest priority comes first, and at equal priority the one registered
/// last.
///
/// A node that claims a touch gets the rest of it, alone. A claim with swallowing ends the round. What is added during
/// a round is asked from the next one on; what is removed is asked no more, and a removed claimer gets nothing more,
/// also when it comes back. A control in a scroll view lets go of a finger that begins to drag the view. The touch
/// under way is cancelled when a modal node comes and when the scene changes; while a change is due or fading, none is
/// delivered.
class TouchDispatcher {
public:
    static TouchDispatcher& instance();

    // The device's side, and that of tests. Only one finger counts: a second `began` is ignored until the first ended.
    void began(Point location);
    void moved(Point location);
    void ended(Point location);
    void cancelled();
    /// The back key reaches every entered node that asked for it.
    void backKey();

    // The nodes' side; `Node` calls these when it enters and leaves the stage.
    /// A node that is there already takes its new place; what it has claimed stays its own.
    void add(Node* node, int priority, bool swallows);
    void remove(Node* node);
    void addBackKey(Node* node);
    void removeBackKey(Node* node);
    void addModal(Node* node);
    void removeModal(Node* node);

    /// A modal node that is drawn over this one, other than `besides`; null when there is none.
    Node* modalOver(const Node& node, const Node* besides = nullptr) const;

private:
    TouchDispatcher();
    ~TouchDispatcher() = delete;
    struct State;
    State* state_;
};

}  // namespace engine
