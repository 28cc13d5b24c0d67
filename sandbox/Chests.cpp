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

constexpr unsigned kGoldenChest = 17014, kWoodenChest = 17017;
constexpr unsigned kGoldenKey = 17010;  // the next IDs are the keys for the other chests
// Item class whose `rewards` are the possible random finds in a golden chest. The next IDs list the finds for the other
// chests.
constexpr unsigned kGoldenList = 17102;
constexpr const char* kTooFew = "物品不足 || Not enough of this item";

bool isChest(unsigned itemClassId) { return kGoldenChest <= itemClassId && itemClassId <= kWoodenChest; }

const Item::Information* rowOf(const CallContext& context, unsigned itemClassId) {
    return find(context.world.tables.get<Item::All>().items(), &Item::Information::item_class_id, itemClassId);
}

/// Adds random finds to the contents of the chests, at most one for each chest. Finds near the end of the list are more
/// common.
void addFinds(const CallContext& context, unsigned chest, unsigned count,
              google::protobuf::RepeatedPtrField<Looted>& held) {
    constexpr double kFull = 60;  // percentage of chests that contain a random find
    const auto* const list = rowOf(context, kGoldenList + (chest - kGoldenChest));
    for (unsigned one = 0; list && one < count; ++one) {
        const double luck = double(context.world.rollPercent()) / kFull;
        if (luck < 1) addUp(held, list->rewards(int(std::sqrt(luck) * double(list->rewards_size()))));
    }
}

unsigned keyOf(unsigned chest) { return kGoldenKey + (chest - kGoldenChest); }

std::string keyIsMissing(const CallContext& context, unsigned chest) {
    const auto* const key = rowOf(context, keyOf(chest));
    const std::string name = key ? key->name() : "";
    return context.world.text(name + "不足，可以在商店购买 || You need a " + name +
                              " for each chest. The shop sells them");
}

/// Opens `count` items of this class: takes them from the player and gives the player their contents.
template <class Output>
void unpack(const CallContext& context, const Item::Information& row, unsigned count, Output& output) {
    Player& player = *context.player;
    if (!takeItems(player, row.item_class_id(), count)) return context.refuse(output, kNotPossible, kTooFew);
    if (isChest(row.item_class_id()) && !takeItems(player, keyOf(row.item_class_id()), count))
        return context.refuse(output, kSomethingMissing, keyIsMissing(context, row.item_class_id()).c_str());
    auto& received = *output.mutable_data()->mutable_items();
    if (isChest(row.item_class_id())) addFinds(context, row.item_class_id(), count, received);
    for (Looted reward : row.rewards()) {
        reward.set_quantity(reward.quantity() * count);
        addUp(received, reward);
    }
    for (Looted& thing : received) thing = give(player, context.world.tables, thing);
}

void recover(const CallContext& context, unsigned itemClassId, unsigned count, ItemUseOutput& output) {
    if (!takeItems(*context.player, itemClassId, count)) return context.refuse(output, kNotPossible, kTooFew);
    if (!recoverBy(*context.player, context.world.tables, itemClassId, count))
        return context.refuse(output, kSomethingMissing, "今天不能再用了 || Daily limit reached");
    const char* const word = itemClassId == kHolyWine ? "体力恢复了。 || Energy restored."
                             : itemClassId == kDrum   ? "士气恢复了。 || Morale restored."
                                                      : "挑战次数增加了。 || Arena challenges added.";
    output.mutable_data()->add_result(context.world.text(word));
}

void useItem(CallContext& context, const ItemUseInput& input, ItemUseOutput& output) {
    const unsigned itemClassId = input.data().item_class_no(), count = std::max(input.data().count(), 1u);
    if (itemClassId == kHolyWine || itemClassId == kDrum || itemClassId == kChallengeToken)
        return recover(context, itemClassId, count, output);
    const auto* const row = rowOf(context, itemClassId);
    if (row && (isChest(itemClassId) || row->item_type() == Item::Consumables)) unpack(context, *row, count, output);
}

}  // namespace

void openOwnPack(const CallContext& context, unsigned itemClassId, PackageOpenOutput& output) {
    const auto* const row = rowOf(context, itemClassId);
    if (!row || row->item_type() != Item::Pack)
        return context.refuse(output, kNotPossible, "没有这份礼物 || Gift not found");
    unpack(context, *row, 1, output);
}

void addChests(World& world) { world.handleForPlayer<ItemUseInput, ItemUseOutput>("UserData/ItemUse", useItem); }

}  // namespace sandbox
