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
    queuedContracts_.push_back({contract, utility::Session::number()});
    runNext();
    return true;
}

void Client::reset() {
    queuedContracts_.clear();
    currentContract_ = nullptr;
    currentRequest_ = nullptr;
}

void Client::runNext() {
    while (!currentContract_ && !queuedContracts_.empty()) {
        const auto [contract, session] = std::move(queuedContracts_.front());
        queuedContracts_.pop_front();
        const bool hasSessionEnded = session != utility::Session::number();
        if (hasSessionEnded && contract->belongsToSession()) {
            contract->failWithoutSending();  // sending it now would sign it with the next player's token
            continue;
        }
        currentContract_ = contract;
        sendCurrentContract();
    }
}

void Client::sendCurrentContract() {
    currentRequest_ = currentContract_->createRequest();
    if (currentContract_->needsIdempotencyKey())
        currentRequest_->headers.push_back("Idempotency-Key: " + currentContract_->idempotencyKey());
    if (currentContract_->isCancellationRequested()) {
        currentRequest_->headers.push_back("Request-Cancelled: true");
        // Use a short timeout, because the player is waiting. If the cancellation fails, the game continues anyway,
        // unless the player needs the response.
        if (!currentContract_->requiresResponse()) currentRequest_->timeoutSeconds = 10;
    }
    currentRequest_->responseCallback = [this](const http::ResponsePtr& response) { handleResponse(response); };
    connection_->addRequest(currentRequest_);
}

void Client::handleResponse(const http::ResponsePtr& response) {
    if (response->request != currentRequest_) {
        LOG_INFO("Error response");
        LOG_FAILED_ASSERTION();
        return;
    }
    ++responseCount_;  // lets a running background sync detect that its values may be stale
    currentContract_->handleResponse(response);
    currentContract_->dispatch();
    // Reset `currentContract_` after the callback, so that calls invoked by the callback are queued behind those that
    // are already waiting.
    currentContract_ = nullptr;
    currentRequest_ = nullptr;
    runNext();
}

}  // namespace qorv::net
