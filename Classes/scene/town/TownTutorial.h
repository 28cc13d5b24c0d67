#pragma once
#include "scene/town/ViewOption.h"

namespace engine {
class Node;
}
namespace qorv::mission {
struct Entry;
}

namespace qorv::scene::town {

struct ButtonRef;
struct TutorialTrigger;
class Scene;

/// Runs at most one tutorial per visit to the town. If necessary, the tutorial first unlocks a button with an
/// animation. Then it points at the button that leads to the scene where the tutorial continues. The town owns this
/// object.
class TownTutorial {
public:
    explicit TownTutorial(Scene* townScene) : townScene_(townScene) {}

    /// Prepare the tutorial that follows a battle or is triggered by a mission queue entry. Return false if there is
    /// none.
    bool prepare(ViewOption option);
    bool prepare(const mission::Entry& entry);
    void begin();
    /// Starts the tutorial that was prepared for this entry. Returns false for entries that were added after the town
    /// opened. Their tutorials start on the next visit to the town, because their buttons haven't been prepared.
    bool begin(const mission::Entry& entry);

    /// Returns the number of the tutorial step that is currently shown or waiting for its button to appear. Returns 0
    /// if there is none.
    int step() const;
    void showStep(int number);
    /// Called after the battle selection popup closes. Returns false if the popup wasn't part of the tutorial.
    bool continueAfterBattleSelect(int reason);

private:
    bool prepare(const TutorialTrigger* trigger);
    void unlockThenShowStep();
    void goToSecondBattle();
    /// Returns null if the button doesn't exist.
    engine::Node* findButtonNode(const ButtonRef& button) const;

    Scene* townScene_;
    const TutorialTrigger* trigger_ = nullptr;
    // The entry that triggered the tutorial, or null. Reset when the tutorial starts.
    const mission::Entry* triggerEntry_ = nullptr;
    int step_ = 0;  // number of the step that was started last, or 0
};

}  // namespace qorv::scene::town
