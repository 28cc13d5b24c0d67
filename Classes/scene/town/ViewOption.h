#pragma once

namespace qorv::scene::town {

/// How the town is opened by those who return to it.
enum class ViewOption : int {
    kPlain,
    kBattleSelect,  // the campaign and the blood battle
    // After a battle of the tutorial: what it goes on with.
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
