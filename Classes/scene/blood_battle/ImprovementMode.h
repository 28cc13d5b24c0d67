// How the choice of a boost begins.
#pragma once

namespace qorv::scene::blood_battle {

enum ImprovementMode { kInherit, kImprove };  // with what yesterday has left, and during a run

}  // namespace qorv::scene::blood_battle
