// Modes of the scene in which the player chooses a boost for the blood battle.
#pragma once

namespace qorv::scene::blood_battle {

/// `kInherit`: at the start of a run, when the player can spend the stars gained yesterday. `kImprove`: during a run.
enum ImprovementMode { kInherit, kImprove };

}  // namespace qorv::scene::blood_battle
