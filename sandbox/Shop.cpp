#include "sandbox/Shop.h"

#include "Contract/Game/ShopData/PurchaseInput.pb.h"
#include "Contract/Game/ShopData/PurchaseOutput.pb.h"
#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "Entity/Game/UserData/VIP.pb.h"
#include "sandbox/World.h"

namespace sandbox {

using qorv::pb::contract::game::shop_data::PurchaseInput;
using qorv::pb::contract::game::shop_data::PurchaseOutput;
using qorv::pb::entity::game::config::ConfigMisc;
using qorv::pb::entity::game::shop_data::ShopItem;

namespace {

unsigned configured(const Tables& tables, const char* key) {
    const auto& configs = tables.get<ConfigMisc>().configs();
    const auto* const found = find(configs, &std::decay_t<decltype(configs[0])>::key, key);
    return found ? unsigned(std::atoi(found->value().c_str())) : 0;
}

/// Returns the price factor for an item that the player buys and uses immediately. It increases with each use on the
/// same day.
unsigned rateOf(const Player::Status& status, const Tables& tables, unsigned itemClassId) {
    const auto& config = tables.get<ConfigMisc>();
    const auto* const row =
        itemClassId == kHolyWine ? rangeFor(config.energy_reset_fee_config(), status.holy_water_consumed_times())
        : itemClassId == kDrum   ? rangeFor(config.morale_reset_fee_config(), status.drum_consumed_times())
                                 : nullptr;
    return row ? row->fee() : 1;
}

/// Returns the record that counts how many of a limited item the player has bought.
Bought& boughtOf(PlayerState& state, unsigned itemClassId) {
    if (Bought* const found = find(*state.mutable_bought(), &Bought::item_class_id, itemClassId)) return *found;
    Bought& added = *state.add_bought();
    added.set_item_class_id(itemClassId);
    return added;
}

bool isPack(const ShopItem::Information& row) { return row.shop_item_type() == qorv::pb::entity::common::Pack; }

void purchase(CallContext& context, const PurchaseInput& input, PurchaseOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    const unsigned itemClassId = input.data().item_class_id(), count = input.data().count();
    const auto* const row =
        find(tables.get<ShopItem::All>().items(), &ShopItem::Information::item_class_id, itemClassId);
    if (!row || count == 0) return context.refuse(output, kNotPossible, "没有这件商品 || This isn't for sale");
    if (row->limited_buy_times() != 0) {
        Bought& bought = boughtOf(*context.state, itemClassId);
        if (bought.count() + std::uint64_t(count) > row->limited_buy_times())
            return context.refuse(
                output, kSomethingMissing,
                isPack(*row) ? "你已经买过了 || Already bought" : "今天不能再买了 || Daily limit reached");
        bought.set_count(bought.count() + count);
    }

    const bool isUsedAtOnce = input.data().instant_consume();
    const unsigned rate = isUsedAtOnce ? rateOf(player.status(), tables, itemClassId) : 1;
    const unsigned currency = row->currency_type() == qorv::pb::entity::common::COIN ? kCoin : kDiamond;
    if (!takeItems(player, currency, std::uint64_t(priceOf(tables, itemClassId)) * rate * count))
        return context.refuse(output, kSomethingMissing, "钱不够 || You can't afford this");
    if (!isUsedAtOnce) return giveItems(player, itemClassId, count);
    if (!recoverBy(player, tables, itemClassId, count))
        context.refuse(output, kSomethingMissing, "今天不能再用了 || Daily limit reached");
}

}  // namespace

unsigned priceOf(const Tables& tables, unsigned itemClassId) {
    const auto* const item =
        find(tables.get<ShopItem::All>().items(), &ShopItem::Information::item_class_id, itemClassId);
    if (!item) return 0;
    return item->is_on_sale() ? item->on_sale_price() : item->price();
}

void renewDailyLimits(Player& player, const Tables& tables) {
    using qorv::pb::entity::game::user_data::VIP;
    auto& status = *player.mutable_status();
    const auto* const row = find(tables.get<VIP::All>().vip_list(), &VIP::Information::vip_level, status.vip_level());
    if (!row) return;
    status.set_holy_water_max_times(row->eatdumplings_limited());
    status.set_drum_max_times(row->alterwine_limited());
}

void renewStock(PlayerState& state, const Tables& tables) {
    eraseIf(*state.mutable_bought(), [&](const Bought& bought) {
        const auto* const row =
            find(tables.get<ShopItem::All>().items(), &ShopItem::Information::item_class_id, bought.item_class_id());
        return !row || !isPack(*row);
    });
}

bool recoverBy(Player& player, const Tables& tables, unsigned itemClassId, unsigned count) {
    auto& status = *player.mutable_status();
    if (itemClassId == kHolyWine && status.holy_water_consumed_times() + count <= status.holy_water_max_times()) {
        status.set_energy(status.energy() + count * configured(tables, "Prop.AlterWine_RestorePoint"));
        status.set_holy_water_consumed_times(status.holy_water_consumed_times() + count);
        return true;
    }
    if (itemClassId == kDrum && status.drum_consumed_times() + count <= status.drum_max_times()) {
        status.set_morale(status.morale() + count * configured(tables, "Prop.Drum_RestorePoint"));
        status.set_drum_consumed_times(status.drum_consumed_times() + count);
        return true;
    }
    if (itemClassId != kChallengeToken) return false;
    status.set_arena_left_challenge_times(status.arena_left_challenge_times() + count);
    return true;
}

void addShop(World& world) { world.handleForPlayer<PurchaseInput, PurchaseOutput>("UserData/Purchase", purchase); }

}  // namespace sandbox
