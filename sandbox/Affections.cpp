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

/// Returns the class IDs that a condition of this category is checked against: those of the hero's teammates, equipment
/// or skills.
std::vector<unsigned> relatedClassIdsOf(Player& player, const Hero& hero, HeroAffection::Category category) {
    std::vector<unsigned> classIds;
    const auto& formation = player.formation().queue();
    switch (category) {
        case HeroAffection::HERO:
            if (std::find(formation.begin(), formation.end(), hero.hero_id()) == formation.end()) return {};
            for (const unsigned id : formation)
                if (const Hero* const teammate = findHero(player, id)) classIds.push_back(teammate->hero_class_id());
            break;
        case HeroAffection::EQUIPMENT:
            for (const unsigned id :
                 {hero.equipped_weapon_id(), hero.equipped_armor_id(), hero.equipped_accessory_id()})
                if (const Equipment* const piece = findEquipment(player, id))
                    classIds.push_back(piece->equipment_class_id());
            break;
        case HeroAffection::SKILL:
            for (const unsigned id : {hero.talent_skill_id(), hero.second_skill_id(), hero.third_skill_id()})
                if (const Skill* const skill = findSkill(player, id)) classIds.push_back(skill->skill_class_id());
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
        auto& activeIds = *hero.mutable_active_affection_id();
        for (const HeroAffection::Information& affection : tables.get<HeroAffection::All>().affections()) {
            const HeroAffection::Affection* const heroAffection =
                find(affection.affection_list(), &HeroAffection::Affection::hero_class_id, hero.hero_class_id());
            if (!heroAffection) continue;
            const auto position = std::find(activeIds.begin(), activeIds.end(), affection.affection_class_id());
            const bool isActive = position != activeIds.end(),
                       shouldBeActive = isConditionMet(player, hero, affection.condition());
            if (isActive == shouldBeActive) continue;
            if (shouldBeActive)
                activeIds.Add(affection.affection_class_id());
            else
                activeIds.erase(position);
            applyModifier(hero, heroAffection->modifier(), shouldBeActive ? 1 : -1);
        }
    }
}

}  // namespace sandbox
