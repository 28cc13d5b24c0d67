#include "sandbox/Inventory.h"

#include "sandbox/Growth.h"
#include "sandbox/Tables.h"

namespace sandbox {

using namespace qorv::pb::entity::game::user_data;

namespace {

/// Adds `count` to the player's stack with this class ID. Creates the stack if there is none.
template <class Stacks, class Stack>
void addToStack(Stacks& stacks, unsigned (Stack::*classId)() const, void (Stack::*setClassId)(unsigned), unsigned id,
                unsigned count) {
    Stack* stack = find(stacks, classId, id);
    if (!stack) {
        stack = stacks.Add();
        (stack->*setClassId)(id);
    }
    stack->set_quantity(stack->quantity() + count);
}

/// Returns an unused skill ID. Acquired and hidden skills share one range of IDs.
unsigned nextSkillId(const Storage::StorageSkill& skills) {
    return std::max(nextId(skills.acquired_skills(), &Skill::skill_id),
                    nextId(skills.hidden_skills(), &Skill::skill_id));
}

Skill& initializeSkill(Skill& skill, unsigned id, const Tables& tables, unsigned skillClassId) {
    const auto* const row = find(tables.get<Skill::All>().skills(), &Skill::Information::skill_class_id, skillClassId);
    if (row) skill = skillAtLevel(*row, 1);
    skill.set_skill_id(id);
    skill.set_skill_class_id(skillClassId);
    return skill;
}

}  // namespace

Hero* findHero(Player& player, unsigned heroId) {
    return find(*player.mutable_storage()->mutable_storage_hero()->mutable_heroes(), &Hero::hero_id, heroId);
}

Equipment* findEquipment(Player& player, unsigned equipmentId) {
    return find(*player.mutable_storage()->mutable_storage_equipment()->mutable_equipments(), &Equipment::equipment_id,
                equipmentId);
}

Skill* findSkill(Player& player, unsigned skillId) {
    auto& skills = *player.mutable_storage()->mutable_storage_skill();
    Skill* const acquired = find(*skills.mutable_acquired_skills(), &Skill::skill_id, skillId);
    return acquired ? acquired : find(*skills.mutable_hidden_skills(), &Skill::skill_id, skillId);
}

unsigned countItems(const Player& player, unsigned itemClassId) {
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

void giveFragments(Player& player, unsigned equipmentClassId, unsigned count) {
    addToStack(*player.mutable_storage()->mutable_storage_equip_fragment()->mutable_equip_fragments(),
               &EquipFragment::equipment_class_id, &EquipFragment::set_equipment_class_id, equipmentClassId, count);
}

void mergeLoot(google::protobuf::RepeatedPtrField<qorv::pb::entity::common::Looted>& lootList,
               const qorv::pb::entity::common::Looted& loot) {
    using namespace qorv::pb::entity::common;
    const int type = loot.looted_type();
    const bool isUnique = type == HERO || type == EQUIPMENT || type == SKILL;
    for (Looted& entry : lootList)
        if (!isUnique && entry.looted_type() == loot.looted_type() && entry.item_class_id() == loot.item_class_id())
            return entry.set_quantity(entry.quantity() + loot.quantity());
    *lootList.Add() = loot;
}

qorv::pb::entity::common::Looted giveReward(Player& player, const Tables& tables,
                                            qorv::pb::entity::common::Looted reward) {
    using namespace qorv::pb::entity::common;
    Storage& storage = *player.mutable_storage();
    const unsigned id = reward.item_class_id(), count = reward.quantity();
    const LootedType type = reward.looted_type();
    if (type == ITEM) giveItems(player, id, count);
    if (type == SOUL) giveSouls(player, id, count);
    if (type == EQUIPMENT_FRAGMENT) giveFragments(player, id, count);
    if (type == SKILL_FRAGMENT)
        addToStack(*storage.mutable_storage_skill_fragment()->mutable_skill_fragments(), &SkillFragment::skill_class_id,
                   &SkillFragment::set_skill_class_id, id, count);
    const bool isUnique = type == HERO || type == EQUIPMENT || type == SKILL;
    for (unsigned i = 0; isUnique && i < count; ++i) {
        if (type == HERO) reward.set_item_id(giveHero(player, tables, id).hero_id());
        if (type == EQUIPMENT) reward.set_item_id(giveEquipment(player, tables, id).equipment_id());
        if (type == SKILL) reward.set_item_id(giveSkill(player, tables, id).skill_id());
    }
    return reward;
}

bool removeItems(Player& player, unsigned itemClassId, std::uint64_t count) {
    auto& items = *player.mutable_storage()->mutable_storage_item()->mutable_items();
    Item* const stack = find(items, &Item::item_class_id, itemClassId);
    if (countItems(player, itemClassId) < count) return false;
    if (stack) stack->set_quantity(stack->quantity() - unsigned(count));
    return true;
}

Skill& giveSkill(Player& player, const Tables& tables, unsigned skillClassId) {
    auto& skills = *player.mutable_storage()->mutable_storage_skill();
    return initializeSkill(*skills.add_acquired_skills(), nextSkillId(skills), tables, skillClassId);
}

Skill& giveHiddenSkill(Player& player, const Tables& tables, unsigned skillClassId) {
    auto& skills = *player.mutable_storage()->mutable_storage_skill();
    return initializeSkill(*skills.add_hidden_skills(), nextSkillId(skills), tables, skillClassId);
}

void removeHiddenSkill(Player& player, unsigned skillId) {
    erase(*player.mutable_storage()->mutable_storage_skill()->mutable_hidden_skills(), &Skill::skill_id, skillId);
}

Hero& giveHero(Player& player, const Tables& tables, unsigned heroClassId) {
    auto& heroes = *player.mutable_storage()->mutable_storage_hero()->mutable_heroes();
    const unsigned id = nextId(heroes, &Hero::hero_id);
    Hero& hero = *heroes.Add();
    hero.set_hero_id(id);
    hero.set_hero_class_id(heroClassId);
    hero.set_level(1);
    if (const auto* row = find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, heroClassId)) {
        *hero.mutable_status() = row->initial_status();
        applySoulStarBonuses(hero, player, tables);
        hero.set_talent_skill_id(giveHiddenSkill(player, tables, row->talent_skill_class_id()).skill_id());
    }
    return hero;
}

}  // namespace sandbox
