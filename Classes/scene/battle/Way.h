// How the player came into a battle: the replay and its result hand it on.
#pragma once
#include "scene/Ident.h"

namespace qorv::scene::battle {

/// The lesson that a battle belongs to, which its result goes on with.
enum class Lesson { kNone, kFirstBattle, kSecondBattle, kChallenge };

struct Way {
    // Not explicit: most battles are nothing but a visit from somewhere.
    Way(Ident comesFrom, Lesson belongsTo = Lesson::kNone, bool withAdvert = true)
        : returnTo(comesFrom), lesson(belongsTo), showsAdvert(withAdvert) {}

    Ident returnTo;  // where its result leads back to
    Lesson lesson;
    bool showsAdvert;  // while the battle loads for the first time
};

}  // namespace qorv::scene::battle
