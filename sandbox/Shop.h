// What things cost, and how they are bought one by one.
#pragma once
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "sandbox/Possessions.h"

namespace sandbox {

class PlayerState;

inline constexpr unsigned kHolyWine = 17007, kDrum = 17008, kChallengeToken = 17009, kSweepToken = 17042;

/// In the item's own currency; 0 for what is not for sale.
unsigned priceOf(const Tables& tables, unsigned itemClassId);

/// The row that holds for what has been done so many times; null beyond the table.
template <class Ranges>
auto* rangeFor(const Ranges& ranges, unsigned times) {
    const auto found = std::find_if(ranges.begin(), ranges.end(),
                                    [&](const auto& row) { return row.from() <= times && times <= row.to(); });
    return found == ranges.end() ? nullptr : &*found;
}

/// How much wine and how many drums a day the player's VIP level allows. After anything that changes it.
void renewDailyLimits(Player& player, const Tables& tables);
/// What the shop limits can be bought again, but for packs: those are for once.
void renewStock(PlayerState& state, const Tables& tables);
/// Wine gives energy, and drums give morale, some times a day; a token gives one more challenge. False, and nothing
/// happens, beyond that, and for other things.
bool recoverBy(Player& player, const Tables& tables, unsigned itemClassId, unsigned count);

}  // namespace sandbox
