// What heroes learn beside their talents.
#include "Contract/Game/UserData/SkillEquipInput.pb.h"
#include "Contract/Game/UserData/SkillEquipOutput.pb.h"
#include "sandbox/Possessions.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::entity::game::user_data;
using qorv::pb::contract::game::user_data::SkillEquipInput;
using qorv::pb::contract::game::user_data::SkillEquipOutput;

namespace {

/// A hero's places for skills that can be changed.
struct Slot {
    SkillEquipInputData::Index index;
    unsigned (Hero::*skill)() const;
    void (Hero::*setSkill)(unsigned);
};
constexpr Slot kSlots[] = {
    {SkillEquipInputData::SecondSkill, &Hero::second_skill_id, &Hero::set_second_skill_id},
    {SkillEquipInputData::ThirdSkill, &Hero::third_skill_id, &Hero::set_third_skill_id},
};

bool knows(Player& player, const Hero& hero, unsigned skillClassId, const Slot& besides) {
    const auto isOfClass = [&](unsigned id) {
        const Skill* const skill = findSkill(player, id);
        return skill && skill->skill_class_id() == skillClassId;
    };
    return isOfClass(hero.talent_skill_id()) ||
           std::any_of(std::begin(kSlots), std::end(kSlots), [&](const Slot& slot) {
               return slot.index != besides.index && isOfClass((hero.*slot.skill)());
           });
}

/// A skill that somebody else knows changes hands.
void equipSkill(Session& session, const SkillEquipInput& input, SkillEquipOutput& output) {
    Player& player = *session.player;
    const SkillEquipInputData& wanted = input.data();
    Hero* const hero = findHero(player, wanted.hero_id());
    const auto* const skill =
        find(player.storage().storage_skill().acquired_skills(), &Skill::skill_id, wanted.skill_id());
    const auto* const slot = std::find_if(std::begin(kSlots), std::end(kSlots),
                                          [&](const Slot& one) { return one.index == wanted.skill_index(); });
    if (!hero || !skill || slot == std::end(kSlots))
        return session.refuse(output, kNotPossible, "没有这个技能 || You do not have this skill");

    if (wanted.is_undress()) {
        if ((hero->*slot->skill)() == skill->skill_id()) (hero->*slot->setSkill)(0);
        return;
    }
    if (knows(player, *hero, skill->skill_class_id(), *slot))
        return session.refuse(output, kNotPossible, "他已经会这个技能 || He knows this skill already");
    for (Hero& other : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
        for (const Slot& each : kSlots)
            if ((other.*each.skill)() == skill->skill_id()) (other.*each.setSkill)(0);
    (hero->*slot->setSkill)(skill->skill_id());
}

}  // namespace

void addSkills(World& world) {
    world.handleForPlayer<SkillEquipInput, SkillEquipOutput>("UserData/SkillEquip", equipSkill);
}

}  // namespace sandbox
