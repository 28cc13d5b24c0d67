// The state of the daily gifts and the markets, as shown in the activity hub.
#pragma once
#include "Entity/Game/Activity/ActivityRefreshData.pb.h"
#include "Entity/Game/MarketData/Market.pb.h"
#include "sandbox/World.h"

namespace sandbox {

qorv::pb::entity::game::activity::HolyWineDrinkActivity holyWineActivity(const CallContext& context);
qorv::pb::entity::game::activity::SoulSacrificeActivity sacrificeActivity(const CallContext& context);
qorv::pb::entity::game::activity::GoldenAppleActivity goldenAppleActivity(const CallContext& context);
/// Returns the state of a market for the activity hub. `marketType` is a `MarketType`.
qorv::pb::entity::game::activity::MarketActivity marketActivity(const CallContext& context, int marketType);
/// Returns a market with its current goods. `marketType` is a `MarketType`.
qorv::pb::entity::game::market_data::Market marketFor(const CallContext& context, int marketType);
/// Whether the wandering merchant is present. He stays for a few minutes and returns after a break.
bool isMerchantHere(const CallContext& context);

}  // namespace sandbox
