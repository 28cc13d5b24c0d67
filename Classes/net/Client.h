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

/// Runs the contracts that scenes hand to it, one at a time, in the order in which they came. Nothing is sent twice by
/// itself: after a failure the scene decides.
class Client {
public:
    static Client* instance();
    /// The contract's callback runs exactly once, in a later frame. A call about the player fails unsent when his
    /// session ends before its turn.
    bool invoke(const std::shared_ptr<remote_api::Contract>& contract);
    /// At each start of the game: nothing answers the calls of an earlier one in the same process.
    void reset();
    /// Grows with each answer, good or bad.
    unsigned answers() const { return answers_; }

private:
    Client();
    ~Client() = delete;  // lives as long as the process
    void runNext();
    void sendRunningRequest();
    void handleResponse(const http::ResponsePtr& response);

    Owned<http::Connection> connection_;
    struct Waiting {
        std::shared_ptr<remote_api::Contract> contract;
        unsigned session;
    };
    std::deque<Waiting> queue_;
    std::shared_ptr<remote_api::Contract> running_;
    http::RequestPtr runningRequest_;
    unsigned answers_ = 0;
};

}  // namespace qorv::net
