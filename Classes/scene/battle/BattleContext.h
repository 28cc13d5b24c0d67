// Context of a battle: the scene to return to, and the tutorial that the battle belongs to. The battle scene passes it
// on to the result scene.
#pragma once
#include "scene/Ident.h"

namespace qorv::scene::battle {

/// Tutorial that a battle belongs to. The result scene continues this tutorial.
enum class TutorialBattle { kNone, kFirstBattle, kSecondBattle, kChallenge };

struct BattleContext {
    // Deliberately not `explicit`, so that most callers can simply pass the scene to return to.
    BattleContext(Ident returnScene, TutorialBattle tutorialBattle = TutorialBattle::kNone, bool withAdvert = true)
        : returnTo(returnScene), tutorial(tutorialBattle), showsAdvert(withAdvert) {}

    Ident returnTo;  // scene that opens when the player leaves the result scene
    TutorialBattle tutorial;
    bool showsAdvert;  // whether an advert is shown while the battle loads for the first time
};

}  // namespace qorv::scene::battle
