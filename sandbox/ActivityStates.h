// The state of activities (limited-time events) and markets, as shown in the activity hub.
#pragma once
#include "Entity/Game/Activity/ActivityRefreshData.pb.h"
#include "Entity/Game/MarketData/Market.pb.h"
#include "sandbox/World.h"

namespace sandbox {

qorv::pb::entity::game::activity::HolyWineDrinkActivity createHolyWineActivity(const CallContext& context);
qorv::pb::entity::game::activity::SoulSacrificeActivity createSacrificeActivity(const CallContext& context);
qorv::pb::entity::game::activity::GoldenAppleActivity createGoldenAppleActivity(const CallContext& context);
/// Returns the state of a market for the activity hub. `marketType` is a `MarketType`.
qorv::pb::entity::game::activity::MarketActivity createMarketActivity(const CallContext& context, int marketType);
/// Returns a market with its current products. `marketType` is a `MarketType`.
qorv::pb::entity::game::market_data::Market createMarket(const CallContext& context, int marketType);
/// Returns whether the wandering merchant is present. He stays for a few minutes, then leaves for a while. Starts his
/// next visit if it is due.
bool updateMerchantVisit(const CallContext& context);

}  // namespace sandbox
