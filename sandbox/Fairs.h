// What the activity list tells of the gifts and the markets.
#pragma once
#include "Entity/Game/Activity/ActivityRefreshData.pb.h"
#include "sandbox/World.h"

namespace sandbox {

qorv::pb::entity::game::activity::HolyWineDrinkActivity holyWineOf(const Session& session);
qorv::pb::entity::game::activity::SoulSacrificeActivity sacrificeOf(const Session& session);
/// By a MarketType.
qorv::pb::entity::game::activity::MarketActivity marketActivityOf(const Session& session, int marketType);
/// The wandering merchant stays for minutes, and comes back after a while.
bool isMerchantHere(const Session& session);

}  // namespace sandbox
