// Reading and writing whole messages, for everything that comes from outside or goes there.
#pragma once
#include <string>
#include <string_view>

namespace google::protobuf {
class MessageLite;
}

namespace qorv::pb {

/// False when the bytes are no such message, or a required field is missing anywhere in it. The library itself stays
/// silent about it.
bool parse(std::string_view bytes, google::protobuf::MessageLite& message);

/// The bytes of a message, also of one that lacks a required field: the reader decides about it.
std::string serialize(const google::protobuf::MessageLite& message);

}  // namespace qorv::pb
