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
    static auto& all = *new std::unordered_set<Connection*>;
    return all;
}

}  // namespace

bool initHttpModule() {
    // Writing to a connection that the server has closed raises SIGPIPE, which ends the process by default. So ignore
    // the signal, unless Java has installed a handler for it.
    struct sigaction current {};
    if (sigaction(SIGPIPE, nullptr, &current) == 0 && current.sa_handler == SIG_DFL) std::signal(SIGPIPE, SIG_IGN);
    for (Connection* connection : connections()) connection->resume();
    const CURLcode code = curl_global_init(CURL_GLOBAL_ALL);
    if (code == CURLE_OK) return true;
    LOG_INFO("curl_global_init failed with code %d", code);
    return false;
}

void cleanupHttpModule() {
    const std::vector<engine::Ref<Connection>> all(connections().begin(), connections().end());
    for (const auto& connection : all) connection->stop();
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
    scheduler.pause(this);
    delivery_ = scheduler.wakeFlag(this);
    connections().insert(this);
}

bool Connection::init() {
    if (!transport_) transport_ = std::make_unique<Transport>();
    try {
        worker_ = std::thread(&Connection::networkThread, this);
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
    RequestPtr running;
    {
        const std::lock_guard lock(mutex_);
        stopped_ = true;
        running = running_;
    }
    // Only cancel a request once: the worker thread may already be returning a cancelled request to the pool.
    if (running && !running->isCancelled()) running->cancel();
    if (!worker_.joinable()) return;
    wakeWorker_.notify_all();
    transport_->wake();
    worker_.join();
    transport_.reset();
    requests_.clear();
    responses_.clear();
}

void Connection::resume() {
    const std::lock_guard lock(mutex_);
    stopped_ = false;
}

void Connection::addRequest(const RequestPtr& request) {
    if (stopped_) return;  // needs no lock, because only this thread changes it
    const bool hasWorker = worker_.joinable() || init();
    const std::lock_guard lock(mutex_);
    if (hasWorker) {
        requests_.push_back(request);
        wakeWorker_.notify_one();
    } else {
        responses_.push_back(pool().createResponse(request));  // a response without a transfer counts as failed
        delivery_->wake();
    }
}

void Connection::cancelRequest(const RequestPtr& request) {
    if (request->isCancelled()) return;
    std::unique_lock lock(mutex_);
    const auto place = std::find(requests_.begin(), requests_.end(), request);
    if (place != requests_.end()) {
        requests_.erase(place);
        lock.unlock();
        return pool().free(request);
    }
    const bool isRunning = running_ == request;
    lock.unlock();
    request->cancel();
    if (isRunning) transport_->wake();
}

bool Connection::isIdle() const {
    const std::lock_guard lock(mutex_);
    return requests_.empty() && !running_ && responses_.empty();
}

void Connection::networkThread() {
    std::unique_lock lock(mutex_);
    while (true) {
        wakeWorker_.wait(lock, [this] { return stopped_ || !requests_.empty(); });
        if (stopped_) break;
        running_ = std::move(requests_.front());
        requests_.pop_front();
        RequestPtr request = running_;
        lock.unlock();
        ResponsePtr response = transport_->doRequest(std::move(request));
        lock.lock();
        running_ = nullptr;
        if (response->request->isCancelled()) {
            // Release the lock first, because freeing the response can run arbitrary destructors.
            lock.unlock();
            pool().free(std::move(response));
            lock.lock();
        } else {
            responses_.push_back(std::move(response));
            delivery_->wake();
        }
    }
    lock.unlock();
    LOG_INFO("thread finished");
}

void Connection::dispatchResponseCallbacks(float) {
    ResponsePtr response;
    {
        const std::lock_guard lock(mutex_);
        if (!responses_.empty()) {
            response = std::move(responses_.front());
            responses_.pop_front();
        }
        // Pause the delivery while the lock is still held. Otherwise, a response that arrives just before the pause
        // would not be delivered.
        if (responses_.empty()) engine::Scheduler::instance().pause(this);
    }
    if (!response) return;
    if (!response->request->isCancelled()) {
        const auto callback = response->request->responseCallback;  // a copy: `cancel` clears the original
        if (callback) callback(response);
    }
    pool().free(std::move(response));
}

}  // namespace qorv::net::http
