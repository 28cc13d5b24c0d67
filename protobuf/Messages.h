// Functions that parse and serialize protobuf messages.
#pragma once
#include <string>
#include <string_view>

namespace google::protobuf {
class MessageLite;
}

namespace qorv::pb {

/// Parses a message. Returns false if the bytes are invalid or a required field is missing. Unlike protobuf's own
/// functions, it doesn't print errors to stderr.
bool parse(std::string_view bytes, google::protobuf::MessageLite& message);

/// Serializes a message, even if required fields are missing. The receiver must check them.
std::string serialize(const google::protobuf::MessageLite& message);

}  // namespace qorv::pb
