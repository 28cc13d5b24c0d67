#include "net/Contract.h"

#include <algorithm>
#include <random>

#include "Entity/Common/ContactMessage.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "TalkingDataSdk.h"
#include "net/PlayerVersion.h"
#include "net/UrlManager.h"
#include "net/http/Pool.h"
#include "protobuf/Messages.h"
#include "utility/Logger.h"
#include "utility/Session.h"

namespace qorv::net::remote_api {
namespace {

// Levels of the analytics events. Events above level 3 aren't reported.
constexpr int kBeganLevel = 3, kFinishedLevel = 5, kFailedLevel = 1;

}  // namespace

Contract::Contract(ContractId id, Callback callback) : id_(id), callback_(std::move(callback)) { TRACE_CONSTRUCTION(); }
Contract::~Contract() { TRACE_DESTRUCTION(); }

std::string Contract::name() const { return UrlManager::contractNameForContract(id_); }

const pb::entity::game::event_data::EventList& Contract::events() const {
    return pb::entity::game::event_data::EventList::default_instance();
}

http::RequestPtr Contract::createRequestForPostMessage(const google::protobuf::MessageLite& message) {
    logBeganEvent();
    http::RequestPtr request = utility::Singleton<http::Pool>::instance().createRequest(url(), id_);
    request->method = http::Request::kPost;
    request->body = pb::serialize(message);
    request->headers.push_back("Player-Version: " + PlayerVersion::instance().held());
    session_ = utility::Session::number();
    return request;
}

bool Contract::handleResponse(const http::ResponsePtr& response) {
    initResultMessage();
    if (!response->isGood()) {
        LOG_INFO("kCommunicateFailed, URL:%s contractId:%d HTTP code:%d ", response->request->url.c_str(), id_,
                 response->status);
        error_.set(Error::kCommunicateFailed);
    } else if (!response->parseResponseData(*resultMessage_)) {
        LOG_INFO("kParseFailed, contractId:%d", id_);
        error_.set(Error::kParseFailed);
    } else {
        idempotencyKey_.clear();
        // If the session has ended since the request was sent, the changes in the response won't be applied, so they
        // must not advance the player's data version.
        const bool isOld = session_ != utility::Session::number();
        if (!isOld && !PlayerVersion::instance().advance(response->playerVersion)) dropChanges();
        error_.set(Error::kNoError);
        checkResultMessage();
    }
    const bool succeeded = error_.kind() == Error::kNoError;
    succeeded ? logFinishedEvent() : logFailedEvent();
    return succeeded;
}

const std::string& Contract::idempotencyKey() {
    if (idempotencyKey_.empty()) {
        std::random_device source;
        for (int part = 0; part < 4; ++part) idempotencyKey_ += std::to_string(source()) + '-';
    }
    return idempotencyKey_;
}

void Contract::defaultCheckResultMessage(const pb::entity::common::ContactMessage& contact) {
    if (contact.code() == 0) return;
    LOG_INFO("Contact error: %d, message:%s comment:%s", contact.code(), contact.text().c_str(),
             contact.comment().c_str());
    error_.setContactError(contact.code(), contact.comment(), contact.text());
}

void Contract::dispatch() const {
    if (callback_) callback_(*this);
}

void Contract::giveUp() {
    error_.set(Error::kCommunicateFailed);
    dispatch();
}

void Contract::logBeganEvent() const {
    TalkingDataSdk::instance().contractInvokeBegan(kBeganLevel, name().c_str(), nullptr);
}
void Contract::logFinishedEvent() const {
    TalkingDataSdk::instance().contractInvokeFinished(kFinishedLevel, name().c_str());
}
void Contract::logFailedEvent() const {
    TalkingDataSdk::instance().contractInvokeFailed(kFailedLevel, name().c_str(), error_.message().c_str(), nullptr);
}

MessageContract::MessageContract(ContractId id, const Messages& messages, Callback callback)
    : Contract(id, std::move(callback)), messages_(messages), input_(messages.makeInput()) {
    MessageContract::initResultMessage();
}
MessageContract::~MessageContract() = default;

http::RequestPtr MessageContract::createRequest() {
    prepare();
    messages_.sign(*input_);
    return createRequestForPostMessage(*input_);
}

void MessageContract::initResultMessage() { resultMessage_ = messages_.makeOutput(); }
void MessageContract::dropChanges() {
    using pb::entity::game::event_data::EventList;
    const EventList& events = messages_.events(*resultMessage_);
    if (&events == &EventList::default_instance()) return;
    auto& list = *const_cast<EventList&>(events).mutable_events();  // safe: `resultMessage_` itself isn't const
    list.erase(std::remove_if(list.begin(), list.end(),
                              [](const auto& event) { return event.event() == EventList::DIFF_DATA; }),
               list.end());
}
void MessageContract::checkResultMessage() { defaultCheckResultMessage(messages_.contact(*resultMessage_)); }

const pb::entity::game::event_data::EventList& MessageContract::events() const {
    return messages_.events(*resultMessage_);
}

std::string GameContract::url() const {
    return UrlManager::urlForContractWithServer(id(), UrlManager::instance()->gameServerAddress());
}
std::string GatewayContract::url() const {
    return UrlManager::urlForContractWithServer(id(), UrlManager::instance()->gatewayAddress());
}

}  // namespace qorv::net::remote_api
