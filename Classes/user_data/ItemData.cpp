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

const schema::SoulStar::Information* SoulStarData::information() const {
    return asset_mgr::SoulStarInfoManager::instance()->informationForStatusType(message_.type());
}

engine::SpriteFrame* SoulStarData::avatar() const {
    constexpr unsigned kSmallPicture = 0;
    const auto* const row = information();
    const std::uint32_t avatarId = row ? row->avatar_class_id() : 0;
    return utility::Singleton<asset_mgr::ItemAvatarManager>::instance().avatarForId(avatarId, kSmallPicture);
}

std::string SoulStarData::name() const {
    const auto* const row = information();
    return row ? row->name() : "---";
}

std::string SoulStarData::modifierText(std::uint32_t level, const char* prefix) const {
    const auto* const row = information();
    if (!row || level > kMaxSoulStarLevel || level >= std::uint32_t(row->upgrade_size())) return "---";
    return prefix + std::to_string(row->upgrade(int(level)).modifier());
}

std::uint32_t SoulStarData::enabledLevel() const {
    return asset_mgr::MiscConfig::instance()->enabledLevelForSoulStar(message_.type());
}

bool SoulStarData::enabled() const { return PlayerData::instance().status().level() >= enabledLevel(); }

std::uint32_t SoulStarData::quantityRequiredForLevel(std::uint32_t level) const {
    level = std::min(level, kMaxSoulStarLevel);
    const auto& rows = asset_mgr::SoulStarConsumptionInfoManager::instance()->message().consumptions().consumptions();
    if (level >= std::uint32_t(rows.size())) {
        LOG_INFO("Level (%u) out of bound!", level);
        LOG_FAILED_ASSERTION();
        return rows.empty() ? 0 : std::uint32_t(rows.rbegin()->consumption());
    }
    return std::uint32_t(rows[int(level)].consumption());
}

}  // namespace qorv::user_data
