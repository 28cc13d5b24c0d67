// Skill upgrades, and the skill slots that heroes have in addition to their talent.
#include <cmath>

#include "Contract/Game/UserData/SkillEquipInput.pb.h"
#include "Contract/Game/UserData/SkillEquipOutput.pb.h"
#include "Contract/Game/UserData/SkillUpgradeInput.pb.h"
#include "Contract/Game/UserData/SkillUpgradeOutput.pb.h"
#include "sandbox/Growth.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::entity::game::user_data;
using namespace qorv::pb::contract::game::user_data;
namespace common = qorv::pb::entity::common;

namespace {

const Skill::Information* rowOf(const Tables& tables, const Skill& skill) {
    return find(tables.get<Skill::All>().skills(), &Skill::Information::skill_class_id, skill.skill_class_id());
}

}  // namespace

Skill skillAt(const Skill::Information& row, unsigned level) {
    const unsigned growth = std::max(level, 1u) - 1;
    Skill skill;
    skill.set_skill_class_id(row.skill_class_id());
    skill.set_level(growth + 1);
    skill.set_mana_cost(row.mana_cost() + growth * row.mana_cost_growth());
    skill.set_ratio(row.ratio() + growth * row.ratio_growth());
    skill.set_expansion(row.expansion() + growth * row.expansion_growth());
    *skill.mutable_modifier() = row.initial_modifier();
    for (int i = 0; i < std::min(skill.modifier_size(), row.upgrade_modifier_size()); ++i) {
        auto& modifier = *skill.mutable_modifier(i);
        modifier.set_value_number(modifier.value_number() + int(growth) * row.upgrade_modifier(i).value_number());
    }
    return skill;
}

void raiseSkill(Skill& skill, const Tables& tables, unsigned level) {
    const unsigned id = skill.skill_id();
    skill = skillAt(*rowOf(tables, skill), level);
    skill.set_skill_id(id);
}

namespace {

/// A skill slot of a hero. Players can change the skill in it, unlike the hero's talent.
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

bool hasLearnt(const Hero& hero, unsigned skillId) {
    return hero.second_skill_id() == skillId || hero.third_skill_id() == skillId;
}
bool isFree(const Player& player, unsigned skillId) {
    const auto& heroes = player.storage().storage_hero().heroes();
    return std::none_of(heroes.begin(), heroes.end(), [&](const Hero& hero) { return hasLearnt(hero, skillId); });
}
bool isUsedInFormation(Player& player, unsigned skillId) {
    const auto& queue = player.formation().queue();
    return std::any_of(queue.begin(), queue.end(), [&](unsigned heroId) {
        const Hero* const hero = findHero(player, heroId);
        return hero && hasLearnt(*hero, skillId);
    });
}

/// Equips a hero with a skill. Only one hero at a time can use a skill, so the skill is removed from its previous user.
void equipSkill(CallContext& context, const SkillEquipInput& input, SkillEquipOutput& output) {
    Player& player = *context.player;
    const SkillEquipInputData& wanted = input.data();
    Hero* const hero = findHero(player, wanted.hero_id());
    const auto* const skill =
        find(player.storage().storage_skill().acquired_skills(), &Skill::skill_id, wanted.skill_id());
    const auto* const slot = std::find_if(std::begin(kSlots), std::end(kSlots),
                                          [&](const Slot& one) { return one.index == wanted.skill_index(); });
    if (!hero || !skill || slot == std::end(kSlots))
        return context.refuse(output, kNotPossible, "没有这个技能 || You don't own this skill");

    if (wanted.is_undress()) {
        if ((hero->*slot->skill)() == skill->skill_id()) (hero->*slot->setSkill)(0);
        return;
    }
    if (knows(player, *hero, skill->skill_class_id(), *slot))
        return context.refuse(output, kNotPossible, "这位英雄已经会这个技能 || This hero already knows this skill");
    for (Hero& other : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
        for (const Slot& each : kSlots)
            if ((other.*each.skill)() == skill->skill_id()) (other.*each.setSkill)(0);
    (hero->*slot->setSkill)(skill->skill_id());
}

// --- Upgrades

/// Returns how much a skill counts in `chanceOf()`, depending on its quality.
float weightOf(const Skill::Information& row) {
    constexpr float kWeights[] = {0, 1, 3, 4, 5, 6};
    return kWeights[row.quality()];
}

/// Returns the chance that an upgrade succeeds, in percent. The client displays the same value.
float chanceOf(const Tables& tables, const Skill& skill, const std::vector<const Skill*>& eaten) {
    constexpr float kFactors[] = {0, 0.6f, 0.7f, 0.8f, 0.9f, 1.0f, 1.1f};
    float worth = 0;
    for (const Skill* const one : eaten) worth += float(one->level()) * weightOf(*rowOf(tables, *one));
    const float needed = weightOf(*rowOf(tables, skill)) * std::ldexp(1.0f, int(skill.level()) - 1);
    return std::clamp(worth / needed * 100 * kFactors[eaten.size()], 3.0f, 60.0f);
}

void upgradeSkill(CallContext& context, const SkillUpgradeInput& input, SkillUpgradeOutput& output) {
    constexpr unsigned kHighest = 10;
    constexpr std::size_t kMaxEaten = 6;
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    auto& skills = *player.mutable_storage()->mutable_storage_skill();
    auto& own = *skills.mutable_acquired_skills();
    Skill* const skill = findSkill(player, input.skill_info().skill_id());
    const auto* const row = skill ? rowOf(tables, *skill) : nullptr;
    const std::set<unsigned> ids(input.skill_info().consumable_skill_ids().begin(),
                                 input.skill_info().consumable_skill_ids().end());
    std::vector<const Skill*> eaten;
    for (const unsigned id : ids)
        if (const Skill* const one = find(own, &Skill::skill_id, id);
            one && one != skill && !isUsedInFormation(player, id))
            eaten.push_back(one);
    if (!row || skill->level() >= kHighest || eaten.empty() || eaten.size() != ids.size() || eaten.size() > kMaxEaten)
        return context.refuse(output, kNotPossible, "不能升级 || This can't be upgraded");
    if (!takeItems(player, kCoin, (skill->level() + 1) * unsigned(row->quality()) * 500))
        return context.refuse(output, kNotPossible, "金币不足 || Not enough coins");

    const Skill before = *skill;
    // The player's first upgrade is part of the tutorial, so it always succeeds.
    const auto isNew = [](const Skill& one) { return one.level() == 1; };
    const bool isFirst = std::all_of(own.begin(), own.end(), isNew) &&
                         std::all_of(skills.hidden_skills().begin(), skills.hidden_skills().end(), isNew);
    if (isFirst || context.world.rollPercent() < chanceOf(tables, *skill, eaten))
        raiseSkill(*skill, tables, before.level() + 1);
    auto& result = *output.mutable_result();
    result.set_level_from(before.level());
    result.set_level_to(skill->level());
    for (int i = 0; i < before.modifier_size() && skill->level() != before.level(); ++i) {
        const auto& modifier = before.modifier(i);
        auto& change = *result.add_modifier_changes();
        // The client displays the damage of a skill as attack, not as the health that the enemy loses.
        change.set_type(modifier.buff_type() == Skill::DEBUFF ? common::ATTACK : modifier.status_type());
        change.set_value_type(before.modifier(i).number_type());
        change.set_value_from(unsigned(before.modifier(i).value_number()));
        change.set_value_to(unsigned(skill->modifier(i).value_number()));
    }
    for (Hero& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
        for (const Slot& slot : kSlots)
            if (ids.contains((hero.*slot.skill)())) (hero.*slot.setSkill)(0);
    eraseIf(own, [&](const Skill& one) { return ids.contains(one.skill_id()); });
}

}  // namespace

void giveSkillsToRaise(Player& player, const Tables& tables) {
    constexpr unsigned kHeavyBlow = 4006;
    const auto& own = player.storage().storage_skill().acquired_skills();
    const auto canBeEaten = [&](const Skill& skill) { return isFree(player, skill.skill_id()); };
    while (own.size() < 2 || std::none_of(own.begin(), own.end(), canBeEaten)) giveSkill(player, tables, kHeavyBlow);
}

void addSkills(World& world) {
    world.handleForPlayer<SkillUpgradeInput, SkillUpgradeOutput>("UserData/SkillUpgrade", upgradeSkill);
    world.handleForPlayer<SkillEquipInput, SkillEquipOutput>("UserData/SkillEquip", equipSkill);
}

}  // namespace sandbox
