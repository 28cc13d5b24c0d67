// Tutorials in the town.
#pragma once
#include "scene/town/ViewOption.h"

namespace engine {
class Node;
}
namespace qorv::mission {
struct Entry;
}

namespace qorv::scene::town {

struct Door;
struct Lesson;
class Scene;

/// Runs at most one tutorial per visit to the town. The tutorial may unlock a button first. Then it shows a step that
/// points at a button, which leads to the scene where the tutorial continues. The town owns this object.
class Lessons {
public:
    explicit Lessons(Scene* town) : town_(town) {}

    /// Prepare the tutorial that follows a battle, or that an entry of the mission queue has triggered. Return false if
    /// there is none.
    bool prepare(ViewOption option);
    bool prepare(const mission::Entry& entry);
    void begin();
    /// Starts the tutorial that was prepared for this entry. Returns false for entries that have arrived later. They
    /// wait until the town is opened again, because their button wasn't prepared.
    bool begin(const mission::Entry& entry);

    /// Returns the number of the tutorial step that is shown or waits for its button. Returns 0 if there is none.
    int step() const;
    void showStep(int number);
    /// Called when the popup that selects a battle has closed. Returns false if the popup wasn't part of the tutorial.
    bool goOnAfterChoice(int reason);

private:
    bool prepare(const Lesson* lesson);
    void unlockThenShowStep();
    void goToSecondBattle();
    /// Returns null if the button doesn't exist.
    engine::Node* nodeOf(const Door& door) const;

    Scene* town_;
    const Lesson* lesson_ = nullptr;
    // The entry that has triggered the tutorial, or null; reset when the tutorial starts.
    const mission::Entry* entry_ = nullptr;
    int step_ = 0;  // the step that was shown last
};

}  // namespace qorv::scene::town
