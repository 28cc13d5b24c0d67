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

/// Periodically requests the data that its delegates need, for example the number of new messages. Uses its own
/// connection. Each kind of data has its own interval, and the client uses the shortest one. Each response updates the
/// player's data first, and is then passed to every delegate. After 15 consecutive failures, the client stops until a
/// delegate is added, or `restart` or `resume` is called.
class BackgroundSyncClient : public engine::Object {
public:
    using Answer = pb::entity::game::user_data::DataSyncOutputData;

    class Delegate {
    public:
        virtual void onDataSynchronized(const Answer& data) = 0;

    protected:
        ~Delegate() = default;
    };

    static BackgroundSyncClient* instance();

    /// `bitmask` selects the data that the delegate needs (see `DataSyncInputData.SyncType`). The delegate isn't owned,
    /// so it must remove itself when it leaves the screen. Adding a delegate again only changes its bitmask.
    void addDelegateForBitmask(Delegate* delegate, std::uint32_t bitmask);
    void removeDelegate(Delegate* delegate);
    /// Syncs immediately and resets the number of failures. Called when the game returns to the foreground.
    void restart();
    /// Called when the channel SDK reports a payment. If the client has stopped after too many failures, it starts
    /// again after the regular interval. It doesn't sync immediately, because that could credit the diamonds before the
    /// player has read the message that announces them.
    void resume();
    /// Discards an unfinished sync. Called each time the game starts: the same process may have run the game before,
    /// and a sync from that run never receives a response.
    void reset() { isRunning_ = false; }

private:
    struct Listener {
        Delegate* delegate;
        std::uint32_t bitmask;
    };

    BackgroundSyncClient();
    bool updateBitmask();
    void updateInterval();
    void sendRequest();
    void scheduleSync();
    void onScheduledSync(float);
    void unscheduleSync();
    void handleResponse(const http::ResponsePtr& response);
    bool isForCurrentPlayer() const;  // whether the last sync was sent for the current player
    void handleDataSync(const remote_api::Contract& contract);
    void apply(const Answer& data);
    void applyFigures(const Answer& data);
    void notify(const Answer& data);

    Owned<http::Connection> connection_;
    std::shared_ptr<remote_api::contract::game::user_data::DataSync> dataSync_;
    std::vector<Listener> listeners_;
    std::uint32_t bitmask_ = 0;
    std::uint32_t sentBitmask_ = 0;
    unsigned sentInSession_ = 0;
    // Value of `Client::answers()` when the last sync was sent. If it has changed since, another call has received a
    // response in the meantime.
    unsigned sentAfterAnswers_ = 0;
    std::uint32_t sentFromServer_ = 0;
    std::uint32_t interval_ = 5;  // seconds between the end of a sync and the start of the next one
    int failures_ = 0;            // consecutive failures
    bool isRunning_ = false;
    bool isNextSoon_ = false;
    // Whether to request the number of diamonds even if no delegate needs it, because the current one may be outdated.
    bool asksForDiamonds_ = false;
};

}  // namespace qorv::net
