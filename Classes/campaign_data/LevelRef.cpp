#include "campaign_data/LevelRef.h"

#include <algorithm>

#include "Entity/Game/CampaignData/Level.pb.h"
#include "asset_mgr/CampaignInfoManager.h"
#include "campaign_data/CampaignData.h"
#include "user_data/PlayerData.h"
#include "utility/Logger.h"

namespace qorv::campaign_data {

using user_data::PlayerData;

SweepButtonState sweepButtonStateOf(const SweepConditions& conditions) {
    constexpr unsigned kMaxSweeps = 10;
    if (conditions.remainingAttempts == 0) return {BattleButtonType::kReset};
    const unsigned sweepsForEnergy = conditions.energy / std::max(conditions.energyPerSweep, 1u);
    if (sweepsForEnergy == 0) return {BattleButtonType::kRecoverEnergy};
    // A stage of a limited-time campaign can only be swept (auto-completed) once per request (see `CampaignClear`).
    const unsigned sweeps =
        conditions.isTrialLevel ? 1 : std::min({sweepsForEnergy, conditions.remainingAttempts, kMaxSweeps});
    if (conditions.sweepTokens == 0) return {BattleButtonType::kBuyTokens, sweeps};
    return {BattleButtonType::kSweep, std::min(sweeps, conditions.sweepTokens)};
}

std::shared_ptr<const pb::entity::game::campaign_data::Level_Information> LevelRef::information() const {
    const auto campaign = asset_mgr::CampaignInfoManager::instance()->informationForClassId(campaignClassId);
    return campaign ? campaign->levelInformaitonForClassId(levelClassId) : nullptr;
}

const LevelData* LevelRef::progress() const {
    const auto chapter = CampaignData::get(campaignClassId).chapterForIndex(chapterIndex);
    return chapter ? chapter->levelForClassId(levelClassId) : nullptr;
}

bool LevelRef::exists() const {
    if (!progress())
        LOG_INFO("Can't find level data for chapter index %u with level class id:%u", chapterIndex, levelClassId);
    else if (!information())
        LOG_INFO("Can't find level info for chapter %u with LVC id:%u", chapterIndex, levelClassId);
    else
        return true;
    return false;
}

/// Returns the number of remaining attempts. All stages of the limited-time campaigns share one limit. Every other
/// stage has its own.
unsigned LevelRef::remainingAttempts() const {
    const auto row = information();
    const auto* const levelData = progress();
    if (!row || !levelData) return 0;
    const bool isTrialLevel = row->conditional_type() != 0;
    if (isTrialLevel) return PlayerData::instance().status().conditional_campaign_challenge_times_left();
    const std::uint32_t maxAttempts = row->challenge_threshold();
    return maxAttempts - std::min(levelData->times, maxAttempts);
}

SweepButtonState LevelRef::battleButtonStatus() const {
    const auto row = information();
    if (!row || !progress()) return {};
    const PlayerData& player = PlayerData::instance();
    return sweepButtonStateOf({.energy = player.energy().value_,
                               .energyPerSweep = row->energy_consumption(),
                               .remainingAttempts = remainingAttempts(),
                               .sweepTokens = player.itemQuantityForClassId(kSweepToken),
                               .isTrialLevel = row->conditional_type() != 0});
}

}  // namespace qorv::campaign_data
