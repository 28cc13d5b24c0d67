#pragma once

namespace qorv::scene::town {

/// What the town scene shows when it opens.
enum class ViewOption : int {
    kPlain,
    kBattleSelect,  // the popup in which the player selects the campaign or the blood battle
    // Tutorials that continue in the town after a battle.
    kEquipHero,
    kOpenStorage,
    kEquipSkill,
    kBloodBattle,
    kEquipmentUpgrade,
    kSkillUpgrade,
    kSoulStar,
    kArena,
};

}  // namespace qorv::scene::town
