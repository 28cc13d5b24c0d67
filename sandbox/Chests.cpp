// The use of items: treasure chests, each with a key of its kind, and what gives strength back.
#include "Contract/Game/UserData/ItemUseInput.pb.h"
#include "Contract/Game/UserData/ItemUseOutput.pb.h"
#include "sandbox/Shop.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::user_data;
using qorv::pb::entity::game::user_data::Item;

namespace {

constexpr unsigned kGoldenChest = 17014, kWoodenChest = 17017;
constexpr unsigned kGoldenKey = 17010;  // the other kinds follow in the order of their chests

void drink(const Session& session, unsigned itemClassId, unsigned count, ItemUseOutput& output) {
    if (!takeItems(*session.player, itemClassId, count) ||
        !recoverBy(*session.player, session.world.tables, itemClassId, count))
        session.refuse(output, kNotPossible, "今天不能再用了 || No more of it today");
}

void useItem(Session& session, const ItemUseInput& input, ItemUseOutput& output) {
    const unsigned chest = input.data().item_class_no(), count = std::max(input.data().count(), 1u);
    if (chest == kHolyWine || chest == kDrum) return drink(session, chest, count, output);
    if (chest < kGoldenChest || chest > kWoodenChest) return;
    if (!takeItems(*session.player, chest, count) ||
        !takeItems(*session.player, kGoldenKey + (chest - kGoldenChest), count))
        return session.refuse(output, kNotPossible, "宝箱或钥匙不足 || Not enough chests or keys");
    const auto* const row =
        find(session.world.tables.get<Item::All>().items(), &Item::Information::item_class_id, chest);
    if (!row) return;
    for (const auto& reward : row->rewards()) {
        auto& received = *output.mutable_data()->add_items();
        received = reward;
        received.set_quantity(reward.quantity() * count);
        give(*session.player, session.world.tables, received);
    }
}

}  // namespace

void addChests(World& world) { world.handleForPlayer<ItemUseInput, ItemUseOutput>("UserData/ItemUse", useItem); }

}  // namespace sandbox
