// The state of the daily gifts and the markets, as shown in the activity hub.
#pragma once
#include "Entity/Game/Activity/ActivityRefreshData.pb.h"
#include "Entity/Game/MarketData/Market.pb.h"
#include "sandbox/World.h"

namespace sandbox {

qorv::pb::entity::game::activity::HolyWineDrinkActivity holyWineOf(const Session& session);
qorv::pb::entity::game::activity::SoulSacrificeActivity sacrificeOf(const Session& session);
qorv::pb::entity::game::activity::GoldenAppleActivity goldenAppleOf(const Session& session);
/// Returns the state of a market for the activity hub. `marketType` is a `MarketType`.
qorv::pb::entity::game::activity::MarketActivity marketActivityOf(const Session& session, int marketType);
/// Returns a market with its current goods. `marketType` is a `MarketType`.
qorv::pb::entity::game::market_data::Market marketFor(const Session& session, int marketType);
/// Whether the wandering merchant is present. He stays for a few minutes, and returns after a break.
bool isMerchantHere(const Session& session);

}  // namespace sandbox
