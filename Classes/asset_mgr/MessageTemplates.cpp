/*
 * Finds a mail text by scanning the loaded templates in order; the first row with the ID wins, and
 * an unknown ID gives an empty string.
 */
#include "asset_mgr/MessageTemplates.h"

#include "Entity/Game/MessageData/Message.pb.h"
#include "asset_mgr/SimpleProtobufHolder.inl"

namespace qorv::asset_mgr {

template class SimpleProtobufHolder<pb::entity::game::message_data::Message_All>;

std::string MessageTemplates::stringForClassId(std::uint32_t messageClassId) const {
    for (const auto& row : message().message_class_list())
        if (row.message_class_id() == messageClassId) return row.message_template();
    return {};
}

}  // namespace qorv::asset_mgr
