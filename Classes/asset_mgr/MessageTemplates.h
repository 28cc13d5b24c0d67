// Game-data table of mail texts, with placeholders for their parameters.
#pragma once
#include "asset_mgr/Table.h"

namespace qorv::pb::entity::game::message_data {
class Message_All;
}

namespace qorv::asset_mgr {

class MessageTemplates : public Table<MessageTemplates>,
                         public SimpleProtobufHolder<pb::entity::game::message_data::Message_All> {
public:
    static constexpr auto kPath = "%s/information/item/message_templates.bin";
    std::string stringForClassId(std::uint32_t messageClassId) const;
};

}  // namespace qorv::asset_mgr
