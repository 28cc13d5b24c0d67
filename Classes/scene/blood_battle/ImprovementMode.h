// Modes of the scene in which the player chooses a boost for the blood battle.
#pragma once

namespace qorv::scene::blood_battle {

enum ImprovementMode { kInherit, kImprove };  // at the start, with yesterday's stars; during a run

}  // namespace qorv::scene::blood_battle
