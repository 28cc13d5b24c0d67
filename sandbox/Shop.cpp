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

/// Returns the price factor for an item that the player buys and uses immediately. It increases with each use on the
/// same day.
unsigned immediateUsePriceFactor(const Player::Status& status, const Tables& tables, unsigned itemClassId) {
    const auto& config = tables.get<ConfigMisc>();
    // The protocol calls holy wine "holy water".
    const auto* const row =
        itemClassId == kHolyWine ? findRange(config.energy_reset_fee_config(), status.holy_water_consumed_times())
        : itemClassId == kDrum   ? findRange(config.morale_reset_fee_config(), status.drum_consumed_times())
                                 : nullptr;
    return row ? row->fee() : 1;
}

/// Returns the player's purchase counter for a limited item.
PurchaseCount& findOrAddPurchaseCount(PlayerState& state, unsigned itemClassId) {
    if (PurchaseCount* const existingCount =
            find(*state.mutable_purchase_counts(), &PurchaseCount::item_class_id, itemClassId))
        return *existingCount;
    PurchaseCount& newCount = *state.add_purchase_counts();
    newCount.set_item_class_id(itemClassId);
    return newCount;
}

/// Returns `limit - used`, but at least 0.
unsigned remainingOf(unsigned limit, unsigned used) { return limit - std::min(limit, used); }

bool isPack(const ShopItem::Information& row) { return row.shop_item_type() == qorv::pb::entity::common::Pack; }

void purchaseItem(CallContext& context, const PurchaseInput& input, PurchaseOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    const unsigned itemClassId = input.data().item_class_id(), count = input.data().count();
    const auto* const row =
        find(tables.get<ShopItem::All>().items(), &ShopItem::Information::item_class_id, itemClassId);
    if (!row || count == 0) return context.fail(output, kInvalidRequest, "没有这件商品 || This isn't for sale");
    if (row->limited_buy_times() != 0) {
        PurchaseCount& purchaseCount = findOrAddPurchaseCount(*context.playerState, itemClassId);
        const unsigned remainingCount = remainingOf(row->limited_buy_times(), purchaseCount.count());
        if (count > remainingCount) {
            const std::string reason = isPack(*row) ? "你已经买过了 || Already bought" : dailyLimitText(remainingCount);
            return context.fail(output, kRequirementNotMet, reason.c_str());
        }
        purchaseCount.set_count(purchaseCount.count() + count);  // `fail()` undoes this if the player can't pay
    }

    const bool isUsedImmediately = input.data().instant_consume();
    const unsigned priceFactor = isUsedImmediately ? immediateUsePriceFactor(player.status(), tables, itemClassId) : 1;
    const std::uint64_t totalPrice = std::uint64_t(priceOf(tables, itemClassId)) * priceFactor * count;
    const unsigned currencyItem = row->currency_type() == qorv::pb::entity::common::COIN ? kCoin : kDiamond;
    const bool hasPaid = removeItems(player, currencyItem, totalPrice);
    if (!hasPaid) return context.fail(output, kRequirementNotMet, "钱不够 || You can't afford this");
    if (!isUsedImmediately) return giveItems(player, itemClassId, count);
    const bool wereUsed = useRecoveryItems(player, tables, itemClassId, count);
    if (!wereUsed) {
        const std::string reason = dailyLimitText(remainingUses(player.status(), itemClassId));
        context.fail(output, kRequirementNotMet, reason.c_str());
    }
}

}  // namespace

unsigned priceOf(const Tables& tables, unsigned itemClassId) {
    const auto* const row =
        find(tables.get<ShopItem::All>().items(), &ShopItem::Information::item_class_id, itemClassId);
    if (!row) return 0;
    return row->is_on_sale() ? row->on_sale_price() : row->price();
}

void updateDailyUseLimits(Player& player, const Tables& tables) {
    using qorv::pb::entity::game::user_data::VIP;
    auto& status = *player.mutable_status();
    const auto* const row = find(tables.get<VIP::All>().vip_list(), &VIP::Information::vip_level, status.vip_level());
    if (!row) return;
    // The column names are misleading: `eatdumplings_limited` is the limit for holy wine, and `alterwine_limited` the
    // one for drums.
    status.set_holy_water_max_times(row->eatdumplings_limited());
    status.set_drum_max_times(row->alterwine_limited());
}

void resetPurchaseLimits(PlayerState& state, const Tables& tables) {
    eraseIf(*state.mutable_purchase_counts(), [&](const PurchaseCount& purchaseCount) {
        const auto* const row = find(tables.get<ShopItem::All>().items(), &ShopItem::Information::item_class_id,
                                     purchaseCount.item_class_id());
        const bool isPermanentLimit = row && isPack(*row);
        return !isPermanentLimit;
    });
}

std::string dailyLimitText(unsigned remainingCount) {
    if (remainingCount == 0) return "已达到今日上限 || Daily limit reached";
    const std::string count = std::to_string(remainingCount);
    return "今日上限还剩 " + count + " 个 || Only " + count + " left today";
}

unsigned remainingUses(const Player::Status& status, unsigned itemClassId) {
    if (itemClassId == kHolyWine) return remainingOf(status.holy_water_max_times(), status.holy_water_consumed_times());
    if (itemClassId == kDrum) return remainingOf(status.drum_max_times(), status.drum_consumed_times());
    return 0;
}

bool useRecoveryItems(Player& player, const Tables& tables, unsigned itemClassId, unsigned count) {
    auto& status = *player.mutable_status();
    if (itemClassId == kHolyWine) {  // the protocol calls it "holy water", the configuration "AlterWine"
        if (count > remainingUses(status, itemClassId)) return false;
        status.set_energy(status.energy() + count * configValue(tables, "Prop.AlterWine_RestorePoint"));
        status.set_holy_water_consumed_times(status.holy_water_consumed_times() + count);
        return true;
    }
    if (itemClassId == kDrum) {
        if (count > remainingUses(status, itemClassId)) return false;
        status.set_morale(status.morale() + count * configValue(tables, "Prop.Drum_RestorePoint"));
        status.set_drum_consumed_times(status.drum_consumed_times() + count);
        return true;
    }
    if (itemClassId != kChallengeToken) return false;
    status.set_arena_left_challenge_times(status.arena_left_challenge_times() + count);
    return true;
}

void registerShopHandlers(World& world) {
    world.registerPlayerHandler<PurchaseInput, PurchaseOutput>("UserData/Purchase", purchaseItem);
}

}  // namespace sandbox
