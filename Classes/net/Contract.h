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

/// A server call: its request, its response and its error. `net::Client` runs it. To retry the call, invoke the same
/// object again: each run builds and signs a new request, but has the same idempotency key.
class Contract {
public:
    /// Called once per run. The callback must check the error first: the response is only valid if there is none. Bind
    /// the callback with `engine::bindWeak`: its receiver may be destroyed before the response arrives.
    using Callback = std::function<void(const Contract&)>;

    Contract(const Contract&) = delete;
    Contract& operator=(const Contract&) = delete;
    virtual ~Contract();

    ContractId id() const { return id_; }
    virtual std::string url() const = 0;
    /// Name of the call in logs and analytics.
    virtual std::string name() const;
    const Error& error() const { return error_; }
    /// The events in the response, which the mission flow processes. Empty if this kind of response has no events.
    virtual const pb::entity::game::event_data::EventList& events() const;
    /// Whether the call belongs to the player's session. Such a call isn't sent after the session has ended. False for
    /// calls that only concern the device.
    virtual bool belongsToSession() const { return true; }

    // The following functions are for the code that sends the call, such as `Client`.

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
    /// Whether the server may have carried out the request, although the response was lost. Always false for calls
    /// without an idempotency key, and if the server doesn't support cancellations.
    bool isOutcomeUnknown() const { return isOutcomeUnknown_; }
    /// Ends the call. If its outcome is still unknown, the player has to log in again, which reloads all data. The
    /// destructor also calls this function.
    void giveUp();
    /// From now on, each run asks the server to cancel the request. If the request was already carried out, the server
    /// repeats the response instead.
    void requestCancellation() { isCancellationRequested_ = true; }
    bool isCancellationRequested() const { return isCancellationRequested_; }
    /// Whether the player loses something if he logs in again instead of receiving the response.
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

/// A call that sends one message and receives one. Each subclass has a constructor that writes its arguments to the
/// input message, where the callback can read them again, and getters that return parts of the output message.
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

/// A call that does no harm if its request arrives late or several times, such as one that only fetches data.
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
