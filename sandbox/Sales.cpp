// Sells items, equipment and fragments, and assembles equipment and skills from fragments.
#include "Contract/Game/UserData/EquipmentSellInput.pb.h"
#include "Contract/Game/UserData/EquipmentSellOutput.pb.h"
#include "Contract/Game/UserData/EquipmentSynthesisInput.pb.h"
#include "Contract/Game/UserData/EquipmentSynthesisOutput.pb.h"
#include "Contract/Game/UserData/ItemSellInput.pb.h"
#include "Contract/Game/UserData/ItemSellOutput.pb.h"
#include "Contract/Game/UserData/SkillSynthesisInput.pb.h"
#include "Contract/Game/UserData/SkillSynthesisOutput.pb.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::user_data;
using namespace qorv::pb::entity::game::user_data;

namespace {

bool removeEquipmentFragments(Player& player, unsigned equipmentClassId, unsigned count) {
    auto& stacks = *player.mutable_storage()->mutable_storage_equip_fragment()->mutable_equip_fragments();
    return removeFromStack(stacks, &EquipFragment::equipment_class_id, equipmentClassId, count);
}
bool removeSkillFragments(Player& player, unsigned skillClassId, unsigned count) {
    auto& stacks = *player.mutable_storage()->mutable_storage_skill_fragment()->mutable_skill_fragments();
    return removeFromStack(stacks, &SkillFragment::skill_class_id, skillClassId, count);
}

void assembleEquipment(CallContext& context, const EquipmentSynthesisInput& input, EquipmentSynthesisOutput& output) {
    const Tables& tables = context.world.tables;
    const unsigned classId = input.equipment_info().equipment_class_id();
    const auto* const row = findEquipmentRow(tables, classId);
    const bool hadFragments = row && removeEquipmentFragments(*context.player, classId, row->fragment_count());
    if (!hadFragments) return context.fail(output, kInvalidRequest, "碎片不足 || Not enough fragments");
    const auto equipment = createReward(qorv::pb::entity::common::EQUIPMENT, classId, 1);
    *output.mutable_data()->mutable_item() = giveReward(*context.player, tables, equipment);
}

void assembleSkill(CallContext& context, const SkillSynthesisInput& input, SkillSynthesisOutput& output) {
    const Tables& tables = context.world.tables;
    const unsigned classId = input.skill_info().skill_class_id();
    const auto* const row = find(tables.get<Skill::All>().skills(), &Skill::Information::skill_class_id, classId);
    const bool hadFragments = row && removeSkillFragments(*context.player, classId, row->fragment_count());
    if (!hadFragments) return context.fail(output, kInvalidRequest, "碎片不足 || Not enough fragments");
    const auto skill = createReward(qorv::pb::entity::common::SKILL, classId, 1);
    *output.mutable_data()->mutable_item() = giveReward(*context.player, tables, skill);
}

/// Returns the selling price of an item, an equipment fragment or a skill fragment. Returns 0 if it can't be sold.
unsigned sellPriceOf(const Tables& tables, unsigned classId) {
    if (const auto* const row = find(tables.get<Item::All>().items(), &Item::Information::item_class_id, classId))
        return row->sell_price();
    if (const auto* const row = findEquipmentRow(tables, classId)) return row->fragment_sell_price();
    if (const auto* const row = find(tables.get<Skill::All>().skills(), &Skill::Information::skill_class_id, classId))
        return row->fragment_sell_price();
    return 0;
}

/// Removes items, equipment fragments or skill fragments, depending on the class ID. Returns false if the player has
/// fewer than `count`.
bool removeItemsOrFragments(Player& player, const Tables& tables, unsigned classId, unsigned count) {
    const bool isItem = find(tables.get<Item::All>().items(), &Item::Information::item_class_id, classId) != nullptr;
    if (isItem) return removeItems(player, classId, count);
    const bool isEquipment = findEquipmentRow(tables, classId) != nullptr;
    return isEquipment ? removeEquipmentFragments(player, classId, count)
                       : removeSkillFragments(player, classId, count);
}

void sellItems(CallContext& context, const ItemSellInput& input, ItemSellOutput& output) {
    const unsigned classId = input.data().item_class_id(), count = input.data().item_count();
    const unsigned price = sellPriceOf(context.world.tables, classId);
    const bool canSell = price != 0 && count != 0;
    const bool wereRemoved = canSell && removeItemsOrFragments(*context.player, context.world.tables, classId, count);
    if (!wereRemoved) return context.fail(output, kInvalidRequest, "不能出售 || This can't be sold");
    giveItems(*context.player, kCoin, price * count);
    output.mutable_result()->set_coin(price * count);
}

/// Returns the selling price. Must match the client's formula, including the rounding, because the client computes the
/// displayed price itself.
unsigned sellPriceOf(const Equipment& equipment, const Equipment::Information& row) {
    const int qualitiesAboveLowest = int(row.quality()) - 1;
    const int categoryBonus = 3 - int(row.category());  // weapons are worth more than armour and accessories
    float price = 4000.0f * (1.0f + 0.02f * float(equipment.level()));
    price *= 1.0f + 4.0f * float(qualitiesAboveLowest);
    price *= 1.0f + 0.05f * float(equipment.refine_level());
    price *= 1.0f + 0.05f * float(categoryBonus);
    price *= row.suit_class_id() != 0 ? 1.1f : 1.0f;
    return unsigned(price);
}

bool isWornInFormation(Player& player, unsigned equipmentId) {
    const auto& formation = player.formation().queue();
    return std::any_of(formation.begin(), formation.end(), [&](unsigned heroId) {
        const Hero* const hero = findHero(player, heroId);
        return hero && (hero->equipped_weapon_id() == equipmentId || hero->equipped_armor_id() == equipmentId ||
                        hero->equipped_accessory_id() == equipmentId);
    });
}

void sellEquipment(CallContext& context, const EquipmentSellInput& input, EquipmentSellOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    unsigned coins = 0;
    for (const unsigned equipmentId : input.data().equipment_ids()) {
        const Equipment* const equipment = findEquipment(player, equipmentId);
        const auto* const row = equipment ? findEquipmentRow(tables, equipment->equipment_class_id()) : nullptr;
        // If one piece can't be sold, `fail()` restores the pieces removed so far.
        if (!row || isWornInFormation(player, equipmentId))
            return context.fail(output, kInvalidRequest, "不能出售这件装备 || This item can't be sold");
        coins += sellPriceOf(*equipment, *row);
        removeEquipment(player, tables, equipmentId);
    }
    giveItems(player, kCoin, coins);
    output.mutable_result()->set_coin(coins);
}

}  // namespace

void registerSalesHandlers(World& world) {
    world.registerPlayerHandler<EquipmentSynthesisInput, EquipmentSynthesisOutput>("UserData/EquipmentSynthesis",
                                                                                   assembleEquipment);
    world.registerPlayerHandler<SkillSynthesisInput, SkillSynthesisOutput>("UserData/SkillSynthesis", assembleSkill);
    world.registerPlayerHandler<ItemSellInput, ItemSellOutput>("UserData/ItemSell", sellItems);
    world.registerPlayerHandler<EquipmentSellInput, EquipmentSellOutput>("UserData/EquipmentSell", sellEquipment);
}

}  // namespace sandbox
