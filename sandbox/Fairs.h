// What the activity list tells of the gifts and the markets.
#pragma once
#include "Entity/Game/Activity/ActivityRefreshData.pb.h"
#include "Entity/Game/MarketData/Market.pb.h"
#include "sandbox/World.h"

namespace sandbox {

qorv::pb::entity::game::activity::HolyWineDrinkActivity holyWineOf(const Session& session);
qorv::pb::entity::game::activity::SoulSacrificeActivity sacrificeOf(const Session& session);
qorv::pb::entity::game::activity::GoldenAppleActivity goldenAppleOf(const Session& session);
/// By a MarketType.
qorv::pb::entity::game::activity::MarketActivity marketActivityOf(const Session& session, int marketType);
/// Its goods, by a MarketType.
qorv::pb::entity::game::market_data::Market marketFor(const Session& session, int marketType);
/// The wandering merchant stays for minutes, and comes back after a while.
bool isMerchantHere(const Session& session);

}  // namespace sandbox
