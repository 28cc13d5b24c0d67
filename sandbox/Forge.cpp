// Equipment upgrades. The forge raises equipment levels and heats up with each use. Refinement adds stars.
#include "Contract/Game/UserData/EquipmentRefineInput.pb.h"
#include "Contract/Game/UserData/EquipmentRefineOutput.pb.h"
#include "Contract/Game/UserData/EquipmentUpgradeInput.pb.h"
#include "Contract/Game/UserData/EquipmentUpgradeOutput.pb.h"
#include "Contract/Game/UserData/ForgeCooldownInput.pb.h"
#include "Contract/Game/UserData/ForgeCooldownOutput.pb.h"
#include "Contract/Game/UserData/ForgeStatusGetInput.pb.h"
#include "Contract/Game/UserData/ForgeStatusGetOutput.pb.h"
#include "Contract/Game/UserData/FormationRefreshInput.pb.h"
#include "Contract/Game/UserData/FormationRefreshOutput.pb.h"
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "Entity/Game/UserData/EquipmentRefine.pb.h"
#include "Entity/Game/UserData/EquipmentUpgradeConsumption.pb.h"
#include "sandbox/Growth.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::user_data;
using namespace qorv::pb::entity::game::user_data;
using Modifier = qorv::pb::entity::common::Status;
namespace common = qorv::pb::entity::common;

namespace {

constexpr auto kEquipmentNotFound = "没有这件装备 || You don't own this item";

// --- Equipment attributes

/// An attribute, with its accessors in `Modifier` and `ModifierSpec`.
struct Attribute {
    common::StatusType type;
    int (Modifier::*value)() const;
    void (Modifier::*setValue)(int);
    Equipment::PropertySpecification (Equipment::ModifierSpec::*specification)() const;

    int valueIn(const Modifier& modifier) const { return (modifier.*value)(); }
    /// Adds `change` to the attribute. If `change` is 0, an unset field stays unset.
    void add(Modifier& modifier, int change) const {
        if (change != 0) (modifier.*setValue)(valueIn(modifier) + change);
    }
};
constexpr Attribute kAttributes[] = {
    {common::HEALTH, &Modifier::health, &Modifier::set_health, &Equipment::ModifierSpec::health},
    {common::MANA, &Modifier::mana, &Modifier::set_mana, &Equipment::ModifierSpec::mana},
    {common::ATTACK, &Modifier::attack, &Modifier::set_attack, &Equipment::ModifierSpec::attack},
    {common::DEFENSE, &Modifier::defense, &Modifier::set_defense, &Equipment::ModifierSpec::defense},
    {common::SPEED, &Modifier::speed, &Modifier::set_speed, &Equipment::ModifierSpec::speed},
    {common::INTELLIGENCE, &Modifier::intelligence, &Modifier::set_intelligence,
     &Equipment::ModifierSpec::intelligence},
};

void addAttributes(Modifier& target, const Modifier& modifier, int factor) {
    for (const Attribute& attribute : kAttributes) attribute.add(target, factor * attribute.valueIn(modifier));
}

/// Returns the refinement table's row for this type of equipment and number of stars, or null if there is none.
const EquipmentRefine::Information* findRefinement(const Tables& tables, const Equipment::Information& row,
                                                   unsigned stars) {
    for (const auto& refinement : tables.get<EquipmentRefine::All>().equipment_refine())
        if (refinement.quality() == row.quality() && refinement.specific() == row.specific() &&
            unsigned(refinement.star()) == stars)
            return &refinement;
    return nullptr;
}

/// Adds the bonus for a complete suit (equipment set) to the attributes of one of its pieces, so that the client can
/// display it. The hero receives this bonus separately, once for the whole suit.
void addSuitBonus(Modifier& modifier, const Tables& tables, const Equipment::Information& row) {
    const auto* const suit =
        find(tables.get<Equipment::All>().suits(), &Equipment::Suit::suit_class_id, row.suit_class_id());
    if (!suit) return;
    for (const Attribute& attribute : kAttributes) {
        const bool isBonusAttribute = (row.modifier_specification().*attribute.specification)() == Equipment::SetValid;
        if (isBonusAttribute)
            (modifier.*attribute.setValue)(attribute.valueIn(modifier) + attribute.valueIn(suit->modifier()));
    }
}

/// Returns the attributes of a piece of equipment at its current level. Initial attributes grow with each level
/// above 1. Attributes that come only from refinement stars grow with every level, including the first.
Modifier calculateModifier(const Tables& tables, const Equipment& equipment, const Equipment::Information& row) {
    const int level = int(equipment.level());
    const auto* const refinement =
        equipment.refine_level() != 0 ? findRefinement(tables, row, equipment.refine_level()) : nullptr;
    Modifier modifier = row.initial_modifier();
    for (const Attribute& attribute : kAttributes) {
        const bool isInitial = attribute.valueIn(row.initial_modifier()) != 0;
        const bool isFromStars = refinement && attribute.valueIn(refinement->refine_modifier()) != 0;
        const int growthCount = isInitial ? level - 1 : isFromStars ? level : 0;
        attribute.add(modifier, growthCount * attribute.valueIn(row.upgrade_modifier()));
    }
    if (refinement) {
        // The star bonus is multiplied by 2 from level 11, by 3 from level 20, by 4 from level 30, and so on.
        const int refinementFactor = level > 10 ? level / 10 + 1 : 1;
        addAttributes(modifier, refinement->refine_modifier(), refinementFactor);
    }
    if (equipment.is_suit_active()) addSuitBonus(modifier, tables, row);
    return modifier;
}

/// A piece of equipment that the player owns, and its row in the tables. Both are null if the player doesn't own it.
struct OwnedEquipment {
    Equipment* record = nullptr;
    const Equipment::Information* row = nullptr;
    explicit operator bool() const { return record && row; }
};
OwnedEquipment findOwnedEquipment(const CallContext& context, unsigned equipmentId) {
    Equipment* const record = findEquipment(*context.player, equipmentId);
    if (!record) return {};
    return {record, findEquipmentRow(context.world.tables, record->equipment_class_id())};
}

Hero* findWearer(Player& player, unsigned equipmentId) {
    for (Hero& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
        for (const unsigned equippedId :
             {hero.equipped_weapon_id(), hero.equipped_armor_id(), hero.equipped_accessory_id()})
            if (equippedId == equipmentId) return &hero;
    return nullptr;
}

/// Recalculates the attributes of a piece of equipment. Adds each change to `result` and returns the deltas.
template <class Result>
Modifier updateModifier(const Tables& tables, const OwnedEquipment& equipment, Result& result) {
    const Modifier oldModifier = equipment.record->modifier();
    const Modifier newModifier = calculateModifier(tables, *equipment.record, *equipment.row);
    *equipment.record->mutable_modifier() = newModifier;
    for (const Attribute& attribute : kAttributes) {
        const int oldValue = attribute.valueIn(oldModifier), newValue = attribute.valueIn(newModifier);
        if (oldValue == newValue) continue;
        auto& change = *result.add_modifier_changes();
        change.set_type(attribute.type);
        change.set_from(unsigned(oldValue));
        change.set_to(unsigned(newValue));
    }
    Modifier difference = newModifier;
    addAttributes(difference, oldModifier, -1);
    return difference;
}

// --- Forge

// The forge overheats when its cooldown reaches this value.
constexpr unsigned kOverheatSeconds = 600;

unsigned cooldownSeconds(const CallContext& context) {
    return unsigned(std::max<std::int64_t>(context.playerState->forge().cools_until() - context.world.now(), 0));
}

/// Returns the current state of the forge. Ends the overheating if the forge has cooled down.
ForgeData updateForge(const CallContext& context) {
    Forge& forge = *context.playerState->mutable_forge();
    if (cooldownSeconds(context) == 0) forge.set_is_overheating(false);
    ForgeData data;
    data.set_cooldown_seconds(cooldownSeconds(context));
    data.set_forge_seconds(kOverheatSeconds);
    data.set_is_overheating(forge.is_overheating());
    return data;
}

void getForgeStatus(CallContext& context, const ForgeStatusGetInput&, ForgeStatusGetOutput& output) {
    *output.mutable_data() = updateForge(context);
}

void coolForge(CallContext& context, const ForgeCooldownInput&, ForgeCooldownOutput& output) {
    const unsigned startedMinutes = (cooldownSeconds(context) + 59) / 60;
    const unsigned price = startedMinutes * configValue(context.world.tables, "Equipment.Forge_CoolDownCostPerMinute");
    const bool hasPaid = removeItems(*context.player, kDiamond, price);
    if (!hasPaid) return context.fail(output, kInvalidRequest, "钻石不足 || Not enough diamonds");
    context.playerState->mutable_forge()->set_cools_until(0);
    *output.mutable_data() = updateForge(context);
}

/// Returns the price of the next upgrade in coins. It depends on the quality and the level of the equipment.
unsigned upgradePrice(const Tables& tables, const OwnedEquipment& equipment) {
    const int level = int(equipment.record->level());
    for (const auto& priceList : tables.get<EquipmentUpgradeConsumption::All>().consumptions()) {
        const bool hasPrice = priceList.quality() == equipment.row->quality() && level < priceList.consumptions_size();
        if (hasPrice) return unsigned(priceList.consumptions(level).gold_consumption());
    }
    return 0;
}

/// Charges the player for an upgrade. A whetstone reduces the price by `kWhetstoneDiscount` coins, but is only used up
/// if the price is at least that high. The player must still have enough coins for the full price.
bool payForUpgrade(Player& player, unsigned price) {
    constexpr unsigned kWhetstone = 17044, kWhetstoneDiscount = 400;
    if (countItems(player, kCoin) < price) return false;
    const bool isWorthWhetstone = price >= kWhetstoneDiscount;
    const bool hasUsedWhetstone = isWorthWhetstone && removeItems(player, kWhetstone, 1);
    const unsigned reducedPrice = hasUsedWhetstone ? price - kWhetstoneDiscount : price;
    return removeItems(player, kCoin, reducedPrice);
}

/// Heats up the forge for an upgrade. The higher the level of the equipment, the longer the forge takes to cool down.
void heatForge(const CallContext& context, unsigned equipmentLevel) {
    const Tables& tables = context.world.tables;
    const unsigned addedSeconds =
        configValue(tables, "Equipment.Forge_BaseCDSeconds") +
        (equipmentLevel - 1) * configValue(tables, "Equipment.NextLevelTimeIncreaseToCoolDown");
    const unsigned newCooldownSeconds = cooldownSeconds(context) + addedSeconds;
    Forge& forge = *context.playerState->mutable_forge();
    forge.set_cools_until(context.world.now() + newCooldownSeconds);
    forge.set_is_overheating(newCooldownSeconds >= kOverheatSeconds);
}

void upgradeEquipment(CallContext& context, const EquipmentUpgradeInput& input, EquipmentUpgradeOutput& output) {
    const Tables& tables = context.world.tables;
    Player& player = *context.player;
    const OwnedEquipment equipment = findOwnedEquipment(context, input.equipment_info().equipment_id());
    if (!equipment) return context.fail(output, kInvalidRequest, kEquipmentNotFound);
    const unsigned level = equipment.record->level();
    const unsigned maxLevel = std::min(configValue(tables, "Equipment.MaxLevel"), 3 * player.status().level());
    if (level >= maxLevel) return context.fail(output, kInvalidRequest, "等级已满 || Max level reached");
    if (updateForge(context).is_overheating())
        return context.fail(output, kInvalidRequest, "熔炉过热 || The forge is too hot");
    const bool hasPaid = payForUpgrade(player, upgradePrice(tables, equipment));
    if (!hasPaid) return context.fail(output, kInvalidRequest, "金币不足 || Not enough coins");

    heatForge(context, level);
    // About every sixth upgrade raises the equipment by two levels.
    const bool isDoubleUpgrade = (level + equipment.record->equipment_id()) % 6 == 0;
    const unsigned gainedLevels = isDoubleUpgrade ? 2 : 1;
    equipment.record->set_level(std::min(level + gainedLevels, maxLevel));
    auto& result = *output.mutable_result();
    result.set_level_from(level);
    result.set_level_to(equipment.record->level());
    const Modifier difference = updateModifier(tables, equipment, result);
    // Store the attribute gains for now. `applyForgeBonuses` adds them to the hero later, usually when the player
    // leaves the forge.
    if (const Hero* const wearer = findWearer(player, equipment.record->equipment_id())) {
        HeroBonus& heroBonus = *context.playerState->mutable_forge()->add_hero_bonuses();
        heroBonus.set_hero_id(wearer->hero_id());
        *heroBonus.mutable_modifier() = difference;
    }
    *output.mutable_forge() = updateForge(context);
}

/// Called when the player leaves the forge. Applies the attribute gains from equipment upgrades to the heroes. Like all
/// changes to the player, these gains are added to the response automatically.
void refreshFormation(CallContext& context, const FormationRefreshInput&, FormationRefreshOutput&) {
    applyForgeBonuses(*context.playerState);
}

// --- Refinement stars

void refineEquipment(CallContext& context, const EquipmentRefineInput& input, EquipmentRefineOutput& output) {
    static constexpr unsigned kPlayerLevels[] = {0, 30, 60};  // player level required for each star
    const Tables& tables = context.world.tables;
    Player& player = *context.player;
    const OwnedEquipment equipment = findOwnedEquipment(context, input.data().equipment_id());
    if (!equipment) return context.fail(output, kInvalidRequest, kEquipmentNotFound);
    const unsigned stars = equipment.record->refine_level();
    const auto* const nextRefinement = findRefinement(tables, *equipment.row, stars + 1);
    const bool hasHighQuality = equipment.row->quality() > common::B;
    const bool canAddStar = hasHighQuality && nextRefinement && stars < std::size(kPlayerLevels) &&
                            player.status().level() >= kPlayerLevels[stars];
    if (!canAddStar) return context.fail(output, kInvalidRequest, "不能精炼 || This can't be refined now");
    const unsigned price = nextRefinement->refine_count();
    // `applied_points` is the price that the client displayed. If the price has changed since then, refuse the request.
    const bool hasPaid = input.data().applied_points() == price && removeItems(player, kRefiningTear, price);
    if (!hasPaid) return context.fail(output, kInvalidRequest, "精炼之泪不足 || Not enough Refining Tears");

    equipment.record->set_refine_level(stars + 1);
    auto& result = *output.mutable_result();
    result.set_refine_level_from(stars);
    result.set_refine_level_to(stars + 1);
    const Modifier difference = updateModifier(tables, equipment, result);
    if (Hero* const wearer = findWearer(player, equipment.record->equipment_id())) addModifier(*wearer, difference);
}

}  // namespace

void setEquipmentLevel(Equipment& equipment, const Tables& tables, unsigned level) {
    equipment.set_level(level);
    if (const auto* const row = findEquipmentRow(tables, equipment.equipment_class_id()))
        *equipment.mutable_modifier() = calculateModifier(tables, equipment, *row);
}

void applyForgeBonuses(PlayerState& state) {
    for (const HeroBonus& bonus : state.forge().hero_bonuses())
        if (Hero* const hero = findHero(*state.mutable_player(), bonus.hero_id())) addModifier(*hero, bonus.modifier());
    state.mutable_forge()->clear_hero_bonuses();  // each bonus must only be added once
}

void registerForgeHandlers(World& world) {
    world.registerPlayerHandler<ForgeStatusGetInput, ForgeStatusGetOutput>("UserData/ForgeStatusGet", getForgeStatus);
    world.registerPlayerHandler<EquipmentUpgradeInput, EquipmentUpgradeOutput>("UserData/EquipmentUpgrade",
                                                                               upgradeEquipment);
    world.registerPlayerHandler<ForgeCooldownInput, ForgeCooldownOutput>("UserData/ForgeCooldown", coolForge);
    world.registerPlayerHandler<EquipmentRefineInput, EquipmentRefineOutput>("UserData/EquipmentRefine",
                                                                             refineEquipment);
    world.registerPlayerHandler<FormationRefreshInput, FormationRefreshOutput>("UserData/FormationRefresh",
                                                                               refreshFormation);
}

}  // namespace sandbox
