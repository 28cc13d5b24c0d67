#pragma once
#include <cstdint>

namespace qorv::pb::entity::game::user_data {
class DataSyncInputData;
}

namespace qorv::net::remote_api::builder::entity::game::user_data {

/// Says which kinds of data a sync wants (bits of DataSyncInputData.SyncType), and what the client has of them already.
struct DataSyncInputDataBuilder {
    static void output(pb::entity::game::user_data::DataSyncInputData* data, std::uint32_t bitmask);
    /// To be told of every sync that has succeeded: the first that asks for the orders names none, and the server
    /// reports all that this client has not asked for yet.
    static void confirm(const pb::entity::game::user_data::DataSyncInputData& data);
};

}  // namespace qorv::net::remote_api::builder::entity::game::user_data
