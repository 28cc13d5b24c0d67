#include "user_data/ItemData.h"

#include "Entity/Game/UserData/SoulStarConsumption.pb.h"
#include "asset_mgr/Avatars.h"
#include "asset_mgr/CostTables.h"
#include "asset_mgr/ItemInfoManager.h"
#include "asset_mgr/MiscConfig.h"
#include "user_data/PlayerData.h"
#include "utility/Logger.h"

namespace qorv::user_data {

ItemData::ItemData(const schema::Item& item)
    : Record(item, asset_mgr::ItemInfoManager::instance()->informationForClassId(item.item_class_id()), "item data",
             item.item_class_id(), __PRETTY_FUNCTION__) {}

std::shared_ptr<ItemData> ItemData::itemDataWithClassId(std::uint32_t classId) {
    schema::Item item;
    item.set_item_class_id(classId);
    item.set_quantity(0);
    return std::make_shared<ItemData>(item);
}

bool ItemData::useable() const {
    return information().item_type() == schema::Item_ItemType_Consumables ||
           information().item_type() == schema::Item_ItemType_DrawCard;
}

engine::SpriteFrame* ItemData::avatar(unsigned category) const {
    return utility::Singleton<asset_mgr::ItemAvatarManager>::instance().avatarForId(information().avatar_class_id(),
                                                                                    category);
}

std::uint32_t SoulStarData::enabledLevel() const {
    return asset_mgr::MiscConfig::instance()->enabledLevelForSoulStar(message_.type());
}

bool SoulStarData::enabled() const { return PlayerData::instance().status().level() >= enabledLevel(); }

std::uint32_t SoulStarData::quantityRequiredForLevel(std::uint32_t level) const {
    constexpr std::uint32_t kHighestLevel = 150;
    level = std::min(level, kHighestLevel);
    const auto& levels = asset_mgr::SoulStarConsumptionInfoManager::instance()->message().consumptions().consumptions();
    if (level >= std::uint32_t(levels.size())) {
        LOG_INFO("Level (%u) out of bound!", level);
        ASSERTION_LINE();
        return levels.empty() ? 0 : std::uint32_t(levels.rbegin()->consumption());
    }
    return std::uint32_t(levels[int(level)].consumption());
}

}  // namespace qorv::user_data
