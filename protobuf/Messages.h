// Functions that parse and serialize protobuf messages.
#pragma once
#include <string>
#include <string_view>

namespace google::protobuf {
class MessageLite;
}

namespace qorv::pb {

/// Parses a message. Returns false if the bytes are invalid or a required field is missing. Unlike the library's own
/// functions, it doesn't write errors to the standard error output.
bool parse(std::string_view bytes, google::protobuf::MessageLite& message);

/// Serializes a message, even if required fields are missing. The receiver has to check them.
std::string serialize(const google::protobuf::MessageLite& message);

}  // namespace qorv::pb
