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

const Skill::Information* skillRow(const Tables& tables, const Skill& skill) {
    return find(tables.get<Skill::All>().skills(), &Skill::Information::skill_class_id, skill.skill_class_id());
}

}  // namespace

Skill skillAtLevel(const Skill::Information& row, unsigned level) {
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

void setSkillLevel(Skill& skill, const Tables& tables, unsigned level) {
    const unsigned id = skill.skill_id();
    skill = skillAtLevel(*skillRow(tables, skill), level);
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

bool hasSkillOfClass(Player& player, const Hero& hero, unsigned skillClassId, const Slot& ignoredSlot) {
    const auto isOfClass = [&](unsigned id) {
        const Skill* const skill = findSkill(player, id);
        return skill && skill->skill_class_id() == skillClassId;
    };
    return isOfClass(hero.talent_skill_id()) ||
           std::any_of(std::begin(kSlots), std::end(kSlots), [&](const Slot& slot) {
               return slot.index != ignoredSlot.index && isOfClass((hero.*slot.skill)());
           });
}

bool hasEquipped(const Hero& hero, unsigned skillId) {
    return hero.second_skill_id() == skillId || hero.third_skill_id() == skillId;
}
bool isUnequipped(const Player& player, unsigned skillId) {
    const auto& heroes = player.storage().storage_hero().heroes();
    return std::none_of(heroes.begin(), heroes.end(), [&](const Hero& hero) { return hasEquipped(hero, skillId); });
}
bool isUsedInFormation(Player& player, unsigned skillId) {
    const auto& queue = player.formation().queue();
    return std::any_of(queue.begin(), queue.end(), [&](unsigned heroId) {
        const Hero* const hero = findHero(player, heroId);
        return hero && hasEquipped(*hero, skillId);
    });
}

/// Equips a hero with a skill. Only one hero at a time can use a skill, so the skill is removed from its previous user.
void equipSkill(CallContext& context, const SkillEquipInput& input, SkillEquipOutput& output) {
    Player& player = *context.player;
    const SkillEquipInputData& request = input.data();
    Hero* const hero = findHero(player, request.hero_id());
    const auto* const skill =
        find(player.storage().storage_skill().acquired_skills(), &Skill::skill_id, request.skill_id());
    const auto* const slot = std::find_if(std::begin(kSlots), std::end(kSlots), [&](const Slot& candidate) {
        return candidate.index == request.skill_index();
    });
    if (!hero || !skill || slot == std::end(kSlots))
        return context.fail(output, kInvalidRequest, "没有这个技能 || You don't own this skill");

    if (request.is_undress()) {
        if ((hero->*slot->skill)() == skill->skill_id()) (hero->*slot->setSkill)(0);
        return;
    }
    if (hasSkillOfClass(player, *hero, skill->skill_class_id(), *slot))
        return context.fail(output, kInvalidRequest, "这位英雄已经会这个技能 || This hero already knows this skill");
    for (Hero& otherHero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
        for (const Slot& otherSlot : kSlots)
            if ((otherHero.*otherSlot.skill)() == skill->skill_id()) (otherHero.*otherSlot.setSkill)(0);
    (hero->*slot->setSkill)(skill->skill_id());
}

// --- Upgrades

/// Returns how much a skill counts in `successChance()`, depending on its quality.
float qualityWeight(const Skill::Information& row) {
    constexpr float kWeights[] = {0, 1, 3, 4, 5, 6};
    return kWeights[row.quality()];
}

/// Returns the chance that an upgrade succeeds, in percent. The client displays the same value.
float successChance(const Tables& tables, const Skill& skill, const std::vector<const Skill*>& consumedSkills) {
    constexpr float kFactors[] = {0, 0.6f, 0.7f, 0.8f, 0.9f, 1.0f, 1.1f};
    float totalWeight = 0;
    for (const Skill* const consumedSkill : consumedSkills)
        totalWeight += float(consumedSkill->level()) * qualityWeight(*skillRow(tables, *consumedSkill));
    const float requiredWeight = qualityWeight(*skillRow(tables, skill)) * std::ldexp(1.0f, int(skill.level()) - 1);
    return std::clamp(totalWeight / requiredWeight * 100 * kFactors[consumedSkills.size()], 3.0f, 60.0f);
}

void upgradeSkill(CallContext& context, const SkillUpgradeInput& input, SkillUpgradeOutput& output) {
    constexpr unsigned kMaxLevel = 10;
    constexpr std::size_t kMaxConsumedSkills = 6;
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    auto& skills = *player.mutable_storage()->mutable_storage_skill();
    auto& ownedSkills = *skills.mutable_acquired_skills();
    Skill* const skill = findSkill(player, input.skill_info().skill_id());
    const auto* const row = skill ? skillRow(tables, *skill) : nullptr;
    const std::set<unsigned> consumedIds(input.skill_info().consumable_skill_ids().begin(),
                                         input.skill_info().consumable_skill_ids().end());
    std::vector<const Skill*> consumedSkills;
    for (const unsigned id : consumedIds)
        if (const Skill* const other = find(ownedSkills, &Skill::skill_id, id);
            other && other != skill && !isUsedInFormation(player, id))
            consumedSkills.push_back(other);
    if (!row || skill->level() >= kMaxLevel || consumedSkills.empty() || consumedSkills.size() != consumedIds.size() ||
        consumedSkills.size() > kMaxConsumedSkills)
        return context.fail(output, kInvalidRequest, "不能升级 || This can't be upgraded");
    if (!removeItems(player, kCoin, (skill->level() + 1) * unsigned(row->quality()) * 500))
        return context.fail(output, kInvalidRequest, "金币不足 || Not enough coins");

    const Skill before = *skill;
    // The player's first upgrade is part of the tutorial, so it always succeeds.
    const auto isLevelOne = [](const Skill& other) { return other.level() == 1; };
    const bool isFirstUpgrade = std::all_of(ownedSkills.begin(), ownedSkills.end(), isLevelOne) &&
                                std::all_of(skills.hidden_skills().begin(), skills.hidden_skills().end(), isLevelOne);
    if (isFirstUpgrade || context.world.rollPercent() < successChance(tables, *skill, consumedSkills))
        setSkillLevel(*skill, tables, before.level() + 1);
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
            if (consumedIds.contains((hero.*slot.skill)())) (hero.*slot.setSkill)(0);
    eraseIf(ownedSkills, [&](const Skill& other) { return consumedIds.contains(other.skill_id()); });
}

}  // namespace

void giveSkillsForUpgradeTutorial(Player& player, const Tables& tables) {
    constexpr unsigned kHeavyBlow = 4006;
    const auto& ownedSkills = player.storage().storage_skill().acquired_skills();
    const auto canBeConsumed = [&](const Skill& skill) { return isUnequipped(player, skill.skill_id()); };
    while (ownedSkills.size() < 2 || std::none_of(ownedSkills.begin(), ownedSkills.end(), canBeConsumed))
        giveSkill(player, tables, kHeavyBlow);
}

void registerSkillsHandlers(World& world) {
    world.registerPlayerHandler<SkillUpgradeInput, SkillUpgradeOutput>("UserData/SkillUpgrade", upgradeSkill);
    world.registerPlayerHandler<SkillEquipInput, SkillEquipOutput>("UserData/SkillEquip", equipSkill);
}

}  // namespace sandbox
