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
std::vector<unsigned> classesBeside(Player& player, const Hero& hero, HeroAffection::Category category) {
    std::vector<unsigned> classes;
    const auto& team = player.formation().queue();
    switch (category) {
        case HeroAffection::HERO:
            if (std::find(team.begin(), team.end(), hero.hero_id()) == team.end()) return {};
            for (const unsigned id : team)
                if (const Hero* const one = findHero(player, id)) classes.push_back(one->hero_class_id());
            break;
        case HeroAffection::EQUIPMENT:
            for (const unsigned id :
                 {hero.equipped_weapon_id(), hero.equipped_armor_id(), hero.equipped_accessory_id()})
                if (const Equipment* const piece = findEquipment(player, id))
                    classes.push_back(piece->equipment_class_id());
            break;
        case HeroAffection::SKILL:
            for (const unsigned id : {hero.talent_skill_id(), hero.second_skill_id(), hero.third_skill_id()})
                if (const Skill* const skill = findSkill(player, id)) classes.push_back(skill->skill_class_id());
            break;
        default:
            break;
    }
    return classes;
}

bool holds(Player& player, const Hero& hero, const HeroAffection::Condition& condition) {
    const std::vector<unsigned> there = classesBeside(player, hero, condition.category());
    return std::all_of(condition.class_id().begin(), condition.class_id().end(),
                       [&](unsigned wanted) { return std::find(there.begin(), there.end(), wanted) != there.end(); });
}

}  // namespace

void renewBonds(Player& player, const Tables& tables) {
    for (Hero& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes()) {
        auto& active = *hero.mutable_active_affection_id();
        for (const HeroAffection::Information& bond : tables.get<HeroAffection::All>().affections()) {
            const HeroAffection::Affection* const own =
                find(bond.affection_list(), &HeroAffection::Affection::hero_class_id, hero.hero_class_id());
            if (!own) continue;
            const auto known = std::find(active.begin(), active.end(), bond.affection_class_id());
            const bool isActive = known != active.end(), shouldBe = holds(player, hero, bond.condition());
            if (isActive == shouldBe) continue;
            if (shouldBe)
                active.Add(bond.affection_class_id());
            else
                active.erase(known);
            addModifier(hero, own->modifier(), shouldBe ? 1 : -1);
        }
    }
}

}  // namespace sandbox
