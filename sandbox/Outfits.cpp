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

/// An equipment slot of a hero, and the piece of an equipment set that belongs in it.
struct EquipmentSlot {
    Equipment::Category category;
    unsigned (Hero::*equipmentId)() const;
    void (Hero::*setEquipmentId)(unsigned);
    unsigned (Equipment::Suit::*suitPieceClassId)() const;
};
constexpr EquipmentSlot kSlots[] = {
    {Equipment::WEAPON, &Hero::equipped_weapon_id, &Hero::set_equipped_weapon_id, &Equipment::Suit::weapon_class_id},
    {Equipment::ARMOR, &Hero::equipped_armor_id, &Hero::set_equipped_armor_id, &Equipment::Suit::armor_class_id},
    {Equipment::ACCESSORY, &Hero::equipped_accessory_id, &Hero::set_equipped_accessory_id,
     &Equipment::Suit::accessory_class_id},
};

const Equipment::Information* equipmentRow(const Tables& tables, const Equipment& piece) {
    return find(tables.get<Equipment::All>().equipments(), &Equipment::Information::equipment_class_id,
                piece.equipment_class_id());
}

/// Returns the equipment set (`Suit`) that the hero wears completely, or null if there is none.
const Equipment::Suit* findCompleteSuit(Player& player, const Hero& hero, const Tables& tables) {
    for (const Equipment::Suit& suit : tables.get<Equipment::All>().suits()) {
        const bool isComplete = std::all_of(std::begin(kSlots), std::end(kSlots), [&](const EquipmentSlot& slot) {
            const Equipment* const piece = findEquipment(player, (hero.*slot.equipmentId)());
            return piece && piece->equipment_class_id() == (suit.*slot.suitPieceClassId)();
        });
        if (isComplete) return &suit;
    }
    return nullptr;
}

/// If the hero wears a complete equipment set, adds or removes its bonus: attributes and a skill.
void setSuitBonusActive(Player& player, Hero& hero, const Tables& tables, bool isActive) {
    const Equipment::Suit* const suit = findCompleteSuit(player, hero, tables);
    if (!suit) return;
    for (const EquipmentSlot& slot : kSlots) {
        Equipment& piece = *findEquipment(player, (hero.*slot.equipmentId)());
        piece.set_is_suit_active(isActive);
        setEquipmentLevel(piece, tables, piece.level());  // updates the piece's attributes
    }
    applyModifier(hero, suit->modifier(), isActive ? 1 : -1);
    if (isActive)
        return hero.set_equipment_set_skill_id(giveHiddenSkill(player, tables, suit->skill_class_no()).skill_id());
    removeHiddenSkill(player, hero.equipment_set_skill_id());
    hero.set_equipment_set_skill_id(0);
}

/// Puts a piece of equipment into a slot and takes off the previous one. If `piece` is null, the slot stays empty.
void changeEquipment(Player& player, Hero& hero, const Tables& tables, const EquipmentSlot& slot,
                     const Equipment* piece) {
    setSuitBonusActive(player, hero, tables, false);
    if (const Equipment* const previousPiece = findEquipment(player, (hero.*slot.equipmentId)()))
        applyModifier(hero, previousPiece->modifier(), -1);
    (hero.*slot.setEquipmentId)(piece ? piece->equipment_id() : 0);
    if (piece) applyModifier(hero, piece->modifier(), 1);
    setSuitBonusActive(player, hero, tables, true);
}

/// Takes the piece of equipment off the hero who wears it, if there is one.
void unequip(Player& player, const Tables& tables, unsigned equipmentId) {
    for (Hero& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
        for (const EquipmentSlot& slot : kSlots)
            if ((hero.*slot.equipmentId)() == equipmentId) changeEquipment(player, hero, tables, slot, nullptr);
}

void equipHero(const CallContext& context, const HeroEquipInput& input, HeroEquipOutput& output) {
    applyForgeBonuses(*context.playerState);
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    Hero* const hero = findHero(player, input.data().hero_id());
    const Equipment* const piece = findEquipment(player, input.data().equipment_id());
    const Equipment::Information* const row = piece ? equipmentRow(tables, *piece) : nullptr;
    if (!hero || !row) return context.fail(output, kInvalidRequest, "没有这件装备 || You don't own this item");

    const EquipmentSlot& slot =
        *std::find_if(std::begin(kSlots), std::end(kSlots),
                      [&](const EquipmentSlot& candidate) { return candidate.category == row->category(); });
    const bool isWearing = (hero->*slot.equipmentId)() == piece->equipment_id();
    if (input.data().is_undress()) {
        if (isWearing) changeEquipment(player, *hero, tables, slot, nullptr);
        return;
    }
    const auto* const heroRow =
        find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, hero->hero_class_id());
    if (row->vocation() != COMMON && heroRow && heroRow->vocation() != row->vocation())
        return context.fail(output, kInvalidRequest, "这位英雄不能使用它 || This hero can't use this");
    unequip(player, tables, piece->equipment_id());
    changeEquipment(player, *hero, tables, slot, piece);
    startDrawTutorial(context, *output.mutable_events(), false);
}

}  // namespace

void removeHero(Player& player, const Tables& tables, unsigned heroId) {
    Hero* const hero = findHero(player, heroId);
    if (!hero) return;
    for (const EquipmentSlot& slot : kSlots) changeEquipment(player, *hero, tables, slot, nullptr);
    removeHiddenSkill(player, hero->talent_skill_id());
    erase(*player.mutable_storage()->mutable_storage_hero()->mutable_heroes(), &Hero::hero_id, heroId);
}

Equipment& giveEquipment(Player& player, const Tables& tables, unsigned equipmentClassId) {
    auto& pieces = *player.mutable_storage()->mutable_storage_equipment()->mutable_equipments();
    const unsigned id = nextId(pieces, &Equipment::equipment_id);
    Equipment& piece = *pieces.Add();
    piece.set_equipment_id(id);
    piece.set_equipment_class_id(equipmentClassId);
    piece.set_level(1);
    if (const auto* const row = equipmentRow(tables, piece)) *piece.mutable_modifier() = row->initial_modifier();
    return piece;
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
