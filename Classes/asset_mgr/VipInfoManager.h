// Game-data table of the VIP levels and their benefits.
#pragma once
#include "asset_mgr/Table.h"

namespace qorv::pb::entity::game::user_data {
class VIP_All;
class VIP_Information;
}  // namespace qorv::pb::entity::game::user_data

namespace qorv::asset_mgr {

class VipInfoManager : public Table<VipInfoManager>, public SimpleProtobufHolder<pb::entity::game::user_data::VIP_All> {
public:
    static constexpr auto kPath = "%s/information/item/vip.bin";
    const pb::entity::game::user_data::VIP_Information* informationForLevel(std::uint32_t vipLevel) const;
};

}  // namespace qorv::asset_mgr
