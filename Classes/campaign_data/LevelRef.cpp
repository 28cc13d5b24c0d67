#include "campaign_data/LevelRef.h"

#include <algorithm>

#include "Entity/Game/CampaignData/Level.pb.h"
#include "asset_mgr/CampaignInfoManager.h"
#include "campaign_data/CampaignData.h"
#include "user_data/PlayerData.h"
#include "utility/Logger.h"

namespace qorv::campaign_data {

using user_data::PlayerData;

SweepOffer sweepOffer(const SweepConditions& conditions) {
    constexpr unsigned kMax = 10;
    const unsigned payable = conditions.energy / std::max(conditions.cost, 1u);
    if (conditions.triesLeft == 0) return {BattleButtonType::kReset};
    if (payable == 0) return {BattleButtonType::kRecoverEnergy};
    const unsigned count = conditions.isConditional ? 1 : std::min({payable, conditions.triesLeft, kMax});
    if (conditions.tokens == 0) return {BattleButtonType::kBuyTokens, count};
    return {BattleButtonType::kSweep, std::min(count, conditions.tokens)};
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

/// Returns the number of remaining attempts. All stages in the activity hub's campaigns share one limit. Every other
/// stage has its own.
unsigned LevelRef::triesLeft() const {
    const auto row = information();
    const auto* const level = progress();
    if (!row || !level) return 0;
    if (row->conditional_type() != 0)
        return PlayerData::instance().status().conditional_campaign_challenge_times_left();
    return row->challenge_threshold() - std::min(level->times, row->challenge_threshold());
}

SweepOffer LevelRef::battleButtonStatus() const {
    const auto row = information();
    if (!row || !progress()) return {};
    const PlayerData& player = PlayerData::instance();
    return sweepOffer({.energy = player.energy().value_,
                       .cost = row->energy_consumption(),
                       .triesLeft = triesLeft(),
                       .tokens = player.itemQuantityForClassId(kSweepToken),
                       .isConditional = row->conditional_type() != 0});
}

}  // namespace qorv::campaign_data
