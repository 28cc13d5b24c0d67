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

constexpr auto kNoSuchPiece = "没有这件装备 || You don't own this item";

// --- Equipment attributes

struct Attribute {
    common::StatusType type;
    int (Modifier::*value)() const;
    void (Modifier::*setValue)(int);
    Equipment::PropertySpecification (Equipment::ModifierSpec::*role)() const;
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

void add(Modifier& to, const Modifier& what, int times = 1) {
    for (const Attribute& each : kAttributes)
        if ((what.*each.value)() != 0) (to.*each.setValue)((to.*each.value)() + times * (what.*each.value)());
}

const EquipmentRefine::Information* starOf(const Tables& tables, const Equipment::Information& row, unsigned star) {
    for (const auto& each : tables.get<EquipmentRefine::All>().equipment_refine())
        if (each.quality() == row.quality() && each.specific() == row.specific() && unsigned(each.star()) == star)
            return &each;
    return nullptr;
}

/// Adds the bonus for a complete equipment set to the attributes of one of its pieces, so that the client can display
/// it. The hero receives this bonus separately, once for the whole set.
void addShareOfSuit(Modifier& to, const Tables& tables, const Equipment::Information& row) {
    const auto* const suit =
        find(tables.get<Equipment::All>().suits(), &Equipment::Suit::suit_class_id, row.suit_class_id());
    if (!suit) return;
    for (const Attribute& each : kAttributes)
        if ((row.modifier_specification().*each.role)() == Equipment::SetValid)
            (to.*each.setValue)((to.*each.value)() + (suit->modifier().*each.value)());
}

/// Returns a piece's attributes at its current level. Initial attributes grow with each level above 1. Attributes that
/// come only from refinement stars grow with every level, including the first.
Modifier modifierOf(const Tables& tables, const Equipment& piece, const Equipment::Information& row) {
    const auto* const star = piece.refine_level() != 0 ? starOf(tables, row, piece.refine_level()) : nullptr;
    Modifier modifier = row.initial_modifier();
    for (const Attribute& each : kAttributes) {
        const int growth = (row.upgrade_modifier().*each.value)();
        const bool isOwn = (row.initial_modifier().*each.value)() != 0;
        const bool isOfStars = star && (star->refine_modifier().*each.value)() != 0;
        const int levels = isOwn ? int(piece.level()) - 1 : isOfStars ? int(piece.level()) : 0;
        if (growth * levels != 0) (modifier.*each.setValue)((modifier.*each.value)() + growth * levels);
    }
    if (star) add(modifier, star->refine_modifier(), piece.level() > 10 ? int(piece.level() / 10 + 1) : 1);
    if (piece.is_suit_active()) addShareOfSuit(modifier, tables, row);
    return modifier;
}

struct Piece {
    Equipment* record;
    const Equipment::Information* row;
    explicit operator bool() const { return record && row; }
};
Piece pieceOf(const CallContext& context, unsigned equipmentId) {
    Equipment* const record = findEquipment(*context.player, equipmentId);
    return {record, record ? find(context.world.tables.get<Equipment::All>().equipments(),
                                  &Equipment::Information::equipment_class_id, record->equipment_class_id())
                           : nullptr};
}

Hero* wearerOf(Player& player, unsigned equipmentId) {
    for (Hero& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
        for (const unsigned id : {hero.equipped_weapon_id(), hero.equipped_armor_id(), hero.equipped_accessory_id()})
            if (id == equipmentId) return &hero;
    return nullptr;
}

/// Recalculates the attributes of a piece of equipment. Adds each change to `result` and returns the differences.
template <class Result>
Modifier renew(const Tables& tables, const Piece& piece, Result& result) {
    const Modifier before = piece.record->modifier(), after = modifierOf(tables, *piece.record, *piece.row);
    *piece.record->mutable_modifier() = after;
    for (const Attribute& each : kAttributes) {
        if ((before.*each.value)() == (after.*each.value)()) continue;
        auto& change = *result.add_modifier_changes();
        change.set_type(each.type);
        change.set_from(unsigned((before.*each.value)()));
        change.set_to(unsigned((after.*each.value)()));
    }
    Modifier gain = after;
    add(gain, before, -1);
    return gain;
}

// --- Forge

constexpr unsigned kCapacity = 600;  // seconds; the forge overheats if it would take at least this long to cool down

unsigned configured(const Tables& tables, const char* key) {
    const auto& configs = tables.get<qorv::pb::entity::game::config::ConfigMisc>().configs();
    const auto* const found = find(configs, &std::decay_t<decltype(configs[0])>::key, key);
    return found ? unsigned(std::atoi(found->value().c_str())) : 0;
}

unsigned heatOf(const CallContext& context) {
    return unsigned(std::max<std::int64_t>(context.state->forge().cools_until() - context.world.now(), 0));
}

ForgeData stateOfForge(const CallContext& context) {
    Forge& forge = *context.state->mutable_forge();
    if (heatOf(context) == 0) forge.set_is_overheating(false);
    ForgeData data;
    data.set_cooldown_seconds(heatOf(context));
    data.set_forge_seconds(kCapacity);
    data.set_is_overheating(forge.is_overheating());
    return data;
}

void getStatus(CallContext& context, const ForgeStatusGetInput&, ForgeStatusGetOutput& output) {
    *output.mutable_data() = stateOfForge(context);
}

void cool(CallContext& context, const ForgeCooldownInput&, ForgeCooldownOutput& output) {
    const unsigned price =
        (heatOf(context) + 59) / 60 * configured(context.world.tables, "Equipment.Forge_CoolDownCostPerMinute");
    if (!takeItems(*context.player, kDiamond, price))
        return context.refuse(output, kNotPossible, "钻石不足 || Not enough diamonds");
    context.state->mutable_forge()->set_cools_until(0);
    *output.mutable_data() = stateOfForge(context);
}

unsigned priceOf(const Tables& tables, const Piece& piece) {
    for (const auto& quality : tables.get<EquipmentUpgradeConsumption::All>().consumptions())
        if (quality.quality() == piece.row->quality() && int(piece.record->level()) < quality.consumptions_size())
            return unsigned(quality.consumptions(int(piece.record->level())).gold_consumption());
    return 0;
}

/// Charges the player for an upgrade. If the price is at least `kWorth` coins and the player has a whetstone, one is
/// used up, and the player pays `kWorth` coins less. The player must still own enough coins for the full price.
bool pay(Player& player, unsigned price) {
    constexpr unsigned kWhetstone = 17044, kWorth = 400;
    if (countItems(player, kCoin) < price) return false;
    const bool isSharpened = price >= kWorth && takeItems(player, kWhetstone, 1);
    return takeItems(player, kCoin, isSharpened ? price - kWorth : price);
}

void enhance(CallContext& context, const EquipmentUpgradeInput& input, EquipmentUpgradeOutput& output) {
    const Tables& tables = context.world.tables;
    Player& player = *context.player;
    const Piece piece = pieceOf(context, input.equipment_info().equipment_id());
    if (!piece) return context.refuse(output, kNotPossible, kNoSuchPiece);
    const unsigned level = piece.record->level();
    const unsigned highest = std::min(configured(tables, "Equipment.MaxLevel"), 3 * player.status().level());
    if (level >= highest) return context.refuse(output, kNotPossible, "等级已满 || Max level reached");
    if (stateOfForge(context).is_overheating())
        return context.refuse(output, kNotPossible, "熔炉过热 || The forge is too hot");
    if (!pay(player, priceOf(tables, piece)))
        return context.refuse(output, kNotPossible, "金币不足 || Not enough coins");

    const unsigned heat = heatOf(context) + configured(tables, "Equipment.Forge_BaseCDSeconds") +
                          (level - 1) * configured(tables, "Equipment.NextLevelTimeIncreaseToCoolDown");
    context.state->mutable_forge()->set_cools_until(context.world.now() + heat);
    context.state->mutable_forge()->set_is_overheating(heat >= kCapacity);

    // About every sixth upgrade raises the equipment by two levels.
    const bool isMasterly = (level + piece.record->equipment_id()) % 6 == 0;
    piece.record->set_level(std::min(level + (isMasterly ? 2 : 1), highest));
    auto& result = *output.mutable_result();
    result.set_level_from(level);
    result.set_level_to(piece.record->level());
    const Modifier gain = renew(tables, piece, result);
    if (const Hero* const wearer = wearerOf(player, piece.record->equipment_id())) {
        Gain& later = *context.state->mutable_forge()->add_gains();
        later.set_hero_id(wearer->hero_id());
        *later.mutable_modifier() = gain;
    }
    *output.mutable_forge() = stateOfForge(context);
}

void refreshFormation(CallContext& context, const FormationRefreshInput&, FormationRefreshOutput&) {
    settleForge(*context.state);
}

// --- Refinement stars

void refine(CallContext& context, const EquipmentRefineInput& input, EquipmentRefineOutput& output) {
    static constexpr unsigned kLevels[] = {0, 30, 60};  // player level required for each star
    const Tables& tables = context.world.tables;
    Player& player = *context.player;
    const Piece piece = pieceOf(context, input.data().equipment_id());
    if (!piece) return context.refuse(output, kNotPossible, kNoSuchPiece);
    const unsigned stars = piece.record->refine_level();
    const auto* const next = starOf(tables, *piece.row, stars + 1);
    if (piece.row->quality() <= common::B || stars >= std::size(kLevels) || !next ||
        player.status().level() < kLevels[stars])
        return context.refuse(output, kNotPossible, "不能精炼 || This can't be refined now");
    if (input.data().applied_points() != next->refine_count() ||
        !takeItems(player, kRefiningTear, next->refine_count()))
        return context.refuse(output, kNotPossible, "精炼之泪不足 || Not enough Refining Tears");

    piece.record->set_refine_level(stars + 1);
    auto& result = *output.mutable_result();
    result.set_refine_level_from(stars);
    result.set_refine_level_to(stars + 1);
    const Modifier gain = renew(tables, piece, result);
    if (Hero* const wearer = wearerOf(player, piece.record->equipment_id())) addModifier(*wearer, gain, 1);
}

}  // namespace

void raiseEquipment(Equipment& piece, const Tables& tables, unsigned level) {
    const auto* const row = find(tables.get<Equipment::All>().equipments(), &Equipment::Information::equipment_class_id,
                                 piece.equipment_class_id());
    piece.set_level(level);
    if (row) *piece.mutable_modifier() = modifierOf(tables, piece, *row);
}

void settleForge(PlayerState& state) {
    for (const Gain& gain : state.forge().gains())
        if (Hero* const hero = findHero(*state.mutable_player(), gain.hero_id()))
            addModifier(*hero, gain.modifier(), 1);
    state.mutable_forge()->clear_gains();
}

void addForge(World& world) {
    world.handleForPlayer<ForgeStatusGetInput, ForgeStatusGetOutput>("UserData/ForgeStatusGet", getStatus);
    world.handleForPlayer<EquipmentUpgradeInput, EquipmentUpgradeOutput>("UserData/EquipmentUpgrade", enhance);
    world.handleForPlayer<ForgeCooldownInput, ForgeCooldownOutput>("UserData/ForgeCooldown", cool);
    world.handleForPlayer<EquipmentRefineInput, EquipmentRefineOutput>("UserData/EquipmentRefine", refine);
    world.handleForPlayer<FormationRefreshInput, FormationRefreshOutput>("UserData/FormationRefresh", refreshFormation);
}

}  // namespace sandbox
