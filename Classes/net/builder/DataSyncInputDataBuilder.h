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
    /// Must be called with the request after each successful sync. The first sync with ORDER_INFO contains no order
    /// IDs, so that the server reports all orders that the client hasn't queried yet. Later syncs only query the orders
    /// that the client has stored.
    static void confirm(const pb::entity::game::user_data::DataSyncInputData& data);
};

}  // namespace qorv::net::remote_api::builder::entity::game::user_data
