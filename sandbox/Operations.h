// What a server understands: the path of each operation, with its two messages.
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
    const char* messages;          // package and name, without "Input" and "Output"
    const char* output = nullptr;  // where the answer has another name

    std::string inputName() const;
    std::string outputName() const;
    std::unique_ptr<google::protobuf::MessageLite> makeInput() const;
    std::unique_ptr<google::protobuf::MessageLite> makeOutput() const;
    bool isOfGateway() const;
};

/// Null for a path that no server knows.
const Operation* findOperation(std::string_view path);

/// Sets every required field that is missing, at every depth, to its default: what is a success without further words.
void complete(google::protobuf::MessageLite& message);
void setDefault(google::protobuf::Message& message, const google::protobuf::FieldDescriptor* field);

/// What a call asks for: its signature differs from try to try.
std::string unsignedBytes(const google::protobuf::MessageLite& input);
/// What every answer holds: 0, or the reason for a refusal.
int codeOf(const google::protobuf::MessageLite& output);
/// Where an answer tells what else has happened; null where it has no place for that.
qorv::pb::entity::game::event_data::EventList* eventsOf(google::protobuf::MessageLite& output);

}  // namespace sandbox
