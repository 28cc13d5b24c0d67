// Texts of the server with places for its parameters.
#pragma once
#include <string>

#include "Entity/Game/MessageData/Message.pb.h"

namespace qorv::global_data {

using MessageParameters = google::protobuf::RepeatedPtrField<pb::entity::game::message_data::MessageParameter>;

/// Puts each value in every place of its key, one parameter after the other.
std::string filledTemplate(std::string text, const MessageParameters& parameters);

}  // namespace qorv::global_data
