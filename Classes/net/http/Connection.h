// HTTP connections. Transfers run on a worker thread; responses are delivered on the main thread.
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

/// Initializes the HTTP module. Called each time the game starts. If the game is restarted in the same process, also
/// resumes the connections that `cleanupHttpModule` stopped.
bool initHttpModule();
/// Stops all connections, then cleans up libcurl. No response callbacks run afterwards.
void cleanupHttpModule();
/// Returns whether all connections are idle: no request is waiting or running, and all responses have been delivered.
bool isIdle();

/// Sends its requests one at a time, without retries. Delivers the responses in the order of their arrival, at most one
/// per frame.
class Connection : public engine::Object {
public:
    // Timeouts in seconds. Changes don't affect a running transfer.
    static std::atomic<int> s_readTimeout;  // for the whole transfer
    static std::atomic<int> s_connectTimeout;

    Connection();
    /// Starts the worker thread. If that fails, each `addRequest` tries again. A request fails if there is still no
    /// thread.
    bool init();

    /// Queues a request. Its response callback runs exactly once, unless the request is cancelled. Afterwards, the
    /// connection returns the request and its response to the pool.
    void addRequest(const RequestPtr& request);
    void cancelRequest(const RequestPtr& request);

    /// Aborts the running transfer and discards all waiting requests, without calling their callbacks. New requests are
    /// ignored until `resume` is called.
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
    std::shared_ptr<engine::WakeFlag> deliveryWakeFlag_;  // resumes `dispatchResponseCallbacks` in the next frame
    std::thread workerThread_;

    mutable std::mutex mutex_;  // protects the members below; not locked during a transfer
    std::condition_variable workerWakeup_;
    bool isStopped_ = false;
    std::deque<RequestPtr> queuedRequests_;
    RequestPtr currentRequest_;
    std::deque<ResponsePtr> undeliveredResponses_;
};

}  // namespace qorv::net::http
