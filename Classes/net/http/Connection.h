// The road to the servers: transfers run on a thread of their own, their answers arrive in the frame loop.
#pragma once
#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>

#include "engine/Object.h"
#include "net/http/Request.h"

namespace engine {
class WakeFlag;
}

namespace qorv::net::http {

/// Once at each start of the game. A phone may keep the process when the game has ended: the connections that were made
/// in it work again.
bool initHttpModule();
/// Ends every connection first: none of them transfers or answers any more.
void cleanupHttpModule();
/// No request waits, is under way, or has an answer that is not delivered yet.
bool isIdle();

/// Carries one request after the other, each once: nothing is repeated by itself. Answers are delivered in the order in
/// which they came, at most one a frame.
class Connection : public engine::Object {
public:
    // Seconds, for transfers that begin afterwards.
    static std::atomic<int> s_readTimeout;  // for a whole transfer
    static std::atomic<int> s_connectTimeout;

    Connection();
    /// Starts the worker. Without one, every request tries again, and fails when there is still none.
    bool init();

    /// The request's response callback runs once, unless it is cancelled. Requests and responses go back to the pool by
    /// themselves.
    void addRequest(const RequestPtr& request);
    void cancelRequest(const RequestPtr& request);

    /// Gives up the transfer under way and whatever waits; no callback runs for them. Further requests are ignored,
    /// until it resumes.
    void stop();
    void resume();
    bool isIdle() const;

protected:
    ~Connection() override;

private:
    class Transport;

    void networkThread();
    void dispatchResponseCallbacks(float);

    std::unique_ptr<Transport> transport_;
    std::shared_ptr<engine::WakeFlag> delivery_;  // runs `dispatchResponseCallbacks` from the next frame on
    std::thread worker_;

    mutable std::mutex mutex_;  // for all below; free during a transfer
    std::condition_variable wakeWorker_;
    bool stopped_ = false;
    std::deque<RequestPtr> requests_;
    RequestPtr running_;
    std::deque<ResponsePtr> responses_;
};

}  // namespace qorv::net::http
