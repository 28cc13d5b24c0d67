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

struct Attribute {
    common::StatusType type;
    int (Modifier::*value)() const;
    void (Modifier::*setValue)(int);
    Equipment::PropertySpecification (Equipment::ModifierSpec::*specification)() const;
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

void addAttributes(Modifier& target, const Modifier& modifier, int factor = 1) {
    for (const Attribute& attribute : kAttributes)
        if ((modifier.*attribute.value)() != 0)
            (target.*attribute.setValue)((target.*attribute.value)() + factor * (modifier.*attribute.value)());
}

const EquipmentRefine::Information* findRefinement(const Tables& tables, const Equipment::Information& row,
                                                   unsigned star) {
    for (const auto& refinement : tables.get<EquipmentRefine::All>().equipment_refine())
        if (refinement.quality() == row.quality() && refinement.specific() == row.specific() &&
            unsigned(refinement.star()) == star)
            return &refinement;
    return nullptr;
}

/// Adds the bonus for a complete equipment set to the attributes of one of its pieces, so that the client can display
/// it. The hero receives this bonus separately, once for the whole set.
void addSetBonus(Modifier& modifier, const Tables& tables, const Equipment::Information& row) {
    const auto* const suit =
        find(tables.get<Equipment::All>().suits(), &Equipment::Suit::suit_class_id, row.suit_class_id());
    if (!suit) return;
    for (const Attribute& attribute : kAttributes)
        if ((row.modifier_specification().*attribute.specification)() == Equipment::SetValid)
            (modifier.*attribute.setValue)((modifier.*attribute.value)() + (suit->modifier().*attribute.value)());
}

/// Returns a piece's attributes at its current level. Initial attributes grow with each level above 1. Attributes that
/// come only from refinement stars grow with every level, including the first.
Modifier calculateModifier(const Tables& tables, const Equipment& piece, const Equipment::Information& row) {
    const auto* const refinement =
        piece.refine_level() != 0 ? findRefinement(tables, row, piece.refine_level()) : nullptr;
    Modifier modifier = row.initial_modifier();
    for (const Attribute& attribute : kAttributes) {
        const int growth = (row.upgrade_modifier().*attribute.value)();
        const bool isInitial = (row.initial_modifier().*attribute.value)() != 0;
        const bool isFromStars = refinement && (refinement->refine_modifier().*attribute.value)() != 0;
        const int levels = isInitial ? int(piece.level()) - 1 : isFromStars ? int(piece.level()) : 0;
        if (growth * levels != 0) (modifier.*attribute.setValue)((modifier.*attribute.value)() + growth * levels);
    }
    if (refinement)
        addAttributes(modifier, refinement->refine_modifier(), piece.level() > 10 ? int(piece.level() / 10 + 1) : 1);
    if (piece.is_suit_active()) addSetBonus(modifier, tables, row);
    return modifier;
}

struct OwnedEquipment {
    Equipment* record;
    const Equipment::Information* row;
    explicit operator bool() const { return record && row; }
};
OwnedEquipment findOwnedEquipment(const CallContext& context, unsigned equipmentId) {
    Equipment* const record = findEquipment(*context.player, equipmentId);
    return {record, record ? find(context.world.tables.get<Equipment::All>().equipments(),
                                  &Equipment::Information::equipment_class_id, record->equipment_class_id())
                           : nullptr};
}

Hero* findWearer(Player& player, unsigned equipmentId) {
    for (Hero& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
        for (const unsigned id : {hero.equipped_weapon_id(), hero.equipped_armor_id(), hero.equipped_accessory_id()})
            if (id == equipmentId) return &hero;
    return nullptr;
}

/// Recalculates the attributes of a piece of equipment. Adds each change to `result` and returns the differences.
template <class Result>
Modifier updateModifier(const Tables& tables, const OwnedEquipment& piece, Result& result) {
    const Modifier before = piece.record->modifier(), after = calculateModifier(tables, *piece.record, *piece.row);
    *piece.record->mutable_modifier() = after;
    for (const Attribute& attribute : kAttributes) {
        if ((before.*attribute.value)() == (after.*attribute.value)()) continue;
        auto& change = *result.add_modifier_changes();
        change.set_type(attribute.type);
        change.set_from(unsigned((before.*attribute.value)()));
        change.set_to(unsigned((after.*attribute.value)()));
    }
    Modifier difference = after;
    addAttributes(difference, before, -1);
    return difference;
}

// --- Forge

// The forge overheats if it would take at least this long to cool down.
constexpr unsigned kOverheatSeconds = 600;

unsigned configValue(const Tables& tables, const char* key) {
    const auto& configs = tables.get<qorv::pb::entity::game::config::ConfigMisc>().configs();
    const auto* const config = find(configs, &std::decay_t<decltype(configs[0])>::key, key);
    return config ? unsigned(std::atoi(config->value().c_str())) : 0;
}

unsigned secondsToCool(const CallContext& context) {
    return unsigned(std::max<std::int64_t>(context.playerState->forge().cools_until() - context.world.now(), 0));
}

ForgeData forgeStatus(const CallContext& context) {
    Forge& forge = *context.playerState->mutable_forge();
    if (secondsToCool(context) == 0) forge.set_is_overheating(false);
    ForgeData data;
    data.set_cooldown_seconds(secondsToCool(context));
    data.set_forge_seconds(kOverheatSeconds);
    data.set_is_overheating(forge.is_overheating());
    return data;
}

void getForgeStatus(CallContext& context, const ForgeStatusGetInput&, ForgeStatusGetOutput& output) {
    *output.mutable_data() = forgeStatus(context);
}

void coolForge(CallContext& context, const ForgeCooldownInput&, ForgeCooldownOutput& output) {
    const unsigned price =
        (secondsToCool(context) + 59) / 60 * configValue(context.world.tables, "Equipment.Forge_CoolDownCostPerMinute");
    if (!removeItems(*context.player, kDiamond, price))
        return context.fail(output, kInvalidRequest, "钻石不足 || Not enough diamonds");
    context.playerState->mutable_forge()->set_cools_until(0);
    *output.mutable_data() = forgeStatus(context);
}

unsigned upgradePrice(const Tables& tables, const OwnedEquipment& piece) {
    for (const auto& quality : tables.get<EquipmentUpgradeConsumption::All>().consumptions())
        if (quality.quality() == piece.row->quality() && int(piece.record->level()) < quality.consumptions_size())
            return unsigned(quality.consumptions(int(piece.record->level())).gold_consumption());
    return 0;
}

/// Charges the player for an upgrade. If the price is at least `kWhetstoneDiscount` coins and the player has a
/// whetstone, one is used up, and the player pays `kWhetstoneDiscount` coins less. The player must still own enough
/// coins for the full price.
bool payForUpgrade(Player& player, unsigned price) {
    constexpr unsigned kWhetstone = 17044, kWhetstoneDiscount = 400;
    if (countItems(player, kCoin) < price) return false;
    const bool usesWhetstone = price >= kWhetstoneDiscount && removeItems(player, kWhetstone, 1);
    return removeItems(player, kCoin, usesWhetstone ? price - kWhetstoneDiscount : price);
}

void upgradeEquipment(CallContext& context, const EquipmentUpgradeInput& input, EquipmentUpgradeOutput& output) {
    const Tables& tables = context.world.tables;
    Player& player = *context.player;
    const OwnedEquipment piece = findOwnedEquipment(context, input.equipment_info().equipment_id());
    if (!piece) return context.fail(output, kInvalidRequest, kEquipmentNotFound);
    const unsigned level = piece.record->level();
    const unsigned maxLevel = std::min(configValue(tables, "Equipment.MaxLevel"), 3 * player.status().level());
    if (level >= maxLevel) return context.fail(output, kInvalidRequest, "等级已满 || Max level reached");
    if (forgeStatus(context).is_overheating())
        return context.fail(output, kInvalidRequest, "熔炉过热 || The forge is too hot");
    if (!payForUpgrade(player, upgradePrice(tables, piece)))
        return context.fail(output, kInvalidRequest, "金币不足 || Not enough coins");

    const unsigned heat = secondsToCool(context) + configValue(tables, "Equipment.Forge_BaseCDSeconds") +
                          (level - 1) * configValue(tables, "Equipment.NextLevelTimeIncreaseToCoolDown");
    context.playerState->mutable_forge()->set_cools_until(context.world.now() + heat);
    context.playerState->mutable_forge()->set_is_overheating(heat >= kOverheatSeconds);

    // About every sixth upgrade raises the equipment by two levels.
    const bool isDoubleUpgrade = (level + piece.record->equipment_id()) % 6 == 0;
    piece.record->set_level(std::min(level + (isDoubleUpgrade ? 2 : 1), maxLevel));
    auto& result = *output.mutable_result();
    result.set_level_from(level);
    result.set_level_to(piece.record->level());
    const Modifier difference = updateModifier(tables, piece, result);
    if (const Hero* const wearer = findWearer(player, piece.record->equipment_id())) {
        HeroBonus& heroBonus = *context.playerState->mutable_forge()->add_hero_bonuses();
        heroBonus.set_hero_id(wearer->hero_id());
        *heroBonus.mutable_modifier() = difference;
    }
    *output.mutable_forge() = forgeStatus(context);
}

void refreshFormation(CallContext& context, const FormationRefreshInput&, FormationRefreshOutput&) {
    applyForgeBonuses(*context.playerState);
}

// --- Refinement stars

void refineEquipment(CallContext& context, const EquipmentRefineInput& input, EquipmentRefineOutput& output) {
    static constexpr unsigned kLevels[] = {0, 30, 60};  // player level required for each star
    const Tables& tables = context.world.tables;
    Player& player = *context.player;
    const OwnedEquipment piece = findOwnedEquipment(context, input.data().equipment_id());
    if (!piece) return context.fail(output, kInvalidRequest, kEquipmentNotFound);
    const unsigned stars = piece.record->refine_level();
    const auto* const nextRefinement = findRefinement(tables, *piece.row, stars + 1);
    if (piece.row->quality() <= common::B || stars >= std::size(kLevels) || !nextRefinement ||
        player.status().level() < kLevels[stars])
        return context.fail(output, kInvalidRequest, "不能精炼 || This can't be refined now");
    if (input.data().applied_points() != nextRefinement->refine_count() ||
        !removeItems(player, kRefiningTear, nextRefinement->refine_count()))
        return context.fail(output, kInvalidRequest, "精炼之泪不足 || Not enough Refining Tears");

    piece.record->set_refine_level(stars + 1);
    auto& result = *output.mutable_result();
    result.set_refine_level_from(stars);
    result.set_refine_level_to(stars + 1);
    const Modifier difference = updateModifier(tables, piece, result);
    if (Hero* const wearer = findWearer(player, piece.record->equipment_id())) applyModifier(*wearer, difference, 1);
}

}  // namespace

void setEquipmentLevel(Equipment& piece, const Tables& tables, unsigned level) {
    const auto* const row = find(tables.get<Equipment::All>().equipments(), &Equipment::Information::equipment_class_id,
                                 piece.equipment_class_id());
    piece.set_level(level);
    if (row) *piece.mutable_modifier() = calculateModifier(tables, piece, *row);
}

void applyForgeBonuses(PlayerState& state) {
    for (const HeroBonus& bonus : state.forge().hero_bonuses())
        if (Hero* const hero = findHero(*state.mutable_player(), bonus.hero_id()))
            applyModifier(*hero, bonus.modifier(), 1);
    state.mutable_forge()->clear_hero_bonuses();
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
