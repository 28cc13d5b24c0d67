// What the tutorial does in the town.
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

/// A part of the town: the one lesson of a visit. It unlocks a door, then shows a step that points at one, which leads
/// on by its guided way.
class Lessons {
public:
    explicit Lessons(Scene* town) : town_(town) {}

    /// Makes ready for what a return from a battle or an entry calls for. False when that is nothing.
    bool prepare(ViewOption option);
    bool prepare(const mission::Entry& entry);
    void begin();
    /// False for an entry that has come since: it waits for the next town, which can prepare its door.
    bool begin(const mission::Entry& entry);

    /// The step that is shown or waits for its door; 0: none.
    int step() const;
    void showStep(int number);
    /// The choice of battles has closed. False when that was no part of the lesson.
    bool goOnAfterChoice(int reason);

private:
    bool prepare(const Lesson* lesson);
    void unlockThenShowStep();
    void goToSecondBattle();
    /// Null while it is not there.
    engine::Node* nodeOf(const Door& door) const;

    Scene* town_;
    const Lesson* lesson_ = nullptr;
    const mission::Entry* entry_ = nullptr;  // that calls for it, until it begins; null for a return from a battle
    int step_ = 0;                           // the last one shown
};

}  // namespace qorv::scene::town
