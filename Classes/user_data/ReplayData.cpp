#include "user_data/ReplayData.h"

#include <algorithm>

#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/BattleData/Replay.pb.h"

namespace qorv::user_data {
namespace {
constexpr std::uint32_t kFullRating = 3;
}

ReplayData::ReplayData(BattleType battleType, const std::shared_ptr<Replay>& battleReplay)
    : type(battleType), replay(battleReplay) {}
ReplayData::~ReplayData() = default;

std::shared_ptr<ReplayData> ReplayData::replayDataForCampaign(
    const std::shared_ptr<Replay>& replay, std::uint32_t campaignClassId, std::uint32_t previousRating,
    bool firstChallenge, const google::protobuf::RepeatedField<std::uint32_t>& dialogueIds) {
    auto data = std::make_shared<ReplayData>(kCampaign, replay);
    data->campaignClassId = campaignClassId;
    data->previousRating = previousRating;
    data->firstChallenge = firstChallenge;
    data->dialogueIds.assign(dialogueIds.begin(), dialogueIds.end());
    return data;
}

std::shared_ptr<ReplayData> ReplayData::replayDataForPlayback(const std::shared_ptr<Replay>& replay,
                                                              std::uint32_t viewerPlayerId) {
    auto data = std::make_shared<ReplayData>(kAgainstPlayer, replay);
    data->previousRating = kFullRating;  // the maximum, so that the battle doesn't count as an improved rating
    data->viewerPlayerId = viewerPlayerId;
    return data;
}

bool ReplayData::isViewerDefender() const {
    return viewerPlayerId != 0 && viewerPlayerId == replay->result().defender_player_id();
}

int ReplayData::rating() const {
    // Ratings 1 to 3 are defeats, 4 to 6 are victories. Adding or subtracting 3 converts the attacker's rating to the
    // defender's.
    constexpr int kDefeatRatings = 3;
    const int attackerRating = replay->result().title();
    if (!isViewerDefender()) return attackerRating;
    const bool hasAttackerWon = attackerRating > kDefeatRatings;
    return hasAttackerWon ? attackerRating - kDefeatRatings : attackerRating + kDefeatRatings;
}

bool ReplayData::win() const { return rating() >= pb::entity::game::battle_data::Result_Rating_VICTORY_S; }

std::uint32_t ReplayData::maximumDamage() const {
    return std::max(getMaximumDamage(replay->result().attacker_damage()),
                    getMaximumDamage(replay->result().defender_damage()));
}

std::uint32_t ReplayData::getMaximumDamage(const Damages& damages) {
    std::uint32_t maxDamage = 0;
    for (const auto& damage : damages) maxDamage = std::max<std::uint32_t>(maxDamage, damage.damage_cause());
    return maxDamage;
}

}  // namespace qorv::user_data
