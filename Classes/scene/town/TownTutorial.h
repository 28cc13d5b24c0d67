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

/// Runs at most one tutorial per visit to the town. If necessary, the tutorial first unlocks a button. Then it shows a
/// step that points at a button, which leads to the scene where the tutorial continues. The town owns this object.
class TownTutorial {
public:
    explicit TownTutorial(Scene* townScene) : townScene_(townScene) {}

    /// Prepare the tutorial that follows a battle, or that belongs to an entry of the mission queue. Return false if
    /// there is none.
    bool prepare(ViewOption option);
    bool prepare(const mission::Entry& entry);
    void begin();
    /// Starts the tutorial that was prepared for this entry. Returns false for entries that were added after the town
    /// opened. Their tutorials wait until the town is opened again, because their buttons weren't prepared.
    bool begin(const mission::Entry& entry);

    /// Returns the number of the tutorial step that is shown, or that waits for its button to appear. Returns 0 if
    /// there is none.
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
    int step_ = 0;  // number of the most recent step
};

}  // namespace qorv::scene::town
