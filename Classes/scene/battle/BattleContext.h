// Context of a battle: the scene to return to, and the tutorial that includes the battle, if any. The battle scene
// passes it on to the result scene.
#pragma once
#include "scene/Ident.h"

namespace qorv::scene::battle {

/// The tutorial's battles: the first two campaign battles and the first arena challenge. `kNone` is any other battle.
/// After a tutorial battle, the result scene continues the tutorial.
enum class TutorialBattle { kNone, kFirstBattle, kSecondBattle, kChallenge };

struct BattleContext {
    // Deliberately not `explicit`, so that most callers can simply pass the scene to return to.
    BattleContext(Ident returnScene, TutorialBattle tutorialBattle = TutorialBattle::kNone, bool withAdvert = true)
        : returnTo(returnScene), tutorial(tutorialBattle), showsAdvert(withAdvert) {}

    Ident returnTo;  // scene that opens when the player leaves the result scene
    TutorialBattle tutorial;
    bool showsAdvert;  // whether to show an advert while the battle loads
};

}  // namespace qorv::scene::battle
