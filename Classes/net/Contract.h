// Base classes of the server calls. The calls themselves are defined in net/contract/.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "net/Error.h"
#include "net/http/Request.h"

namespace qorv::pb::entity::common {
class ContactMessage;
}
namespace qorv::pb::entity::game::event_data {
class EventList;
}

namespace qorv::net::remote_api {

enum ContractId : int;

/// A server call with its request, response and error. `net::Client` sends it. To retry the call, invoke the same
/// object again: each attempt builds and signs a new request, but reuses the idempotency key.
class Contract {
public:
    /// Called once per attempt. The callback must check `error()` first: the response is only valid if there is no
    /// error. Bind the callback with `engine::bindWeak`: its receiver may be destroyed before the response arrives.
    using Callback = std::function<void(const Contract&)>;

    Contract(const Contract&) = delete;
    Contract& operator=(const Contract&) = delete;
    virtual ~Contract();

    ContractId id() const { return id_; }
    virtual std::string url() const = 0;
    /// Name of the call in logs and analytics.
    virtual std::string name() const;
    const Error& error() const { return error_; }
    /// The response's events: changes to the player's data, and popups to show. `mission::MissionFlow` processes them.
    /// Empty if this kind of response has no events.
    virtual const pb::entity::game::event_data::EventList& events() const;
    /// Whether the call is tied to the player's session: if so, it isn't sent once the session has ended. False for
    /// calls that only concern the device.
    virtual bool belongsToSession() const { return true; }

    // --- For the code that sends the call, such as `Client`

    /// Builds and signs the request.
    virtual http::RequestPtr createRequest() = 0;
    /// Parses the response. Returns whether the call succeeded.
    bool handleResponse(const http::ResponsePtr& response);
    void dispatch() const;
    /// Ends a call that won't be sent: sets the same error as for a failed connection, then runs the callback.
    void failWithoutSending();
    /// Whether the server must carry out the request only once, even if it arrives several times.
    virtual bool needsIdempotencyKey() const { return false; }
    const std::string& idempotencyKey() const { return idempotencyKey_; }
    /// Whether the server may have carried out the request although the client received no valid response. Not tracked,
    /// and therefore always false, for calls without an idempotency key and for servers that don't support
    /// cancellations.
    bool isOutcomeUnknown() const { return isOutcomeUnknown_; }
    /// Ends the call: it can no longer be retried or cancelled. If its outcome is still unknown, the player has to log
    /// in again, which reloads all data. The destructor also calls this function.
    void giveUp();
    /// Turns all later attempts into cancellations. If the server has already carried out the request, it returns the
    /// original response instead of cancelling.
    void requestCancellation() { isCancellationRequested_ = true; }
    bool isCancellationRequested() const { return isCancellationRequested_; }
    /// Whether the response contains a result that can't be recovered by logging in again, such as the result of a
    /// training session. If so, a failed cancellation must be retried until the server has responded.
    virtual bool requiresResponse() const { return false; }

protected:
    Contract(ContractId id, Callback callback);
    http::RequestPtr createRequestForPostMessage(const google::protobuf::MessageLite& message);
    /// Sets the call's error if the server rejected the request.
    void defaultCheckResultMessage(const pb::entity::common::ContactMessage& contact);

    /// Creates an empty response message.
    virtual void initResultMessage() = 0;
    virtual void checkResultMessage() = 0;
    /// Removes the changes to the player's data from the events in the response. Called if the client already has these
    /// changes.
    virtual void removePlayerChanges() {}
    virtual void logBeganEvent() const;
    virtual void logFinishedEvent() const;
    virtual void logFailedEvent() const;

    std::unique_ptr<google::protobuf::MessageLite> resultMessage_;

private:
    void updateOutcome(const http::Response& response);

    const ContractId id_;
    const Callback callback_;
    Error error_;
    const std::string idempotencyKey_;
    bool isOutcomeUnknown_ = false;
    bool isCancellationRequested_ = false;
    unsigned requestSession_ = 0;  // session in which the request was sent
};

/// Functions that depend on the message types of a server call. `kMessageTypes` (net/contract/Messages.h) defines them
/// for each pair of types.
struct MessageTypes {
    std::unique_ptr<google::protobuf::MessageLite> (*createInput)();
    std::unique_ptr<google::protobuf::MessageLite> (*createOutput)();
    /// Sets the login token and the signature.
    void (*sign)(google::protobuf::MessageLite& input);
    const pb::entity::common::ContactMessage& (*contactOf)(const google::protobuf::MessageLite& output);
    const pb::entity::game::event_data::EventList& (*eventsOf)(const google::protobuf::MessageLite& output);
};

/// Contract with one request message (`input`) and one response message (`output`). Subclass constructors fill the
/// request from their arguments, which the callback can read back with `input()`. Getters return parts of the response.
class MessageContract : public Contract {
public:
    ~MessageContract() override;
    template <class Input>
    const Input& input() const {
        return dynamic_cast<const Input&>(*input_);
    }
    const pb::entity::game::event_data::EventList& events() const override;
    http::RequestPtr createRequest() override;

protected:
    MessageContract(ContractId id, const MessageTypes& messageTypes, Callback callback);
    template <class Input>
    Input& input() {
        return dynamic_cast<Input&>(*input_);
    }
    template <class Output>
    const Output& output() const {
        return dynamic_cast<const Output&>(*resultMessage_);
    }
    /// Called before each request is built. Fills in values that may have changed since the call was created.
    virtual void updateInput() {}
    void initResultMessage() override;
    void checkResultMessage() override;
    void removePlayerChanges() override;

private:
    const MessageTypes& messageTypes_;
    std::unique_ptr<google::protobuf::MessageLite> input_;
};

class GameContract : public MessageContract {
public:
    std::string url() const override;
    bool needsIdempotencyKey() const override { return true; }

protected:
    using MessageContract::MessageContract;
};

/// Call whose request may safely arrive late or more than once, for example because it only fetches data.
class GameQuery : public GameContract {
public:
    bool needsIdempotencyKey() const override { return false; }

protected:
    using GameContract::GameContract;
};

class GatewayContract : public MessageContract {
public:
    std::string url() const override;

protected:
    using MessageContract::MessageContract;
};

}  // namespace qorv::net::remote_api
