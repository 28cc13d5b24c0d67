// The equipment that heroes wear. The server computes the resulting attributes; the client only displays them.
#include "Contract/Game/UserData/HeroEquipInput.pb.h"
#include "Contract/Game/UserData/HeroEquipOutput.pb.h"
#include "sandbox/Growth.h"
#include "sandbox/Inventory.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::entity::game::user_data;
using qorv::pb::contract::game::user_data::HeroEquipInput;
using qorv::pb::contract::game::user_data::HeroEquipOutput;
using qorv::pb::entity::common::COMMON;

namespace {

/// An equipment slot of a hero, and the piece of a suit (equipment set) for this slot.
struct EquipmentSlot {
    Equipment::Category category;
    unsigned (Hero::*equipmentId)() const;
    void (Hero::*setEquipmentId)(unsigned);
    unsigned (Equipment::Suit::*suitPieceClassId)() const;
};
constexpr EquipmentSlot kEquipmentSlots[] = {
    {Equipment::WEAPON, &Hero::equipped_weapon_id, &Hero::set_equipped_weapon_id, &Equipment::Suit::weapon_class_id},
    {Equipment::ARMOR, &Hero::equipped_armor_id, &Hero::set_equipped_armor_id, &Equipment::Suit::armor_class_id},
    {Equipment::ACCESSORY, &Hero::equipped_accessory_id, &Hero::set_equipped_accessory_id,
     &Equipment::Suit::accessory_class_id},
};

/// Returns the equipment in this slot, or null if the slot is empty.
Equipment* findEquipmentInSlot(Player& player, const Hero& hero, const EquipmentSlot& slot) {
    return findEquipment(player, (hero.*slot.equipmentId)());
}

/// Returns the complete suit that the hero wears, or null if the hero doesn't wear one.
const Equipment::Suit* findCompleteSuit(Player& player, const Hero& hero, const Tables& tables) {
    for (const Equipment::Suit& suit : tables.get<Equipment::All>().suits()) {
        const auto containsSuitPiece = [&](const EquipmentSlot& slot) {
            const Equipment* const equipment = findEquipmentInSlot(player, hero, slot);
            return equipment && equipment->equipment_class_id() == (suit.*slot.suitPieceClassId)();
        };
        if (std::all_of(std::begin(kEquipmentSlots), std::end(kEquipmentSlots), containsSuitPiece)) return &suit;
    }
    return nullptr;
}

void setSuitActive(Player& player, const Hero& hero, const Tables& tables, bool isActive) {
    for (const EquipmentSlot& slot : kEquipmentSlots) {
        Equipment& equipment = *findEquipmentInSlot(player, hero, slot);
        equipment.set_is_suit_active(isActive);
        setEquipmentLevel(equipment, tables, equipment.level());  // recalculates its attributes
    }
}

/// If the hero wears a complete suit, adds its bonus: attributes and a skill.
void addSuitBonus(Player& player, Hero& hero, const Tables& tables) {
    const Equipment::Suit* const suit = findCompleteSuit(player, hero, tables);
    if (!suit) return;
    setSuitActive(player, hero, tables, true);
    addModifier(hero, suit->modifier());
    const Skill& suitSkill = giveHiddenSkill(player, tables, suit->skill_class_no());
    hero.set_equipment_set_skill_id(suitSkill.skill_id());
}

/// If the hero wears a complete suit, removes its bonus.
void removeSuitBonus(Player& player, Hero& hero, const Tables& tables) {
    const Equipment::Suit* const suit = findCompleteSuit(player, hero, tables);
    if (!suit) return;
    setSuitActive(player, hero, tables, false);
    removeModifier(hero, suit->modifier());
    removeHiddenSkill(player, hero.equipment_set_skill_id());
    hero.set_equipment_set_skill_id(0);
}

/// Takes off the equipment in this slot, if there is any.
void clearSlot(Player& player, Hero& hero, const Tables& tables, const EquipmentSlot& slot) {
    // Must come first: while the suit is active, the attributes of its pieces include the suit's bonus.
    removeSuitBonus(player, hero, tables);
    if (const Equipment* const equipment = findEquipmentInSlot(player, hero, slot))
        removeModifier(hero, equipment->modifier());
    (hero.*slot.setEquipmentId)(0);
}

/// Puts the equipment into this slot, replacing any previous equipment.
void fillSlot(Player& player, Hero& hero, const Tables& tables, const EquipmentSlot& slot, const Equipment& equipment) {
    clearSlot(player, hero, tables, slot);
    (hero.*slot.setEquipmentId)(equipment.equipment_id());
    addModifier(hero, equipment.modifier());
    addSuitBonus(player, hero, tables);
}

/// Unequips the piece of equipment if a hero wears it.
void unequip(Player& player, const Tables& tables, unsigned equipmentId) {
    for (Hero& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
        for (const EquipmentSlot& slot : kEquipmentSlots)
            if ((hero.*slot.equipmentId)() == equipmentId) clearSlot(player, hero, tables, slot);
}

void equipHero(const CallContext& context, const HeroEquipInput& input, HeroEquipOutput& output) {
    // Apply all equipment upgrades to the heroes first: taking off equipment subtracts its current attributes,
    // including those gained by upgrades.
    applyForgeBonuses(*context.playerState);
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    Hero* const hero = findHero(player, input.data().hero_id());
    const Equipment* const equipment = findEquipment(player, input.data().equipment_id());
    const Equipment::Information* const row =
        equipment ? findEquipmentRow(tables, equipment->equipment_class_id()) : nullptr;
    if (!hero || !row) return context.fail(output, kInvalidRequest, "没有这件装备 || You don't own this item");

    const EquipmentSlot& slot =
        *std::find_if(std::begin(kEquipmentSlots), std::end(kEquipmentSlots),
                      [&](const EquipmentSlot& candidate) { return candidate.category == row->category(); });
    if (input.data().is_undress()) {
        const bool isWearer = (hero->*slot.equipmentId)() == equipment->equipment_id();
        if (isWearer) clearSlot(player, *hero, tables, slot);
        return;
    }
    const auto* const heroRow =
        find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, hero->hero_class_id());
    const bool isForAllVocations = row->vocation() == COMMON;
    if (!isForAllVocations && heroRow && heroRow->vocation() != row->vocation())
        return context.fail(output, kInvalidRequest, "这位英雄不能使用它 || This hero can't use this");
    unequip(player, tables, equipment->equipment_id());
    fillSlot(player, *hero, tables, slot, *equipment);
    // In the tutorial, the player recruits a hero after equipping the first one. Start this step if it is due.
    constexpr bool kIsEnteringGame = false;
    startDrawTutorial(context, *output.mutable_events(), kIsEnteringGame);
}

}  // namespace

void removeHero(Player& player, const Tables& tables, unsigned heroId) {
    Hero* const hero = findHero(player, heroId);
    if (!hero) return;
    // Take off the equipment first: the player keeps it, but it must lose the bonus of a complete suit.
    for (const EquipmentSlot& slot : kEquipmentSlots) clearSlot(player, *hero, tables, slot);
    removeHiddenSkill(player, hero->talent_skill_id());
    erase(*player.mutable_storage()->mutable_storage_hero()->mutable_heroes(), &Hero::hero_id, heroId);
}

Equipment& giveEquipment(Player& player, const Tables& tables, unsigned equipmentClassId) {
    auto& equipments = *player.mutable_storage()->mutable_storage_equipment()->mutable_equipments();
    const unsigned newEquipmentId = nextId(equipments, &Equipment::equipment_id);
    Equipment& equipment = *equipments.Add();
    equipment.set_equipment_id(newEquipmentId);
    equipment.set_equipment_class_id(equipmentClassId);
    equipment.set_level(1);
    if (const auto* const row = findEquipmentRow(tables, equipment.equipment_class_id()))
        *equipment.mutable_modifier() = row->initial_modifier();
    return equipment;
}

void removeEquipment(Player& player, const Tables& tables, unsigned equipmentId) {
    unequip(player, tables, equipmentId);
    erase(*player.mutable_storage()->mutable_storage_equipment()->mutable_equipments(), &Equipment::equipment_id,
          equipmentId);
}

void registerOutfitsHandlers(World& world) {
    world.registerPlayerHandler<HeroEquipInput, HeroEquipOutput>("UserData/HeroEquip", equipHero);
}

}  // namespace sandbox
