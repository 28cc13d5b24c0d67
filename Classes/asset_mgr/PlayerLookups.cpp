// Implements the table functions that depend on the player: prices that rise with each purchase on the same day, the
// maximum hero level, and unlocked features.
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "asset_mgr/FeatureManager.h"
#include "asset_mgr/MiscConfig.h"
#include "asset_mgr/Ranges.h"
#include "asset_mgr/ShopTables.h"
#include "user_data/PlayerData.h"

namespace qorv::asset_mgr {
namespace {
const pb::entity::game::user_data::Player_Status& playerStatus() { return user_data::PlayerData::instance().status(); }
}  // namespace

// The player restores energy with Holy Wine (`holy_water` in the player's status), and morale with war drums.

std::uint32_t MiscConfig::diamondForEnergyRecovery() const {
    return ratioForRecoveryTimes(playerStatus().holy_water_consumed_times()) *
           ShopItemInfoManager::instance()->diamondForClassId(kEnergyRecovery);
}

std::uint32_t MiscConfig::diamondForMoraleRecovery() const {
    const auto* range = findRange(message().morale_reset_fee_config(), playerStatus().drum_consumed_times());
    return (range ? range->fee() : 1) * ShopItemInfoManager::instance()->diamondForClassId(kMoraleRecovery);
}

std::pair<std::uint32_t, std::uint32_t> MiscConfig::goldExchangeRate() const {
    const std::uint32_t nextExchange = playerStatus().gold_exchange_times() + 1;  // the table counts exchanges from 1
    const auto* range = findRange(message().gold_exchange_rate_config(), nextExchange);
    return range ? std::pair(range->diamond(), range->gold()) : std::pair(0u, 0u);
}

std::uint32_t MiscConfig::availableMaxHeroLevel() const {
    return std::min(maxHeroLevel(), playerStatus().level() * message().player_hero_level_factor());
}

bool FeatureManager::isEnabled(int feature) const { return playerStatus().level() >= levelForEnableFeature(feature); }

}  // namespace qorv::asset_mgr
