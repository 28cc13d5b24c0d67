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
struct Place {
    Equipment::Category category;
    unsigned (Hero::*worn)() const;
    void (Hero::*setWorn)(unsigned);
    unsigned (Equipment::Suit::*partOfSuit)() const;
};
constexpr Place kPlaces[] = {
    {Equipment::WEAPON, &Hero::equipped_weapon_id, &Hero::set_equipped_weapon_id, &Equipment::Suit::weapon_class_id},
    {Equipment::ARMOR, &Hero::equipped_armor_id, &Hero::set_equipped_armor_id, &Equipment::Suit::armor_class_id},
    {Equipment::ACCESSORY, &Hero::equipped_accessory_id, &Hero::set_equipped_accessory_id,
     &Equipment::Suit::accessory_class_id},
};

const Equipment::Information* rowOf(const Tables& tables, const Equipment& piece) {
    return find(tables.get<Equipment::All>().equipments(), &Equipment::Information::equipment_class_id,
                piece.equipment_class_id());
}

/// Returns the equipment set (`Suit`) that the hero wears completely, or null if there is none.
const Equipment::Suit* suitOf(Player& player, const Hero& hero, const Tables& tables) {
    for (const Equipment::Suit& suit : tables.get<Equipment::All>().suits()) {
        const bool isWhole = std::all_of(std::begin(kPlaces), std::end(kPlaces), [&](const Place& place) {
            const Equipment* const piece = findEquipment(player, (hero.*place.worn)());
            return piece && piece->equipment_class_id() == (suit.*place.partOfSuit)();
        });
        if (isWhole) return &suit;
    }
    return nullptr;
}

/// If the hero wears a complete equipment set, adds or removes its bonus: attributes and a skill.
void setSuitActive(Player& player, Hero& hero, const Tables& tables, bool isActive) {
    const Equipment::Suit* const suit = suitOf(player, hero, tables);
    if (!suit) return;
    for (const Place& place : kPlaces) {
        Equipment& piece = *findEquipment(player, (hero.*place.worn)());
        piece.set_is_suit_active(isActive);
        raiseEquipment(piece, tables, piece.level());  // updates the piece's attributes
    }
    addModifier(hero, suit->modifier(), isActive ? 1 : -1);
    if (isActive)
        return hero.set_equipment_set_skill_id(giveHiddenSkill(player, tables, suit->skill_class_no()).skill_id());
    takeHiddenSkill(player, hero.equipment_set_skill_id());
    hero.set_equipment_set_skill_id(0);
}

/// Puts a piece of equipment into a slot and takes off the previous one. If `piece` is null, the slot stays empty.
void dress(Player& player, Hero& hero, const Tables& tables, const Place& place, const Equipment* piece) {
    setSuitActive(player, hero, tables, false);
    if (const Equipment* const before = findEquipment(player, (hero.*place.worn)()))
        addModifier(hero, before->modifier(), -1);
    (hero.*place.setWorn)(piece ? piece->equipment_id() : 0);
    if (piece) addModifier(hero, piece->modifier(), 1);
    setSuitActive(player, hero, tables, true);
}

/// Takes the piece of equipment off the hero who wears it, if there is one.
void takeOff(Player& player, const Tables& tables, unsigned equipmentId) {
    for (Hero& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
        for (const Place& place : kPlaces)
            if ((hero.*place.worn)() == equipmentId) dress(player, hero, tables, place, nullptr);
}

void equipHero(const CallContext& context, const HeroEquipInput& input, HeroEquipOutput& output) {
    settleForge(*context.state);
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    Hero* const hero = findHero(player, input.data().hero_id());
    const Equipment* const piece = findEquipment(player, input.data().equipment_id());
    const Equipment::Information* const row = piece ? rowOf(tables, *piece) : nullptr;
    if (!hero || !row) return context.refuse(output, kNotPossible, "没有这件装备 || You don't own this item");

    const Place& place = *std::find_if(std::begin(kPlaces), std::end(kPlaces),
                                       [&](const Place& one) { return one.category == row->category(); });
    const bool isWorn = (hero->*place.worn)() == piece->equipment_id();
    if (input.data().is_undress()) {
        if (isWorn) dress(player, *hero, tables, place, nullptr);
        return;
    }
    const auto* const type =
        find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, hero->hero_class_id());
    if (row->vocation() != COMMON && type && type->vocation() != row->vocation())
        return context.refuse(output, kNotPossible, "这位英雄不能使用它 || This hero can't use this");
    takeOff(player, tables, piece->equipment_id());
    dress(player, *hero, tables, place, piece);
    teachToDraw(context, *output.mutable_events(), false);
}

}  // namespace

void takeHero(Player& player, const Tables& tables, unsigned heroId) {
    Hero* const hero = findHero(player, heroId);
    if (!hero) return;
    for (const Place& place : kPlaces) dress(player, *hero, tables, place, nullptr);
    takeHiddenSkill(player, hero->talent_skill_id());
    erase(*player.mutable_storage()->mutable_storage_hero()->mutable_heroes(), &Hero::hero_id, heroId);
}

Equipment& giveEquipment(Player& player, const Tables& tables, unsigned equipmentClassId) {
    auto& pieces = *player.mutable_storage()->mutable_storage_equipment()->mutable_equipments();
    const unsigned id = nextId(pieces, &Equipment::equipment_id);
    Equipment& piece = *pieces.Add();
    piece.set_equipment_id(id);
    piece.set_equipment_class_id(equipmentClassId);
    piece.set_level(1);
    if (const auto* const row = rowOf(tables, piece)) *piece.mutable_modifier() = row->initial_modifier();
    return piece;
}

void takeEquipment(Player& player, const Tables& tables, unsigned equipmentId) {
    takeOff(player, tables, equipmentId);
    erase(*player.mutable_storage()->mutable_storage_equipment()->mutable_equipments(), &Equipment::equipment_id,
          equipmentId);
}

void addOutfits(World& world) {
    world.handleForPlayer<HeroEquipInput, HeroEquipOutput>("UserData/HeroEquip", equipHero);
}

}  // namespace sandbox
