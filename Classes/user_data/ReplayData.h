// Battle replay with the additional data that the battle scene and the result scene need.
#pragma once
#include <google/protobuf/repeated_field.h>

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace qorv::pb::entity::common {
class Looted;
}
namespace qorv::pb::entity::game::battle_data {
class Replay;
class Result_HeroDamage;
}  // namespace qorv::pb::entity::game::battle_data

namespace qorv::user_data {

struct ReplayData {
    enum BattleType : std::uint32_t { kCampaign, kBloodBattle, kStyxRobbery, kAgainstPlayer };
    using Replay = pb::entity::game::battle_data::Replay;
    using Damages = google::protobuf::RepeatedPtrField<pb::entity::game::battle_data::Result_HeroDamage>;

    ReplayData(BattleType type, const std::shared_ptr<Replay>& replay);
    virtual ~ReplayData();
    static std::shared_ptr<ReplayData> replayDataForCampaign(
        const std::shared_ptr<Replay>& replay, std::uint32_t campaignClassId, std::uint32_t previousRating,
        bool firstChallenge, const google::protobuf::RepeatedField<std::uint32_t>& dialogueIds);
    /// Creates the data for a battle between two players. `viewerPlayerId` is the ID of the player who watches the
    /// replay.
    static std::shared_ptr<ReplayData> replayDataForPlayback(const std::shared_ptr<Replay>& replay,
                                                             std::uint32_t viewerPlayerId);

    /// Returns whether the viewer was the defender. The stored result must then be reversed, because it is from the
    /// attacker's perspective.
    bool isViewerDefender() const;
    bool win() const;
    /// Returns the rating for the viewer: 1 (narrow) to 3 (heavy) for a defeat, 4 (narrow) to 6 (clear) for a victory.
    int rating() const;
    std::uint32_t maximumDamage() const;
    static std::uint32_t getMaximumDamage(const Damages& damages);

    BattleType type;
    std::uint32_t campaignClassId = 0;
    std::shared_ptr<Replay> replay;
    std::uint32_t previousRating = 0;  // the player's rating for this stage before the battle
    bool resultsShown = false;  // whether the player has already seen the result scene, which then skips its animations
    std::vector<std::uint32_t> dialogueIds;  // conversation to show after the battle
    bool firstChallenge = false;
    std::uint32_t viewerPlayerId = 0;

    // Bonus cards that the player can draw after a campaign battle.
    std::shared_ptr<google::protobuf::RepeatedPtrField<pb::entity::common::Looted>> lotteryItems;
    std::string lotteryBatchNo;
    std::uint32_t drawCount = 0;
    bool skippable = false;
};

}  // namespace qorv::user_data
