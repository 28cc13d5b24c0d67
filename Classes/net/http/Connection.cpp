#include "net/http/Connection.h"

#include <csignal>
#include <system_error>
#include <unordered_set>
#include <vector>

#include "engine/Scheduler.h"
#include "net/http/Pool.h"
#include "net/http/Transport.h"
#include "utility/Logger.h"

namespace qorv::net::http {
namespace {

Pool& pool() { return utility::Singleton<Pool>::instance(); }

/// All existing connections. Main thread only.
std::unordered_set<Connection*>& connections() {
    static auto& existingConnections = *new std::unordered_set<Connection*>;
    return existingConnections;
}

}  // namespace

bool initHttpModule() {
    // Writing to a connection that the server has closed raises SIGPIPE, which ends the process by default. So ignore
    // the signal, unless the Java virtual machine has installed a handler for it.
    struct sigaction currentAction {};
    const bool isDefault = sigaction(SIGPIPE, nullptr, &currentAction) == 0 && currentAction.sa_handler == SIG_DFL;
    if (isDefault) std::signal(SIGPIPE, SIG_IGN);
    for (Connection* connection : connections()) connection->resume();
    const CURLcode code = curl_global_init(CURL_GLOBAL_ALL);
    if (code == CURLE_OK) return true;
    LOG_INFO("curl_global_init failed with code %d", code);
    return false;
}

void cleanupHttpModule() {
    // Iterate over a copy that keeps the connections alive: `stop` destroys callbacks, which may own connections.
    const std::vector<engine::Ref<Connection>> stoppedConnections(connections().begin(), connections().end());
    for (const auto& connection : stoppedConnections) connection->stop();
    curl_global_cleanup();
}

bool isIdle() {
    for (const Connection* connection : connections())
        if (!connection->isIdle()) return false;
    return true;
}

std::atomic<int> Connection::s_readTimeout = 30;
std::atomic<int> Connection::s_connectTimeout = 30;

Connection::Connection() {
    TRACE_CONSTRUCTION();
    auto& scheduler = engine::Scheduler::instance();
    scheduler.schedule(this, &Connection::dispatchResponseCallbacks);
    scheduler.pause(this);  // resumed by `deliveryWakeFlag_->wake()`
    deliveryWakeFlag_ = scheduler.wakeFlag(this);
    connections().insert(this);
}

bool Connection::init() {
    if (!transport_) transport_ = std::make_unique<Transport>();
    try {
        workerThread_ = std::thread(&Connection::networkThread, this);
    } catch (const std::system_error&) {  // the device can't create another thread
        return false;
    }
    return true;
}

Connection::~Connection() {
    LOG_INFO("Begin kill network thread!");
    connections().erase(this);
    engine::Scheduler::instance().unscheduleAll(this);
    stop();
    TRACE_DESTRUCTION();
}

void Connection::stop() {
    RequestPtr runningRequest;
    {
        const std::lock_guard lock(mutex_);
        isStopped_ = true;
        runningRequest = currentRequest_;
    }
    // Don't cancel a request twice: after the first `cancel`, the worker thread may reset the request for reuse at any
    // time, so a second call would be a data race.
    if (runningRequest && !runningRequest->isCancelled()) runningRequest->cancel();
    if (!workerThread_.joinable()) return;
    workerWakeup_.notify_all();
    transport_->wake();
    workerThread_.join();
    transport_.reset();
    queuedRequests_.clear();
    undeliveredResponses_.clear();
}

void Connection::resume() {
    const std::lock_guard lock(mutex_);
    isStopped_ = false;
}

void Connection::addRequest(const RequestPtr& request) {
    if (isStopped_) return;  // needs no lock, because only this thread changes it
    const bool hasWorker = workerThread_.joinable() || init();
    const std::lock_guard lock(mutex_);
    if (hasWorker) {
        queuedRequests_.push_back(request);
        workerWakeup_.notify_one();
    } else {
        // The worker thread couldn't be started. Queue a response without a transfer, which counts as failed.
        undeliveredResponses_.push_back(pool().createResponse(request));
        deliveryWakeFlag_->wake();  // resumes `dispatchResponseCallbacks` on the main thread
    }
}

void Connection::cancelRequest(const RequestPtr& request) {
    if (request->isCancelled()) return;
    std::unique_lock lock(mutex_);
    const auto queuedRequest = std::find(queuedRequests_.begin(), queuedRequests_.end(), request);
    if (queuedRequest != queuedRequests_.end()) {
        queuedRequests_.erase(queuedRequest);
        lock.unlock();  // unlock first: freeing the request destroys its callbacks, whose destructors may need the lock
        pool().free(request);
        return;
    }
    const bool isRunning = currentRequest_ == request;
    lock.unlock();
    request->cancel();
    if (isRunning) transport_->wake();  // lets the worker thread abort the transfer immediately
}

bool Connection::isIdle() const {
    const std::lock_guard lock(mutex_);
    return queuedRequests_.empty() && !currentRequest_ && undeliveredResponses_.empty();
}

void Connection::networkThread() {
    std::unique_lock lock(mutex_);
    while (true) {
        workerWakeup_.wait(lock, [this] { return isStopped_ || !queuedRequests_.empty(); });
        if (isStopped_) break;
        currentRequest_ = std::move(queuedRequests_.front());
        queuedRequests_.pop_front();
        RequestPtr request = currentRequest_;
        lock.unlock();
        ResponsePtr response = transport_->doRequest(std::move(request));
        lock.lock();
        currentRequest_ = nullptr;
        if (response->request->isCancelled()) {
            // Unlock first: freeing the response destroys the request's callbacks, whose destructors may need the lock.
            lock.unlock();
            pool().free(std::move(response));
            lock.lock();
        } else {
            undeliveredResponses_.push_back(std::move(response));
            deliveryWakeFlag_->wake();  // resumes `dispatchResponseCallbacks` on the main thread
        }
    }
    lock.unlock();
    LOG_INFO("thread finished");
}

void Connection::dispatchResponseCallbacks(float) {
    ResponsePtr response;
    {
        const std::lock_guard lock(mutex_);
        if (!undeliveredResponses_.empty()) {
            response = std::move(undeliveredResponses_.front());
            undeliveredResponses_.pop_front();
        }
        // Pause the delivery while the lock is still held. Otherwise, a response that is queued just before the pause
        // would never be delivered.
        if (undeliveredResponses_.empty()) engine::Scheduler::instance().pause(this);
    }
    if (!response) return;
    if (!response->request->isCancelled()) {
        // Call a copy: the callback may call `cancel`, which clears the original.
        const auto callback = response->request->responseCallback;
        if (callback) callback(response);
    }
    pool().free(std::move(response));
}

}  // namespace qorv::net::http
