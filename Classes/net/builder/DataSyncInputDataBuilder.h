#pragma once
#include <cstdint>

namespace qorv::pb::entity::game::user_data {
class DataSyncInputData;
}

namespace qorv::net::remote_api::builder::entity::game::user_data {

/// Fills in the request for a background sync: which kinds of data the server should send (`bitmask`, see
/// `DataSyncInputData.SyncType`), and which data the client already has.
struct DataSyncInputDataBuilder {
    static void output(pb::entity::game::user_data::DataSyncInputData* data, std::uint32_t bitmask);
    /// Must be called after each successful sync, with its request. Until a sync with ORDER_INFO has succeeded,
    /// `output` sends no order IDs, so that the server reports all orders that the client hasn't queried yet. After
    /// that, `output` only sends the IDs of the orders that are stored on the device.
    static void confirm(const pb::entity::game::user_data::DataSyncInputData& data);
};

}  // namespace qorv::net::remote_api::builder::entity::game::user_data
