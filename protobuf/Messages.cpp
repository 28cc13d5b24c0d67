#include "protobuf/Messages.h"

#include <google/protobuf/message_lite.h>

namespace qorv::pb {

bool parse(std::string_view bytes, google::protobuf::MessageLite& message) {
    // Asked separately: a parse that also checks writes its own line to the standard error output.
    return message.ParsePartialFromArray(bytes.data(), int(bytes.size())) && message.IsInitialized();
}

std::string serialize(const google::protobuf::MessageLite& message) {
    std::string bytes;
    message.SerializePartialToString(&bytes);
    return bytes;
}

}  // namespace qorv::pb
