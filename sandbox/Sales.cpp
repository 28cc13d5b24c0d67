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

const Equipment::Information* equipmentRow(const Tables& tables, unsigned equipmentClassId) {
    return find(tables.get<Equipment::All>().equipments(), &Equipment::Information::equipment_class_id,
                equipmentClassId);
}

bool removeFragments(Player& player, unsigned equipmentClassId, unsigned count) {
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
    const auto* const row = equipmentRow(tables, classId);
    if (!row || !removeFragments(*context.player, classId, row->fragment_count()))
        return context.fail(output, kInvalidRequest, "碎片不足 || Not enough fragments");
    auto& loot = *output.mutable_data()->mutable_item();
    loot.set_looted_type(qorv::pb::entity::common::EQUIPMENT);
    loot.set_quantity(1);
    loot.set_item_class_id(classId);
    loot.set_item_id(giveEquipment(*context.player, tables, classId).equipment_id());
}

void assembleSkill(CallContext& context, const SkillSynthesisInput& input, SkillSynthesisOutput& output) {
    const Tables& tables = context.world.tables;
    const unsigned classId = input.skill_info().skill_class_id();
    const auto* const row = find(tables.get<Skill::All>().skills(), &Skill::Information::skill_class_id, classId);
    if (!row || !removeSkillFragments(*context.player, classId, row->fragment_count()))
        return context.fail(output, kInvalidRequest, "碎片不足 || Not enough fragments");
    auto& loot = *output.mutable_data()->mutable_item();
    loot.set_looted_type(qorv::pb::entity::common::SKILL);
    loot.set_quantity(1);
    loot.set_item_class_id(classId);
    loot.set_item_id(giveSkill(*context.player, tables, classId).skill_id());
}

/// Takes `count` items or fragments of this class from the player. Returns the selling price of one, or 0 if they can't
/// be sold.
unsigned removeForSale(Player& player, const Tables& tables, unsigned classId, unsigned count) {
    if (const auto* const row = find(tables.get<Item::All>().items(), &Item::Information::item_class_id, classId))
        return row->sell_price() != 0 && removeItems(player, classId, count) ? row->sell_price() : 0;
    if (const auto* const row = equipmentRow(tables, classId))
        return removeFragments(player, classId, count) ? row->fragment_sell_price() : 0;
    if (const auto* const row = find(tables.get<Skill::All>().skills(), &Skill::Information::skill_class_id, classId))
        return removeSkillFragments(player, classId, count) ? row->fragment_sell_price() : 0;
    return 0;
}

void sellItems(CallContext& context, const ItemSellInput& input, ItemSellOutput& output) {
    const unsigned count = input.data().item_count();
    const unsigned price =
        count == 0 ? 0 : removeForSale(*context.player, context.world.tables, input.data().item_class_id(), count);
    if (price == 0) return context.fail(output, kInvalidRequest, "不能出售 || This can't be sold");
    giveItems(*context.player, kCoin, price * count);
    output.mutable_result()->set_coin(price * count);
}

/// Returns the selling price. The client displays a price that it computes itself, so this formula must match the
/// client's, including the rounding.
unsigned sellPriceOf(const Equipment& piece, const Equipment::Information& row) {
    float price = 4000.0f * (1.0f + 0.02f * float(piece.level()));
    price *= 1.0f + 4.0f * float(int(row.quality()) - 1);
    price *= 1.0f + 0.05f * float(piece.refine_level());
    price *= 1.0f + 0.05f * float(3 - int(row.category()));
    price *= row.suit_class_id() != 0 ? 1.1f : 1.0f;
    return unsigned(price);
}

bool isWornInFormation(Player& player, unsigned equipmentId) {
    const auto& queue = player.formation().queue();
    return std::any_of(queue.begin(), queue.end(), [&](unsigned heroId) {
        const Hero* const hero = findHero(player, heroId);
        return hero && (hero->equipped_weapon_id() == equipmentId || hero->equipped_armor_id() == equipmentId ||
                        hero->equipped_accessory_id() == equipmentId);
    });
}

void sellEquipment(CallContext& context, const EquipmentSellInput& input, EquipmentSellOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    unsigned coins = 0;
    for (const unsigned id : input.data().equipment_ids()) {
        const Equipment* const piece = findEquipment(player, id);
        const auto* const row = piece ? equipmentRow(tables, piece->equipment_class_id()) : nullptr;
        if (!row || isWornInFormation(player, id))
            return context.fail(output, kInvalidRequest, "不能出售这件装备 || This item can't be sold");
        coins += sellPriceOf(*piece, *row);
        removeEquipment(player, tables, id);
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
