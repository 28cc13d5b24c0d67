// Keeps the player in step with the server while he plays.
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

/// Asks the server again and again for what its listeners want to know (bits of DataSyncInputData.SyncType), at the
/// shortest interval among them, on a connection of its own. Each answer goes to the player's data first, then to every
/// listener. After 15 failures in a row it rests until somebody asks anew.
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

    /// Not owned: it removes itself when it leaves the screen. Once a delegate; the later mask counts.
    void addDelegateForBitmask(Delegate* delegate, std::uint32_t bitmask);
    void removeDelegate(Delegate* delegate);
    /// Back in the foreground.
    void restart();
    /// At each start of the game: nothing answers the sync of an earlier one in the same process.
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
    bool isOfThisPlayer() const;  // the last sync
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
    unsigned sentAfterAnswers_ = 0;  // to the player's own calls
    std::uint32_t sentFromServer_ = 0;
    std::uint32_t interval_ = 5;  // seconds from the end of a sync to the next
    int failures_ = 0;            // in a row
    bool isRunning_ = false;
    bool isNextSoon_ = false;
    bool asksForDiamonds_ = false;  // whoever listens, as those that are known may be old
};

}  // namespace qorv::net
