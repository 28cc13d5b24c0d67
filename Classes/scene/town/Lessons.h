// What the tutorial does in the town: steps that point at a door, and what calls for them.
#pragma once
#include "mission/Entry.h"
#include "panel/tutorial/Guide.h"
#include "scene/town/ViewOption.h"

namespace qorv::scene::town {

/// A door of the town, or a choice of the battle popup.
struct Door {
    enum Place { kNowhere, kBar, kMap, kShop, kBattleChoice } place = kNowhere;
    int id = 0;
};

/// A step shows a door, which then leads on by its guided way.
struct Step {
    using Show = void (panel::tutorial::Guide::*)(panel::tutorial::Guide::Controls);
    int number;
    Show show;
    std::vector<Door> doors;
};

/// What calls for a step: an event, a feature that has opened, or a return from a battle.
struct Lesson {
    int value;
    int choiceStep;  // shown over the choice of battles, which is opened first; 0: none
    Door unlocks;    // before the step, with nothing to touch meanwhile
    int step;
};

const Step* stepForNumber(int number);
/// Null when it calls for nothing.
const Lesson* lessonForEvent(std::uint32_t event);
const Lesson* lessonForFeature(int feature);
const Lesson* lessonForOption(ViewOption option);
const Lesson* lessonForEntry(const mission::Entry& entry);

}  // namespace qorv::scene::town
