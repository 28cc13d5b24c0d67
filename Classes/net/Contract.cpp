#include "net/Contract.h"

#include <algorithm>
#include <random>

#include "Entity/Common/ContactMessage.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "TalkingDataSdk.h"
#include "global_data/AccountManager.h"
#include "net/PlayerVersion.h"
#include "net/UrlManager.h"
#include "net/http/Pool.h"
#include "protobuf/Messages.h"
#include "utility/Logger.h"
#include "utility/Session.h"

namespace qorv::net::remote_api {
namespace {

// Levels of the analytics events. Events above level 3 aren't reported.
constexpr int kBeganEventLevel = 3, kFinishedEventLevel = 5, kFailedEventLevel = 1;
constexpr const char* kNoMoreParameters = nullptr;  // terminates the variadic arguments of an analytics event

std::string createIdempotencyKey() {
    std::random_device randomNumber;
    std::string key;
    for (int i = 0; i < 4; ++i) key += std::to_string(randomNumber()) + '-';
    return key;
}

}  // namespace

Contract::Contract(ContractId id, Callback callback)
    : id_(id), callback_(std::move(callback)), idempotencyKey_(createIdempotencyKey()) {
    TRACE_CONSTRUCTION();
}
Contract::~Contract() {
    giveUp();
    TRACE_DESTRUCTION();
}

void Contract::giveUp() {
    const bool belongsToCurrentSession = requestSession_ == utility::Session::number();
    if (isOutcomeUnknown_ && belongsToCurrentSession) global_data::AccountManager::instance().reloginRequired_ = true;
    isOutcomeUnknown_ = false;
}

std::string Contract::name() const { return UrlManager::contractNameForContract(id_); }

const pb::entity::game::event_data::EventList& Contract::events() const {
    return pb::entity::game::event_data::EventList::default_instance();
}

http::RequestPtr Contract::createRequestForPostMessage(const google::protobuf::MessageLite& message) {
    logBeganEvent();
    http::RequestPtr request = utility::Singleton<http::Pool>::instance().createRequest(url(), id_);
    request->method = http::Request::kPost;
    request->body = pb::serialize(message);
    request->headers.push_back("Player-Version: " + PlayerVersion::instance().requestHeader());
    requestSession_ = utility::Session::number();
    return request;
}

bool Contract::handleResponse(const http::ResponsePtr& response) {
    initResultMessage();
    if (!response->isSuccess()) {
        LOG_INFO("kCommunicateFailed, URL:%s contractId:%d HTTP code:%d ", response->request->url.c_str(), id_,
                 response->status);
        error_.set(Error::kCommunicateFailed);
    } else if (!response->parseResponseData(*resultMessage_)) {
        LOG_INFO("kParseFailed, contractId:%d", id_);
        error_.set(Error::kParseFailed);
    } else {
        // Ignore the player version in a response from an earlier session, because the changes in this response won't
        // be applied to the player's data.
        const bool isFromCurrentSession = requestSession_ == utility::Session::number();
        if (isFromCurrentSession) {
            const bool hasNewChanges = PlayerVersion::instance().updateFromResponse(response->playerVersion);
            if (!hasNewChanges) removePlayerChanges();  // the client has already applied them
        }
        error_.set(Error::kNoError);
        checkResultMessage();
    }
    updateOutcome(*response);
    const bool succeeded = error_.kind() == Error::kNoError;
    if (succeeded)
        logFinishedEvent();
    else
        logFailedEvent();
    return succeeded;
}

/// Updates `isOutcomeUnknown_` after each attempt. If the server rejects a retry, the outcome stays unknown, because
/// the server may have carried out an earlier attempt.
void Contract::updateOutcome(const http::Response& response) {
    constexpr int kCancelledStatus = 410;  // HTTP status with which the server confirms a cancellation
    const bool isCancelled = isCancellationRequested_ && response.status == kCancelledStatus;
    const bool isRefused = error_.kind() == Error::kContactError;
    const bool supportsCancellations = PlayerVersion::instance().isKnown();
    if (isCancelled || error_.kind() == Error::kNoError)
        isOutcomeUnknown_ = false;
    else if (response.wasRequestSent && !isRefused)
        isOutcomeUnknown_ = needsIdempotencyKey() && supportsCancellations;
}

/// Sets the call's error if the server has rejected the request. `contact` is the result code and message in the
/// response.
void Contract::defaultCheckResultMessage(const pb::entity::common::ContactMessage& contact) {
    const bool isAccepted = contact.code() == 0;
    if (isAccepted) return;
    LOG_INFO("Contact error: %d, message:%s comment:%s", contact.code(), contact.text().c_str(),
             contact.comment().c_str());
    error_.setContactError(contact.code(), contact.comment(), contact.text());
}

void Contract::dispatch() const {
    if (callback_) callback_(*this);
}

void Contract::failWithoutSending() {
    error_.set(Error::kCommunicateFailed);
    dispatch();
}

void Contract::logBeganEvent() const {
    TalkingDataSdk::instance().contractInvokeBegan(kBeganEventLevel, name().c_str(), kNoMoreParameters);
}
void Contract::logFinishedEvent() const {
    TalkingDataSdk::instance().contractInvokeFinished(kFinishedEventLevel, name().c_str());
}
void Contract::logFailedEvent() const {
    TalkingDataSdk::instance().contractInvokeFailed(kFailedEventLevel, name().c_str(), error_.message().c_str(),
                                                    kNoMoreParameters);
}

MessageContract::MessageContract(ContractId id, const MessageTypes& messageTypes, Callback callback)
    : Contract(id, std::move(callback)), messageTypes_(messageTypes), input_(messageTypes.createInput()) {
    MessageContract::initResultMessage();
}
MessageContract::~MessageContract() = default;

http::RequestPtr MessageContract::createRequest() {
    updateInput();
    messageTypes_.sign(*input_);
    return createRequestForPostMessage(*input_);
}

void MessageContract::initResultMessage() { resultMessage_ = messageTypes_.createOutput(); }

void MessageContract::removePlayerChanges() {
    using pb::entity::game::event_data::EventList;
    const EventList& eventList = messageTypes_.eventsOf(*resultMessage_);
    const bool hasEvents = &eventList != &EventList::default_instance();
    if (!hasEvents) return;
    auto& events = *const_cast<EventList&>(eventList).mutable_events();  // safe: `resultMessage_` itself isn't const
    events.erase(std::remove_if(events.begin(), events.end(),
                                [](const auto& event) { return event.event() == EventList::DIFF_DATA; }),
                 events.end());
}

void MessageContract::checkResultMessage() { defaultCheckResultMessage(messageTypes_.contactOf(*resultMessage_)); }

const pb::entity::game::event_data::EventList& MessageContract::events() const {
    return messageTypes_.eventsOf(*resultMessage_);
}

std::string GameContract::url() const {
    return UrlManager::urlForContractWithServer(id(), UrlManager::instance()->gameServerAddress());
}
std::string GatewayContract::url() const {
    return UrlManager::urlForContractWithServer(id(), UrlManager::instance()->gatewayAddress());
}

}  // namespace qorv::net::remote_api
