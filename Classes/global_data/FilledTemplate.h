// Text templates from the server, with placeholders for their parameters.
#pragma once
#include <string>

#include "Entity/Game/MessageData/Message.pb.h"

namespace qorv::global_data {

using MessageParameters = google::protobuf::RepeatedPtrField<pb::entity::game::message_data::MessageParameter>;

/// Replaces the placeholders in `text` with the values of the parameters.
std::string fillTemplate(std::string text, const MessageParameters& parameters);

}  // namespace qorv::global_data
