// Opens and uses items: packs, treasure chests (which need a matching key), and items that restore energy, morale or
// arena challenges.
#include <cmath>

#include "Contract/Game/UserData/ItemUseInput.pb.h"
#include "Contract/Game/UserData/ItemUseOutput.pb.h"
#include "Contract/Game/UserData/PackageOpenOutput.pb.h"
#include "sandbox/Shop.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::user_data;
using qorv::pb::entity::common::Looted;
using qorv::pb::entity::game::user_data::Item;

namespace {

// The four types of chests have consecutive class IDs. So do their keys, in the same order.
constexpr unsigned kGoldenChest = 17014, kWoodenChest = 17017;
constexpr unsigned kGoldenKey = 17010;
// Item class whose `rewards` are the possible random drops of a golden chest. The next three IDs are for the other
// types of chests.
constexpr unsigned kGoldenChestFinds = 17102;
constexpr const char* kNotEnoughItems = "物品不足 || Not enough of this item";

bool isChest(unsigned itemClassId) { return kGoldenChest <= itemClassId && itemClassId <= kWoodenChest; }

const Item::Information* itemRow(const CallContext& context, unsigned itemClassId) {
    return find(context.world.tables.get<Item::All>().items(), &Item::Information::item_class_id, itemClassId);
}

/// Adds random drops to the contents of `chestCount` chests, at most one per chest. Rewards that are listed later in
/// the table are more common.
void addRandomFinds(const CallContext& context, unsigned chestClassId, unsigned chestCount,
                    google::protobuf::RepeatedPtrField<Looted>& contents) {
    constexpr double kFindPercent = 60;  // drop chance per chest
    const unsigned chestType = chestClassId - kGoldenChest;
    const auto* const findsRow = itemRow(context, kGoldenChestFinds + chestType);
    if (!findsRow) return;
    for (unsigned i = 0; i < chestCount; ++i) {
        const double roll = double(context.world.rollPercent()) / kFindPercent;
        const bool hasFind = roll < 1;
        if (!hasFind) continue;
        const int findIndex = int(std::sqrt(roll) * double(findsRow->rewards_size()));
        mergeReward(contents, findsRow->rewards(findIndex));
    }
}

unsigned keyForChest(unsigned chestClassId) {
    const unsigned chestType = chestClassId - kGoldenChest;
    return kGoldenKey + chestType;
}

std::string missingKeyText(const CallContext& context, unsigned chestClassId) {
    const auto* const keyRow = itemRow(context, keyForChest(chestClassId));
    const std::string name = keyRow ? keyRow->name() : "";
    return context.world.localize(name + "不足，可以在商店购买 || You need a " + name +
                                  " for each chest. The shop sells them");
}

/// Opens `count` items of this class: removes them and gives the player their contents.
template <class Output>
void openItems(const CallContext& context, const Item::Information& row, unsigned count, Output& output) {
    Player& player = *context.player;
    const unsigned itemClassId = row.item_class_id();
    const bool hadItems = removeItems(player, itemClassId, count);
    if (!hadItems) return context.fail(output, kInvalidRequest, kNotEnoughItems);
    if (isChest(itemClassId)) {
        const bool hadKeys = removeItems(player, keyForChest(itemClassId), count);
        // `fail()` undoes all changes, so the player also keeps the chests.
        if (!hadKeys) return context.fail(output, kRequirementNotMet, missingKeyText(context, itemClassId).c_str());
    }
    auto& contents = *output.mutable_data()->mutable_items();
    if (isChest(itemClassId)) addRandomFinds(context, itemClassId, count, contents);
    for (Looted reward : row.rewards()) {
        reward.set_quantity(reward.quantity() * count);
        mergeReward(contents, reward);
    }
    for (Looted& reward : contents) reward = giveReward(player, context.world.tables, reward);
}

void useRecoveryItem(const CallContext& context, unsigned itemClassId, unsigned count, ItemUseOutput& output) {
    const bool hadItems = removeItems(*context.player, itemClassId, count);
    if (!hadItems) return context.fail(output, kInvalidRequest, kNotEnoughItems);
    const bool wereUsed = useRecoveryItems(*context.player, context.world.tables, itemClassId, count);
    if (!wereUsed) {  // `fail()` undoes all changes, so the player keeps the items
        const std::string reason = dailyLimitText(remainingUses(context.player->status(), itemClassId));
        return context.fail(output, kRequirementNotMet, reason.c_str());
    }
    const char* const message = itemClassId == kHolyWine ? "体力恢复了。 || Energy restored."
                                : itemClassId == kDrum   ? "士气恢复了。 || Morale restored."
                                                         : "挑战次数增加了。 || Arena challenges added.";
    output.mutable_data()->add_result(context.world.localize(message));
}

void useItem(CallContext& context, const ItemUseInput& input, ItemUseOutput& output) {
    const unsigned itemClassId = input.data().item_class_no(), count = std::max(input.data().count(), 1u);
    if (itemClassId == kHolyWine || itemClassId == kDrum || itemClassId == kChallengeToken)
        return useRecoveryItem(context, itemClassId, count, output);
    const auto* const row = itemRow(context, itemClassId);
    // Using any other item has no effect.
    if (row && (isChest(itemClassId) || row->item_type() == Item::Consumables)) openItems(context, *row, count, output);
}

}  // namespace

void openPackItem(const CallContext& context, unsigned itemClassId, PackageOpenOutput& output) {
    const auto* const row = itemRow(context, itemClassId);
    if (!row || row->item_type() != Item::Pack)
        return context.fail(output, kInvalidRequest, "没有这份礼物 || Gift not found");
    openItems(context, *row, 1, output);
}

void registerChestsHandlers(World& world) {
    world.registerPlayerHandler<ItemUseInput, ItemUseOutput>("UserData/ItemUse", useItem);
}

}  // namespace sandbox
