// Implements `MessageTypes` for the request and response types of the server calls. Only included by the source files
// that define the calls.
#pragma once
#include "Entity/Common/ContactMessage.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "net/Contract.h"
#include "net/ContractId.h"
#include "net/builder/SignMessageBuilder.h"

namespace qorv::net::remote_api {

/// Signs all payload messages of an `Input`. They must be hashed in the same order as on the server, which differs from
/// the order of the fields: for example, the account comes before the token.
template <class Input>
void sign(google::protobuf::MessageLite& message) {
    auto& input = static_cast<Input&>(message);
    if constexpr (requires { input.token(); }) builder::entity::common::TokenBuilder::output(input.mutable_token());
    auto& signature = builder::entity::common::SignMessageBuilder::instance();
    if constexpr (requires { input.client(); }) signature.input(input.client());
    if constexpr (requires { input.user(); }) signature.input(input.user());
    if constexpr (requires { input.token(); }) signature.input(input.token());
    if constexpr (requires { input.data(); }) signature.input(input.data());
    if constexpr (requires { input.equipment_info(); }) signature.input(input.equipment_info());
    if constexpr (requires { input.skill_info(); }) signature.input(input.skill_info());
    if constexpr (requires { input.current_formation(); }) signature.input(input.current_formation());
    signature.output(input.mutable_sign());
}

/// Returns the events of an `Output`, or an empty list if this type has none. The parameter is a `MessageLite`, so that
/// `MessageTypes` can store a pointer to this function for any message type.
template <class Output>
const pb::entity::game::event_data::EventList& eventsOf(const google::protobuf::MessageLite& output) {
    if constexpr (requires(const Output& message) { message.events(); })
        return static_cast<const Output&>(output).events();
    else
        return pb::entity::game::event_data::EventList::default_instance();
}

template <class Message>
std::unique_ptr<google::protobuf::MessageLite> createMessage() {
    return std::make_unique<Message>();
}

template <class Output>
const pb::entity::common::ContactMessage& contactOf(const google::protobuf::MessageLite& output) {
    return static_cast<const Output&>(output).contact();
}

template <class Input, class Output>
inline constexpr MessageTypes kMessageTypes = {createMessage<Input>, createMessage<Output>, sign<Input>,
                                               contactOf<Output>, eventsOf<Output>};

}  // namespace qorv::net::remote_api
