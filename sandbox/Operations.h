// Table of the operations that the servers support: the path of each one, with its input and output messages.
#pragma once
#include <memory>
#include <string>
#include <string_view>

namespace google::protobuf {
class FieldDescriptor;
class Message;
class MessageLite;
}  // namespace google::protobuf
namespace qorv::pb::entity::game::event_data {
class EventList;
}

namespace sandbox {

struct Operation {
    const char* path;
    const char* messageName;       // package and name of the messages, without the suffix "Input" or "Output"
    const char* output = nullptr;  // name of the output message, if it differs from `messageName`

    std::string inputName() const;
    std::string outputName() const;
    std::unique_ptr<google::protobuf::MessageLite> createInput() const;
    std::unique_ptr<google::protobuf::MessageLite> createOutput() const;
    bool isGatewayOperation() const;
};

/// Returns null if no server supports this path.
const Operation* findOperation(std::string_view path);

/// Sets every missing required field to its default value, including fields of nested messages. In a response, the
/// default result code means success.
void fillRequiredFields(google::protobuf::MessageLite& message);
void setDefault(google::protobuf::Message& message, const google::protobuf::FieldDescriptor* field);

/// Returns the result code of a response: 0 for success, otherwise the reason for the refusal.
int resultCodeOf(const google::protobuf::MessageLite& output);
/// Returns the response's list of events, or null if this type of response has none.
qorv::pb::entity::game::event_data::EventList* eventsOf(google::protobuf::MessageLite& output);

}  // namespace sandbox
