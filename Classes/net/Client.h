#pragma once
#include <deque>
#include <memory>

#include "net/http/Request.h"
#include "utility/Nodes.h"

namespace qorv::net {

namespace http {
class Connection;
}
namespace remote_api {
class Contract;
}

/// Runs server calls one at a time, in the order in which they were invoked. Never retries a call: the caller has to
/// handle failures.
class Client {
public:
    static Client* instance();
    /// Queues a call. Its callback runs exactly once, in a later frame. If the player's session ends before the call is
    /// sent, the call fails, unless `belongsToSession()` is false.
    bool invoke(const std::shared_ptr<remote_api::Contract>& contract);
    /// Clears the queue. Called each time the game starts: if the game is restarted in the same process, calls from the
    /// previous run never receive a response.
    void reset();
    /// Returns the number of responses so far, including those to failed calls.
    unsigned responseCount() const { return responseCount_; }

private:
    Client();
    ~Client() = delete;  // the only instance is never destroyed
    void runNext();
    void sendCurrentContract();
    void handleResponse(const http::ResponsePtr& response);

    Owned<http::Connection> connection_;
    struct QueuedContract {
        std::shared_ptr<remote_api::Contract> contract;
        unsigned session;  // session in which the call was invoked
    };
    std::deque<QueuedContract> queuedContracts_;
    std::shared_ptr<remote_api::Contract> currentContract_;
    http::RequestPtr currentRequest_;
    unsigned responseCount_ = 0;
};

}  // namespace qorv::net
