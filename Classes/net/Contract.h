// A server call as an object: what it sends, what came back, and how it ended. The calls themselves stand in
// net/contract/, by area.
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

/// Runs when the client starts it (net::Client), and again when it is invoked again: each run is built and signed anew.
class Contract {
public:
    /// Told once a run. It reads the error first, and the answer only without one. Bind it with `engine::bindAlive`:
    /// the answer may come when its receiver is gone.
    using Callback = std::function<void(const Contract&)>;

    Contract(const Contract&) = delete;
    Contract& operator=(const Contract&) = delete;
    virtual ~Contract();

    ContractId id() const { return id_; }
    virtual std::string url() const = 0;
    /// For logs and analytics.
    virtual std::string name() const;
    const Error& error() const { return error_; }
    /// The events of the answer, for the mission flow; none where the answer has no such list.
    virtual const pb::entity::game::event_data::EventList& events() const;
    /// It ends with the player's session. False: it is about the device.
    virtual bool isAboutPlayer() const { return true; }

    // Steps of a run, for the client that runs it.

    /// Builds and signs what is sent.
    virtual http::RequestPtr createRequest() = 0;
    /// Whether the call has succeeded.
    bool handleResponse(const http::ResponsePtr& response);
    void dispatch() const;
    /// For one that is not sent any more: it ends like one that has reached nobody.
    void giveUp();
    /// Identifies the request to the server, which handles it once however often it arrives. The key changes only after
    /// a response.
    const std::string& idempotencyKey();
    void setIdempotencyKey(const std::string& key) { idempotencyKey_ = key; }

protected:
    Contract(ContractId id, Callback callback);
    http::RequestPtr createRequestForPostMessage(const google::protobuf::MessageLite& message);
    /// A refusal becomes the call's error.
    void defaultCheckResultMessage(const pb::entity::common::ContactMessage& contact);

    /// Makes a new, empty answer.
    virtual void initResultMessage() = 0;
    virtual void checkResultMessage() = 0;
    /// Removes the player's changes from the response's events.
    virtual void dropChanges() {}
    virtual void logBeganEvent() const;
    virtual void logFinishedEvent() const;
    virtual void logFailedEvent() const;

    std::unique_ptr<google::protobuf::MessageLite> resultMessage_;

private:
    const ContractId id_;
    const Callback callback_;
    Error error_;
    std::string idempotencyKey_;
    unsigned session_ = 0;  // in which it was sent
};

/// What the calls differ in beside their numbers: their two messages. Made by `kMessages` (net/contract/Messages.h).
struct Messages {
    std::unique_ptr<google::protobuf::MessageLite> (*makeInput)();
    std::unique_ptr<google::protobuf::MessageLite> (*makeOutput)();
    /// Sets the login token and the signature.
    void (*sign)(google::protobuf::MessageLite& input);
    const pb::entity::common::ContactMessage& (*contact)(const google::protobuf::MessageLite& output);
    const pb::entity::game::event_data::EventList& (*events)(const google::protobuf::MessageLite& output);
};

/// A call that posts one message and gets one back. Its constructor fills the input with the arguments, where its
/// callback can read them; its readers hand out parts of the output.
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
    MessageContract(ContractId id, const Messages& messages, Callback callback);
    template <class Input>
    Input& fill() {
        return dynamic_cast<Input&>(*input_);
    }
    template <class Output>
    const Output& output() const {
        return dynamic_cast<const Output&>(*resultMessage_);
    }
    /// Fills in what is only read when the request is built.
    virtual void prepare() {}
    void initResultMessage() override;
    void checkResultMessage() override;
    void dropChanges() override;

private:
    const Messages& messages_;
    std::unique_ptr<google::protobuf::MessageLite> input_;
};

class GameContract : public MessageContract {
public:
    std::string url() const override;

protected:
    using MessageContract::MessageContract;
};

class GatewayContract : public MessageContract {
public:
    std::string url() const override;

protected:
    using MessageContract::MessageContract;
};

}  // namespace qorv::net::remote_api
