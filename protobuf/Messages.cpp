#include "protobuf/Messages.h"

#include <google/protobuf/message_lite.h>

namespace qorv::pb {

bool parse(std::string_view bytes, google::protobuf::MessageLite& message) {
    // Check the required fields separately, because `ParseFromArray` would print errors to stderr.
    return message.ParsePartialFromArray(bytes.data(), int(bytes.size())) && message.IsInitialized();
}

std::string serialize(const google::protobuf::MessageLite& message) {
    std::string bytes;
    message.SerializePartialToString(&bytes);
    return bytes;
}

}  // namespace qorv::pb
