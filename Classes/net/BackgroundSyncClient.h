#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/Object.h"
#include "net/http/Request.h"
#include "utility/Nodes.h"

namespace qorv::pb::entity::game::user_data {
class DataSyncOutputData;
}

namespace qorv::net {

namespace http {
class Connection;
}
namespace remote_api {
class Contract;
namespace contract::game::user_data {
struct DataSync;
}
}  // namespace remote_api

/// Polls the server for the data that its delegates need, such as the number of new messages. Uses a separate
/// connection. Each kind of data has its own polling interval; if several kinds are needed, the shortest one applies.
/// Each response first updates the player's data, and is then passed to every delegate. After 15 consecutive failures,
/// polling stops until a delegate is added, or `restart` or `resume` is called.
class BackgroundSyncClient : public engine::Object {
public:
    using SyncData = pb::entity::game::user_data::DataSyncOutputData;

    class Delegate {
    public:
        virtual void onDataSynchronized(const SyncData& data) = 0;

    protected:
        ~Delegate() = default;
    };

    static BackgroundSyncClient* instance();

    /// `bitmask` selects the data that the delegate needs (see `DataSyncInputData.SyncType`). The delegate isn't owned,
    /// so it must remove itself when it leaves the screen. Adding a delegate again only changes its bitmask.
    void addDelegateForBitmask(Delegate* delegate, std::uint32_t bitmask);
    void removeDelegate(Delegate* delegate);
    /// Syncs immediately and resets the failure count. Called when the game returns to the foreground.
    void restart();
    /// Resumes polling if it has stopped after too many failures. Called when the channel SDK (the app store's login
    /// and payment library) reports a payment. The next sync only runs after the regular interval: an immediate one
    /// could credit the diamonds before the player has read the message that announces them.
    void resume();
    /// Discards an unfinished sync. Called each time the game starts: if the game is restarted in the same process, a
    /// sync from the previous run never receives a response.
    void reset() { isRequestRunning_ = false; }

private:
    struct DelegateEntry {
        Delegate* delegate;
        std::uint32_t bitmask;
    };

    BackgroundSyncClient();
    bool needsSync() const { return neededData_ != 0; }
    bool updateNeededData();
    void updateInterval();
    void sendRequest();
    void scheduleSync();
    void onScheduledSync(float);
    void unscheduleSync();
    void handleResponse(const http::ResponsePtr& response);
    bool isRequestForCurrentPlayer() const;  // whether the last request was sent for the current player
    void handleDataSync(const remote_api::Contract& contract);
    void handleFailedSync(const remote_api::Contract& contract);
    void handleSuccessfulSync(const remote_api::contract::game::user_data::DataSync& dataSync);
    bool isInRequest(std::uint32_t syncType) const { return (requestedData_ & syncType) != 0; }
    void applySyncData(const SyncData& data);
    void applyPlayerValues(const SyncData& data);
    void applyAnnouncements(const SyncData& data);
    void applyOrders(const SyncData& data);
    void confirmPushId(const std::string& sentPushId);
    void notifyDelegates(const SyncData& data);

    Owned<http::Connection> connection_;
    std::shared_ptr<remote_api::contract::game::user_data::DataSync> dataSync_;
    std::vector<DelegateEntry> delegateEntries_;
    std::uint32_t neededData_ = 0;  // bitmask of all data that the delegates need
    std::uint32_t interval_ = 5;    // seconds between the end of a sync and the start of the next one
    int consecutiveFailures_ = 0;

    // Bitmask, session and server ID of the last request.
    std::uint32_t requestedData_ = 0;
    unsigned requestSession_ = 0;
    std::uint32_t requestServerId_ = 0;
    // Value of `Client::responseCount()` when the last request was sent. If it has changed when the response arrives,
    // the values in the response may be stale.
    unsigned responseCountBeforeRequest_ = 0;

    bool isRequestRunning_ = false;
    bool isNextSyncImmediate_ = false;
    // Whether the client's diamond balance may be stale. If so, the next sync requests it even if no delegate needs it.
    bool isDiamondCountOutdated_ = false;
};

}  // namespace qorv::net
