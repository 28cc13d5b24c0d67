#include "net/Client.h"

#include "net/Contract.h"
#include "net/http/Connection.h"
#include "utility/Logger.h"
#include "utility/Session.h"

namespace qorv::net {

Client* Client::instance() {
    static auto* const client = new Client;
    return client;
}

Client::Client() : connection_(new http::Connection) {
    TRACE_CONSTRUCTION();
    if (!connection_->init()) LOG_INFO("httpConnection_->init() failed!");  // not fatal: each request retries `init()`
}

bool Client::invoke(const std::shared_ptr<remote_api::Contract>& contract) {
    queue_.push_back({contract, utility::Session::number()});
    runNext();
    return true;
}

void Client::reset() {
    queue_.clear();
    running_ = nullptr;
    runningRequest_ = nullptr;
}

void Client::runNext() {
    while (!running_ && !queue_.empty()) {
        const Waiting next = std::move(queue_.front());
        queue_.pop_front();
        if (next.session != utility::Session::number() && next.contract->isAboutPlayer()) {
            next.contract->giveUp();  // if it were sent, it would be signed with the next player's token
            continue;
        }
        running_ = next.contract;
        sendRunningRequest();
    }
}

void Client::sendRunningRequest() {
    runningRequest_ = running_->createRequest();
    runningRequest_->headers.push_back("Idempotency-Key: " + running_->idempotencyKey());
    runningRequest_->responseCallback = [this](const http::ResponsePtr& response) { handleResponse(response); };
    connection_->addRequest(runningRequest_);
}

void Client::handleResponse(const http::ResponsePtr& response) {
    if (response->request != runningRequest_) {
        LOG_INFO("Error response");
        return ASSERTION_LINE();
    }
    ++answers_;
    running_->handleResponse(response);
    running_->dispatch();
    // Reset `running_` after the callback, so that calls invoked by the callback are queued behind those that are
    // already waiting.
    running_ = nullptr;
    runningRequest_ = nullptr;
    runNext();
}

}  // namespace qorv::net
