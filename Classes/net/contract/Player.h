// Server calls for player creation, formations, mail, rewards and data synchronization.
#pragma once
#include <cstdint>
#include <vector>

#include "net/Contract.h"

namespace google::protobuf {
template <class Element>
class RepeatedPtrField;
}  // namespace google::protobuf
namespace qorv::pb::entity::common {
class Looted;
}  // namespace qorv::pb::entity::common
namespace qorv::pb::entity::game::config {
class PlayerNameSequence;
}  // namespace qorv::pb::entity::game::config
namespace qorv::pb::entity::game::message_data {
class Message;
}  // namespace qorv::pb::entity::game::message_data
namespace qorv::pb::entity::game::user_data {
class ArchiveOutputData;
class DailyTaskBonusGetOutputData;
class DailyTaskOutputData;
class DataSyncOutputData;
class OnlineRewardGetOutputData;
class OnlineRewardOutputData;
class RedeemOutputData;
}  // namespace qorv::pb::entity::game::user_data

namespace qorv::net::remote_api::contract::game::user_data {

namespace entity = pb::entity::game::user_data;

struct RandomPlayerNamesGet : GameQuery {
    explicit RandomPlayerNamesGet(Callback callback);
    const pb::entity::game::config::PlayerNameSequence& playerNameSequence() const;
};

struct PlayerCreate : GameContract {
    PlayerCreate(Callback callback, std::uint32_t heroClassId, const std::string& playerName);
    bool success() const;
};

struct PlayerDelete : GameContract {
    explicit PlayerDelete(Callback callback);
};

/// Sets the whole formation. `heroIds` contains the ID of the hero in each slot, or 0 for an empty slot.
struct PlayerFormationSet : GameContract {
    PlayerFormationSet(Callback callback, const std::vector<std::uint32_t>& heroIds);
};

struct FormationRefresh : GameQuery {
    explicit FormationRefresh(Callback callback);
};

struct Archive : GameQuery {
    explicit Archive(Callback callback);
    const entity::ArchiveOutputData& result() const;
};

/// Requests several kinds of data at once (see `DataSyncInputData.SyncType`). `setBitmask` selects the kinds of data
/// for the next request.
struct DataSync : GameQuery {
    explicit DataSync(Callback callback);
    const entity::DataSyncOutputData& result() const;
    void setBitmask(std::uint32_t bitmask) { bitmask_ = bitmask; }

private:
    void updateInput() override;
    void logBeganEvent() const override;
    std::uint32_t bitmask_ = 0;
};

struct DailyTask : GameQuery {
    explicit DailyTask(Callback callback);
    const entity::DailyTaskOutputData& data() const;
};

struct DailyTaskBonusGet : GameContract {
    DailyTaskBonusGet(Callback callback, std::uint32_t activityPoints);
    const entity::DailyTaskBonusGetOutputData& data() const;
};

/// Requests all mail that is newer than the mail stored on the device.
struct MessageGet : GameQuery {
    explicit MessageGet(Callback callback);
    const google::protobuf::RepeatedPtrField<pb::entity::game::message_data::Message>& messages() const;

private:
    void updateInput() override;
};

struct MessageSend : GameContract {
    MessageSend(Callback callback, std::uint32_t toPlayerId, const std::string& content);
};

struct Redeem : GameContract {
    Redeem(Callback callback, std::uint32_t redeemClassId);
    const entity::RedeemOutputData& result() const;
};

struct OnlineRewardGet : GameContract {
    OnlineRewardGet(Callback callback, std::uint32_t rewardNo);
    const entity::OnlineRewardGetOutputData& result() const;
    const google::protobuf::RepeatedPtrField<pb::entity::common::Looted>& loots() const;
    const entity::OnlineRewardOutputData& nextReward() const;
};

struct Feedback : GameContract {
    Feedback(Callback callback, const std::string& title, const std::string& content);
};

}  // namespace qorv::net::remote_api::contract::game::user_data
