#include "asset_mgr/VipInfoManager.h"

#include "Entity/Game/UserData/VIP.pb.h"
#include "asset_mgr/SimpleProtobufHolder.inl"

namespace qorv::asset_mgr {

using namespace pb::entity::game::user_data;

template class SimpleProtobufHolder<VIP_All>;

const VIP_Information* VipInfoManager::informationForLevel(std::uint32_t vipLevel) const {
    return findRecord(message().vip_list(), &VIP_Information::vip_level, vipLevel);
}

}  // namespace qorv::asset_mgr
