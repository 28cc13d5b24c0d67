// Server calls for battles, campaign stages (`Level` in the code) and the arena.
#pragma once
#include <cstdint>

#include "net/Contract.h"

namespace google::protobuf {
template <class Element>
class RepeatedPtrField;
}  // namespace google::protobuf
namespace qorv::pb::entity::common {
class Looted;
}  // namespace qorv::pb::entity::common
namespace qorv::pb::entity::game::battle_data {
class ArenaRankRecord;
class LevelClearOutputData;
class Replay;
}  // namespace qorv::pb::entity::game::battle_data
namespace qorv::pb::entity::game::campaign_data {
class Campaign;
class Campaign_Information;
}  // namespace qorv::pb::entity::game::campaign_data
namespace qorv::pb::entity::game::conditional_campaign_data {
class ConditionalCampaignClearOutputData;
class ConditionalCampaignInfoOutputData;
}  // namespace qorv::pb::entity::game::conditional_campaign_data
namespace qorv::pb::entity::game::market_data {
class Market;
}  // namespace qorv::pb::entity::game::market_data
namespace qorv::pb::entity::game::user_data {
class Player;
}  // namespace qorv::pb::entity::game::user_data

namespace qorv::net::remote_api::contract::game::battle_data {

namespace entity = pb::entity::game::battle_data;

struct Battle : GameContract {
    Battle(Callback callback, std::uint32_t enemyPlayerId, bool useDiamond);
    const entity::Replay& replay() const;
};

/// Demo battle against a fixed opponent. It doesn't affect the player, so the events in the response are ignored.
struct Fight : GameQuery {
    explicit Fight(Callback callback);
    const entity::Replay& replay() const;
    const pb::entity::game::event_data::EventList& events() const override { return Contract::events(); }
};

struct LevelChallenge : GameContract {
    LevelChallenge(Callback callback, std::uint32_t levelClassId, bool useDiamond);
    const entity::Replay& replay() const;
    const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>& lotteryItems() const;
    const std::string& lotteryBatchNo() const;
    bool requiresResponse() const override { return true; }  // without the response, the reward cards are lost
};

struct ArenaRank : GameQuery {
    explicit ArenaRank(Callback callback);
    const google::protobuf::RepeatedPtrField<entity::ArenaRankRecord>& topTen() const;
    const google::protobuf::RepeatedPtrField<entity::ArenaRankRecord>& rank() const;
    std::uint32_t bestRank() const;
    const pb::entity::game::market_data::Market& market() const;
};

struct FormationInspect : GameQuery {
    FormationInspect(Callback callback, std::uint32_t playerId, std::uint32_t serverId);
    const pb::entity::game::user_data::Player& player() const;
};

struct LevelBonusDraw : GameContract {
    LevelBonusDraw(Callback callback, const std::string& batchNo);
    /// Returns an empty message if the response contains no reward.
    const pb::entity::common::Looted& looted() const;
    // The player can't draw the card after logging in again, so keep retrying.
    bool requiresResponse() const override { return true; }
};

/// Sweeps (auto-completes) a campaign stage: the player receives its rewards without a battle.
struct LevelClear : GameContract {
    LevelClear(Callback callback, std::uint32_t levelClassId, std::uint32_t count, bool useDiamond);
    const entity::LevelClearOutputData& result() const;
};

struct LevelReset : GameContract {
    LevelReset(Callback callback, std::uint32_t levelClassId);
};

}  // namespace qorv::net::remote_api::contract::game::battle_data

namespace qorv::net::remote_api::contract::game::campaign_data {

namespace entity = pb::entity::game::campaign_data;

struct CampaignGet : GameQuery {
    CampaignGet(Callback callback, std::uint32_t campaignId);
    const entity::Campaign& campaign() const;
};

}  // namespace qorv::net::remote_api::contract::game::campaign_data

namespace qorv::net::remote_api::contract::game::conditional_campaign {

namespace entity = pb::entity::game::conditional_campaign_data;

/// Fetches the data of a limited-time campaign. The server also selects this campaign, so that later calls of
/// `CampaignChallenge` and `CampaignClear` apply to it.
struct CampaignInfo : GameContract {
    CampaignInfo(Callback callback, std::uint32_t activityId);
    const entity::ConditionalCampaignInfoOutputData& result() const;
    const pb::entity::game::campaign_data::Campaign_Information& information() const;
    const pb::entity::game::campaign_data::Campaign& campaign() const;
    const pb::entity::game::market_data::Market& market() const;
    const google::protobuf::RepeatedPtrField<pb::entity::game::battle_data::ArenaRankRecord>& playerRanking() const;
    const google::protobuf::RepeatedPtrField<pb::entity::game::battle_data::ArenaRankRecord>& heroRanking() const;
    const std::string& rule() const;
};

struct CampaignChallenge : GameContract {
    CampaignChallenge(Callback callback, std::uint32_t levelClassId);
    const pb::entity::game::battle_data::Replay& replay() const;
    const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>& lotteryItems() const;
    const std::string& lotteryBatchNo() const;
};

/// Sweeps (auto-completes) a stage of a limited-time campaign.
struct CampaignClear : GameContract {
    CampaignClear(Callback callback, std::uint32_t levelClassId);
    const entity::ConditionalCampaignClearOutputData& result() const;
};

}  // namespace qorv::net::remote_api::contract::game::conditional_campaign
