// What a server understands: the path of each operation, with its two messages.
#pragma once
#include <memory>
#include <string>
#include <string_view>

namespace google::protobuf {
class Message;
class MessageLite;
}  // namespace google::protobuf

namespace sandbox {

struct Operation {
    const char* path;
    const char* messages;          // package and name, without "Input" and "Output"
    const char* output = nullptr;  // where the answer has another name

    std::unique_ptr<google::protobuf::MessageLite> makeInput() const;
    std::unique_ptr<google::protobuf::MessageLite> makeOutput() const;
    bool isOfGateway() const;
};

/// Null for a path that no server knows.
const Operation* findOperation(std::string_view path);

/// Sets every required field that is missing, at every depth, to its default: what is a success without further words.
void complete(google::protobuf::MessageLite& message);

}  // namespace sandbox
