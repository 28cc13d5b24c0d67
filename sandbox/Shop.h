// Prices, purchases, and items that can only be used a limited number of times a day.
#pragma once
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "sandbox/Inventory.h"

namespace sandbox {

class PlayerState;

// Item class IDs. In the protocol's field names, holy wine is called "holy water".
inline constexpr unsigned kHolyWine = 17007, kDrum = 17008, kChallengeToken = 17009, kSweepToken = 17042;

/// Returns the current price in the item's currency (coins or diamonds), or 0 if the item isn't for sale.
unsigned priceOf(const Tables& tables, unsigned itemClassId);

/// Returns the table row whose range from `from` to `to` contains `number`, or null if there is none. Used for prices
/// that depend on the number of earlier purchases.
template <class Rows>
auto* findRange(const Rows& rows, unsigned number) {
    const auto it = std::find_if(rows.begin(), rows.end(),
                                 [&](const auto& row) { return row.from() <= number && number <= row.to(); });
    return it == rows.end() ? nullptr : &*it;
}

/// Sets how many times a day the player can use wine and drums. Must be called whenever the player's VIP level changes.
void updateDailyUseLimits(Player& player, const Tables& tables);
/// Resets the player's daily purchase limits in the shop. The limits for packs are never reset.
void resetPurchaseLimits(PlayerState& state, const Tables& tables);
/// Returns the error message for a request that exceeds a daily limit, in Chinese and English.
std::string dailyLimitText(unsigned remainingCount);
/// Returns the number of these items that the player can still use today. Only wine and drums have a daily limit; for
/// other items, the result is 0.
unsigned remainingUses(const Player::Status& status, unsigned itemClassId);
/// Uses recovery items: wine restores energy, drums restore morale, and tokens restore arena challenges. Returns false
/// and does nothing if the items are of another kind, or if `count` exceeds their daily limit.
bool useRecoveryItems(Player& player, const Tables& tables, unsigned itemClassId, unsigned count);

}  // namespace sandbox
