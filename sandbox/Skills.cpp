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

const Skill::Information* findSkillRow(const Tables& tables, const Skill& skill) {
    return find(tables.get<Skill::All>().skills(), &Skill::Information::skill_class_id, skill.skill_class_id());
}

}  // namespace

Skill createSkill(const Skill::Information& row, unsigned level) {
    const unsigned gainedLevels = std::max(level, 1u) - 1;
    Skill skill;
    skill.set_skill_class_id(row.skill_class_id());
    skill.set_level(1 + gainedLevels);
    skill.set_mana_cost(row.mana_cost() + gainedLevels * row.mana_cost_growth());
    skill.set_ratio(row.ratio() + gainedLevels * row.ratio_growth());
    skill.set_expansion(row.expansion() + gainedLevels * row.expansion_growth());
    *skill.mutable_modifier() = row.initial_modifier();
    for (int i = 0; i < std::min(skill.modifier_size(), row.upgrade_modifier_size()); ++i) {
        auto& modifier = *skill.mutable_modifier(i);
        const int growth = int(gainedLevels) * row.upgrade_modifier(i).value_number();
        modifier.set_value_number(modifier.value_number() + growth);
    }
    return skill;
}

void setSkillLevel(Skill& skill, const Tables& tables, unsigned level) {
    const unsigned skillId = skill.skill_id();
    skill = createSkill(*findSkillRow(tables, skill), level);
    skill.set_skill_id(skillId);
}

namespace {

/// A hero's skill slot. Players can change the skill in it, unlike the hero's talent.
struct SkillSlot {
    SkillEquipInputData::Index index;
    unsigned (Hero::*skillId)() const;
    void (Hero::*setSkillId)(unsigned);
};
constexpr SkillSlot kSkillSlots[] = {
    {SkillEquipInputData::SecondSkill, &Hero::second_skill_id, &Hero::set_second_skill_id},
    {SkillEquipInputData::ThirdSkill, &Hero::third_skill_id, &Hero::set_third_skill_id},
};

/// Whether the hero has a skill of this class, as the talent or in a slot other than `ignoredSlot`.
bool hasSkillOfClass(Player& player, const Hero& hero, unsigned skillClassId, const SkillSlot& ignoredSlot) {
    const auto hasThisClass = [&](unsigned skillId) {
        const Skill* const skill = findSkill(player, skillId);
        return skill && skill->skill_class_id() == skillClassId;
    };
    if (hasThisClass(hero.talent_skill_id())) return true;
    for (const SkillSlot& slot : kSkillSlots)
        if (slot.index != ignoredSlot.index && hasThisClass((hero.*slot.skillId)())) return true;
    return false;
}

bool hasEquippedSkill(const Hero& hero, unsigned skillId) {
    return hero.second_skill_id() == skillId || hero.third_skill_id() == skillId;
}
bool isSkillEquipped(const Player& player, unsigned skillId) {
    const auto& heroes = player.storage().storage_hero().heroes();
    return std::any_of(heroes.begin(), heroes.end(), [&](const Hero& hero) { return hasEquippedSkill(hero, skillId); });
}
bool isSkillUsedInFormation(Player& player, unsigned skillId) {
    const auto& formation = player.formation().queue();
    return std::any_of(formation.begin(), formation.end(), [&](unsigned heroId) {
        const Hero* const hero = findHero(player, heroId);
        return hero && hasEquippedSkill(*hero, skillId);
    });
}

/// Removes a skill from the slots of all heroes.
void unequipSkill(Player& player, unsigned skillId) {
    for (Hero& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
        for (const SkillSlot& slot : kSkillSlots)
            if ((hero.*slot.skillId)() == skillId) (hero.*slot.setSkillId)(0);
}

/// Equips a hero with a skill. Only one hero at a time can use a skill, so the skill is removed from its previous user.
void equipSkill(CallContext& context, const SkillEquipInput& input, SkillEquipOutput& output) {
    Player& player = *context.player;
    const SkillEquipInputData& request = input.data();
    Hero* const hero = findHero(player, request.hero_id());
    const auto* const skill =
        find(player.storage().storage_skill().acquired_skills(), &Skill::skill_id, request.skill_id());
    const auto* const slot =
        std::find_if(std::begin(kSkillSlots), std::end(kSkillSlots),
                     [&](const SkillSlot& candidate) { return candidate.index == request.skill_index(); });
    if (!hero || !skill || slot == std::end(kSkillSlots))
        return context.fail(output, kInvalidRequest, "没有这个技能 || You don't own this skill");

    if (request.is_undress()) {
        const bool isInSlot = (hero->*slot->skillId)() == skill->skill_id();
        if (isInSlot) (hero->*slot->setSkillId)(0);
        return;
    }
    if (hasSkillOfClass(player, *hero, skill->skill_class_id(), *slot))
        return context.fail(output, kInvalidRequest, "这位英雄已经会这个技能 || This hero already knows this skill");
    unequipSkill(player, skill->skill_id());
    (hero->*slot->setSkillId)(skill->skill_id());
}

// --- Upgrades

/// Returns the factor that `successPercent()` uses for the quality of a skill.
float qualityWeight(const Tables& tables, const Skill& skill) {
    constexpr float kWeights[] = {0, 1, 3, 4, 5, 6};  // indexed by `Quality`
    return kWeights[findSkillRow(tables, skill)->quality()];
}

/// Returns an upgrade's chance of success. Must match the client's formula, because the client displays the chance.
float successPercent(const Tables& tables, const Skill& skill, const std::vector<const Skill*>& consumedSkills) {
    constexpr float kFactors[] = {0, 0.6f, 0.7f, 0.8f, 0.9f, 1.0f, 1.1f};  // indexed by the number of consumed skills
    constexpr float kMinPercent = 3, kMaxPercent = 60;
    float totalWeight = 0;
    for (const Skill* const consumedSkill : consumedSkills)
        totalWeight += float(consumedSkill->level()) * qualityWeight(tables, *consumedSkill);
    // The required weight doubles with each level.
    const float requiredWeight = qualityWeight(tables, skill) * std::ldexp(1.0f, int(skill.level()) - 1);
    const float percent = totalWeight / requiredWeight * 100 * kFactors[consumedSkills.size()];
    return std::clamp(percent, kMinPercent, kMaxPercent);
}

/// Returns the skills with these IDs that an upgrade can consume. Omits unknown skills, those used by heroes in the
/// formation, and the skill to upgrade.
std::vector<const Skill*> findConsumableSkills(Player& player, const Skill* upgradedSkill,
                                               const std::set<unsigned>& skillIds) {
    const auto& ownedSkills = player.storage().storage_skill().acquired_skills();
    std::vector<const Skill*> consumableSkills;
    for (const unsigned skillId : skillIds) {
        const Skill* const skill = find(ownedSkills, &Skill::skill_id, skillId);
        const bool canBeConsumed = skill && skill != upgradedSkill && !isSkillUsedInFormation(player, skillId);
        if (canBeConsumed) consumableSkills.push_back(skill);
    }
    return consumableSkills;
}

bool hasUpgradedSkill(const Storage::StorageSkill& skills) {
    const auto isUpgraded = [](const Skill& skill) { return skill.level() != 1; };
    const auto &acquiredSkills = skills.acquired_skills(), &hiddenSkills = skills.hidden_skills();
    return std::any_of(acquiredSkills.begin(), acquiredSkills.end(), isUpgraded) ||
           std::any_of(hiddenSkills.begin(), hiddenSkills.end(), isUpgraded);
}

/// Writes the skill's old and new modifiers to the response.
void writeModifierChanges(const Skill& oldSkill, const Skill& newSkill, SkillUpgradeOutputData& result) {
    for (int i = 0; i < oldSkill.modifier_size(); ++i) {
        const auto& oldModifier = oldSkill.modifier(i);
        auto& change = *result.add_modifier_changes();
        // Damage is stored as a debuff of the enemy's health, but the client displays it as attack.
        const bool isDamage = oldModifier.buff_type() == Skill::DEBUFF;
        change.set_type(isDamage ? common::ATTACK : oldModifier.status_type());
        change.set_value_type(oldModifier.number_type());
        change.set_value_from(unsigned(oldModifier.value_number()));
        change.set_value_to(unsigned(newSkill.modifier(i).value_number()));
    }
}

void upgradeSkill(CallContext& context, const SkillUpgradeInput& input, SkillUpgradeOutput& output) {
    constexpr unsigned kMaxLevel = 10;
    constexpr std::size_t kMaxConsumedSkills = 6;
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    auto& skills = *player.mutable_storage()->mutable_storage_skill();
    Skill* const skill = findSkill(player, input.skill_info().skill_id());
    const auto* const row = skill ? findSkillRow(tables, *skill) : nullptr;
    const std::set<unsigned> consumedIds(input.skill_info().consumable_skill_ids().begin(),
                                         input.skill_info().consumable_skill_ids().end());
    const std::vector<const Skill*> consumedSkills = findConsumableSkills(player, skill, consumedIds);
    const bool canConsumeAll = consumedSkills.size() == consumedIds.size() && !consumedSkills.empty() &&
                               consumedSkills.size() <= kMaxConsumedSkills;
    const bool canUpgrade = row && skill->level() < kMaxLevel && canConsumeAll;
    if (!canUpgrade) return context.fail(output, kInvalidRequest, "不能升级 || This can't be upgraded");
    const unsigned oldLevel = skill->level(), price = (oldLevel + 1) * unsigned(row->quality()) * 500;
    const bool hasPaid = removeItems(player, kCoin, price);
    if (!hasPaid) return context.fail(output, kInvalidRequest, "金币不足 || Not enough coins");

    // The player's first upgrade is part of the tutorial, so it always succeeds.
    const bool isFirstUpgrade = !hasUpgradedSkill(skills);
    const bool isSuccessful =
        isFirstUpgrade || context.world.rollPercent() < successPercent(tables, *skill, consumedSkills);
    auto& result = *output.mutable_result();
    if (isSuccessful) {
        const Skill oldSkill = *skill;
        setSkillLevel(*skill, tables, oldLevel + 1);
        writeModifierChanges(oldSkill, *skill, result);
    }
    result.set_level_from(oldLevel);
    result.set_level_to(skill->level());
    for (const unsigned consumedId : consumedIds) unequipSkill(player, consumedId);
    eraseIf(*skills.mutable_acquired_skills(),
            [&](const Skill& ownedSkill) { return consumedIds.contains(ownedSkill.skill_id()); });
}

}  // namespace

void giveSkillsForUpgradeTutorial(Player& player, const Tables& tables) {
    constexpr unsigned kHeavyBlow = 4006;
    // An upgrade needs two skills: the one to upgrade, and a spare one to consume.
    constexpr int kSkillsForUpgrade = 2;
    const auto hasSkillsForUpgrade = [&] {
        const auto& skills = player.storage().storage_skill().acquired_skills();
        const bool hasUnequippedSkill = std::any_of(skills.begin(), skills.end(), [&](const Skill& skill) {
            return !isSkillEquipped(player, skill.skill_id());
        });
        return skills.size() >= kSkillsForUpgrade && hasUnequippedSkill;
    };
    while (!hasSkillsForUpgrade()) giveSkill(player, tables, kHeavyBlow);
}

void registerSkillsHandlers(World& world) {
    world.registerPlayerHandler<SkillUpgradeInput, SkillUpgradeOutput>("UserData/SkillUpgrade", upgradeSkill);
    world.registerPlayerHandler<SkillEquipInput, SkillEquipOutput>("UserData/SkillEquip", equipSkill);
}

}  // namespace sandbox
