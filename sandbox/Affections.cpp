// Affections are bonds between a hero and other heroes, equipment or skills. An active affection raises the hero's
// attributes. The server decides which ones are active; the client only displays them.
#include "Entity/Game/UserData/HeroAffection.pb.h"
#include "sandbox/Growth.h"
#include "sandbox/Inventory.h"
#include "sandbox/Tables.h"

namespace sandbox {

using qorv::pb::entity::game::user_data::Equipment;
using qorv::pb::entity::game::user_data::Hero;
using qorv::pb::entity::game::user_data::HeroAffection;
using qorv::pb::entity::game::user_data::Skill;

namespace {

/// Returns the class IDs of the hero's teammates, equipment or skills, depending on `category`. An affection is active
/// if they include all class IDs in its condition.
std::vector<unsigned> relatedClassIdsOf(Player& player, const Hero& hero, HeroAffection::Category category) {
    std::vector<unsigned> classIds;
    const auto& formation = player.formation().queue();
    switch (category) {
        case HeroAffection::HERO:
            // A bond with other heroes is only active if this hero is in the formation, too.
            if (std::find(formation.begin(), formation.end(), hero.hero_id()) == formation.end()) return {};
            for (const unsigned heroId : formation)
                if (const Hero* const teammate = findHero(player, heroId))
                    classIds.push_back(teammate->hero_class_id());
            break;
        case HeroAffection::EQUIPMENT:
            for (const unsigned equipmentId :
                 {hero.equipped_weapon_id(), hero.equipped_armor_id(), hero.equipped_accessory_id()})
                if (const Equipment* const equipment = findEquipment(player, equipmentId))
                    classIds.push_back(equipment->equipment_class_id());
            break;
        case HeroAffection::SKILL:
            for (const unsigned skillId : {hero.talent_skill_id(), hero.second_skill_id(), hero.third_skill_id()})
                if (const Skill* const skill = findSkill(player, skillId)) classIds.push_back(skill->skill_class_id());
            break;
        default:
            break;
    }
    return classIds;
}

bool isConditionMet(Player& player, const Hero& hero, const HeroAffection::Condition& condition) {
    const std::vector<unsigned> relatedClassIds = relatedClassIdsOf(player, hero, condition.category());
    return std::all_of(condition.class_id().begin(), condition.class_id().end(), [&](unsigned classId) {
        return std::find(relatedClassIds.begin(), relatedClassIds.end(), classId) != relatedClassIds.end();
    });
}

}  // namespace

void updateAffections(Player& player, const Tables& tables) {
    for (Hero& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes()) {
        auto& activeAffectionIds = *hero.mutable_active_affection_id();
        for (const HeroAffection::Information& row : tables.get<HeroAffection::All>().affections()) {
            const HeroAffection::Affection* const affection =
                find(row.affection_list(), &HeroAffection::Affection::hero_class_id, hero.hero_class_id());
            if (!affection) continue;  // this affection is for other heroes
            const auto it = std::find(activeAffectionIds.begin(), activeAffectionIds.end(), row.affection_class_id());
            const bool wasActive = it != activeAffectionIds.end();
            const bool isActive = isConditionMet(player, hero, row.condition());
            // Only apply the changes, because the hero's attributes already include the affections that were active
            // before.
            if (isActive && !wasActive) {
                activeAffectionIds.Add(row.affection_class_id());
                addModifier(hero, affection->modifier());
            } else if (wasActive && !isActive) {
                activeAffectionIds.erase(it);
                removeModifier(hero, affection->modifier());
            }
        }
    }
}

}  // namespace sandbox
