/*
 * Stores possessions directly in the `Player` message, either as stacks found by class ID or as
 * records with their own ID. `giveReward()` picks the form by reward type: stacked types end in
 * `addToStack()`, while heroes and skills get a new record with a fresh ID and starting values
 * from the tables. Creating a hero also creates a hidden skill, which the hero refers to by ID.
 * The find functions scan the lists and return pointers into the player's own data, so such a
 * pointer must not be used after its record is erased.
 */
#include "sandbox/Inventory.h"

#include "sandbox/Growth.h"
#include "sandbox/Tables.h"

namespace sandbox {

using namespace qorv::pb::entity::game::user_data;

namespace {

/// Adds `count` to the player's stack with this class ID. Creates the stack if there is none.
template <class Stacks, class Stack>
void addToStack(Stacks& stacks, unsigned (Stack::*key)() const, void (Stack::*setKey)(unsigned), unsigned classId,
                unsigned count) {
    // `key` and `setKey` must belong to the same field. Otherwise the next call wouldn't find the
    // stack created here and would add another one.
    Stack* stack = find(stacks, key, classId);
    if (!stack) {
        // This also happens if `count` is 0, which leaves a stack with quantity 0.
        stack = stacks.Add();
        (stack->*setKey)(classId);
    }
    stack->set_quantity(stack->quantity() + count);
}

void giveSkillFragments(Player& player, unsigned skillClassId, unsigned count) {
    addToStack(*player.mutable_storage()->mutable_storage_skill_fragment()->mutable_skill_fragments(),
               &SkillFragment::skill_class_id, &SkillFragment::set_skill_class_id, skillClassId, count);
}

/// Returns an unused skill ID. Acquired and hidden skills share one range of IDs.
unsigned nextSkillId(const Storage::StorageSkill& skills) {
    // With 7 as the highest acquired ID and 9 as the highest hidden one, this is max(8, 10) = 10.
    // `findSkill()` searches both lists by ID alone, so an ID must not occur in both.
    return std::max(nextId(skills.acquired_skills(), &Skill::skill_id),
                    nextId(skills.hidden_skills(), &Skill::skill_id));
}

Skill& initSkill(Skill& skill, unsigned id, const Tables& tables, unsigned skillClassId) {
    const auto* const row = find(tables.get<Skill::All>().skills(), &Skill::Information::skill_class_id, skillClassId);
    // This assignment replaces the whole record, so the ID has to be set after it. Without a table
    // row, the skill gets just its ID and class ID.
    if (row) skill = createSkill(*row, 1);
    skill.set_skill_id(id);
    skill.set_skill_class_id(skillClassId);
    return skill;
}

/// Whether rewards of this type are individual records with an ID. All others are stacked, and only have a quantity.
bool hasOwnId(qorv::pb::entity::common::LootedType type) {
    using namespace qorv::pb::entity::common;
    // `mergeReward()` and `giveReward()` both rely on this. A type listed here also needs a branch
    // in the loop of `giveReward()`, or no record is created for it.
    return type == HERO || type == EQUIPMENT || type == SKILL;
}

}  // namespace

Hero* findHero(Player& player, unsigned heroId) {
    return find(*player.mutable_storage()->mutable_storage_hero()->mutable_heroes(), &Hero::hero_id, heroId);
}

const Equipment::Information* findEquipmentRow(const Tables& tables, unsigned equipmentClassId) {
    return find(tables.get<Equipment::All>().equipments(), &Equipment::Information::equipment_class_id,
                equipmentClassId);
}

Equipment* findEquipment(Player& player, unsigned equipmentId) {
    return find(*player.mutable_storage()->mutable_storage_equipment()->mutable_equipments(), &Equipment::equipment_id,
                equipmentId);
}

Skill* findSkill(Player& player, unsigned skillId) {
    auto& skills = *player.mutable_storage()->mutable_storage_skill();
    Skill* const acquiredSkill = find(*skills.mutable_acquired_skills(), &Skill::skill_id, skillId);
    return acquiredSkill ? acquiredSkill : find(*skills.mutable_hidden_skills(), &Skill::skill_id, skillId);
}

unsigned countItems(const Player& player, unsigned itemClassId) {
    // Reads through the const accessors, so counting doesn't create missing storage messages in
    // the player, as the `mutable_` accessors would.
    const Item* const stack = find(player.storage().storage_item().items(), &Item::item_class_id, itemClassId);
    return stack ? stack->quantity() : 0;
}

void giveItems(Player& player, unsigned itemClassId, unsigned count) {
    auto& items = *player.mutable_storage()->mutable_storage_item()->mutable_items();
    addToStack(items, &Item::item_class_id, &Item::set_item_class_id, itemClassId, count);
}

void giveSouls(Player& player, unsigned heroClassId, unsigned count) {
    addToStack(*player.mutable_storage()->mutable_storage_hero_soul()->mutable_hero_souls(), &HeroSoul::hero_class_id,
               &HeroSoul::set_hero_class_id, heroClassId, count);
}

void giveEquipmentFragments(Player& player, unsigned equipmentClassId, unsigned count) {
    addToStack(*player.mutable_storage()->mutable_storage_equip_fragment()->mutable_equip_fragments(),
               &EquipFragment::equipment_class_id, &EquipFragment::set_equipment_class_id, equipmentClassId, count);
}

qorv::pb::entity::common::Looted createReward(qorv::pb::entity::common::LootedType type, unsigned classId,
                                              unsigned quantity) {
    qorv::pb::entity::common::Looted reward;
    reward.set_looted_type(type);
    reward.set_item_class_id(classId);
    reward.set_quantity(quantity);
    return reward;
}

void mergeReward(google::protobuf::RepeatedPtrField<qorv::pb::entity::common::Looted>& rewards,
                 const qorv::pb::entity::common::Looted& newReward) {
    if (!hasOwnId(newReward.looted_type())) {
        for (auto& reward : rewards) {
            const bool isSameItem =
                reward.looted_type() == newReward.looted_type() && reward.item_class_id() == newReward.item_class_id();
            // Adding 50 to an entry of 100 gives one entry of 150. The return skips the code
            // below, which would append the reward a second time.
            if (isSameItem) return reward.set_quantity(reward.quantity() + newReward.quantity());
        }
    }
    *rewards.Add() = newReward;
}

qorv::pb::entity::common::Looted giveReward(Player& player, const Tables& tables,
                                            qorv::pb::entity::common::Looted reward) {
    using namespace qorv::pb::entity::common;
    const unsigned classId = reward.item_class_id(), count = reward.quantity();
    const LootedType type = reward.looted_type();
    if (type == ITEM) giveItems(player, classId, count);
    if (type == SOUL) giveSouls(player, classId, count);
    if (type == EQUIPMENT_FRAGMENT) giveEquipmentFragments(player, classId, count);
    if (type == SKILL_FRAGMENT) giveSkillFragments(player, classId, count);
    // Stacked rewards are complete at this point and go back unchanged, as does a type that none
    // of the branches handles.
    if (!hasOwnId(type)) return reward;
    // `reward` can only hold one ID. If several records are created, it contains the ID of the last one.
    for (unsigned i = 0; i < count; ++i) {
        if (type == HERO) reward.set_item_id(giveHero(player, tables, classId).hero_id());
        if (type == EQUIPMENT) reward.set_item_id(giveEquipment(player, tables, classId).equipment_id());
        if (type == SKILL) reward.set_item_id(giveSkill(player, tables, classId).skill_id());
    }
    return reward;
}

bool removeItems(Player& player, unsigned itemClassId, std::uint64_t count) {
    auto& items = *player.mutable_storage()->mutable_storage_item()->mutable_items();
    Item* const stack = find(items, &Item::item_class_id, itemClassId);
    const unsigned ownedCount = stack ? stack->quantity() : 0;
    // Compares in 64 bits, before `count` is narrowed. After this check `count` is at most
    // `ownedCount`, so the cast below can't lose any digits.
    if (ownedCount < count) return false;
    // The stack can be null here if `count` is 0, and the call still succeeds. A stack that
    // reaches 0 stays in the list, unlike in `removeFromStack()`.
    if (stack) stack->set_quantity(stack->quantity() - unsigned(count));
    return true;
}

Skill& giveSkill(Player& player, const Tables& tables, unsigned skillClassId) {
    auto& skills = *player.mutable_storage()->mutable_storage_skill();
    // The two arguments may be evaluated in either order. That doesn't matter, because the new
    // record's ID is still 0 and can't raise the highest ID.
    return initSkill(*skills.add_acquired_skills(), nextSkillId(skills), tables, skillClassId);
}

Skill& giveHiddenSkill(Player& player, const Tables& tables, unsigned skillClassId) {
    auto& skills = *player.mutable_storage()->mutable_storage_skill();
    return initSkill(*skills.add_hidden_skills(), nextSkillId(skills), tables, skillClassId);
}

void removeHiddenSkill(Player& player, unsigned skillId) {
    // Doesn't touch a hero whose `talent_skill_id` refers to this skill.
    erase(*player.mutable_storage()->mutable_storage_skill()->mutable_hidden_skills(), &Skill::skill_id, skillId);
}

Hero& giveHero(Player& player, const Tables& tables, unsigned heroClassId) {
    auto& heroes = *player.mutable_storage()->mutable_storage_hero()->mutable_heroes();
    const unsigned newHeroId = nextId(heroes, &Hero::hero_id);
    Hero& hero = *heroes.Add();
    hero.set_hero_id(newHeroId);
    hero.set_hero_class_id(heroClassId);
    hero.set_level(1);
    // A class without a table row still yields a hero with an ID, a class and level 1, but without
    // attributes or a talent skill.
    if (const auto* row = find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, heroClassId)) {
        *hero.mutable_status() = row->initial_status();
        // Must follow the copy of the initial status, which would overwrite the bonuses.
        applySoulStarBonuses(hero, player, tables);
        // Adds to the skill lists and not to `heroes`, so the reference `hero` stays valid.
        hero.set_talent_skill_id(giveHiddenSkill(player, tables, row->talent_skill_class_id()).skill_id());
    }
    return hero;
}

}  // namespace sandbox
