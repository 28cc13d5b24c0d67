/*
 * Answers price and name queries for shop items by searching the loaded message, and fills two ID
 * lists for the shop's display while loading. The currency functions go through `priceIn`, which
 * finds the item, compares its currency and lets `priceOf` choose between the sale price and the
 * normal one. Redeemable items are only tested for presence.
 */
#include "asset_mgr/ShopTables.h"

#include "Entity/Game/ShopData/RedeemItem.pb.h"
#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "asset_mgr/SimpleProtobufHolder.inl"
#include "utility/Logger.h"

namespace qorv::asset_mgr {

using namespace pb::entity::game::shop_data;
namespace common = pb::entity::common;

template class SimpleProtobufHolder<ShopItem_All>;
template class SimpleProtobufHolder<RedeemItem_All>;

bool ShopItemInfoManager::load(const std::string& path) {
    if (!SimpleProtobufHolder::load(path)) return false;
    for (const auto& item : message().items()) {
        // Hidden items stay out of both lists, but lookups by class ID still find them, so their
        // prices and names remain available.
        if (item.is_hidden()) continue;
        if (item.shop_item_type() == common::ShopItemType::Prop) propClassIds.push_back(item.item_class_id());
        if (item.shop_item_type() == common::ShopItemType::Pack) packClassIds.push_back(item.item_class_id());
    }
    return true;
}

const ShopItemInfoManager::Information* ShopItemInfoManager::informationForClassId(std::uint32_t itemClassId) const {
    const auto* item = findRecord(message().items(), &Information::item_class_id, itemClassId);
    if (!item) LOG_WARNING("Can't find shop item for class id:%u", itemClassId);
    return item;
}

std::uint32_t ShopItemInfoManager::priceOf(const Information& item) {
    return item.is_on_sale() ? item.on_sale_price() : item.price();
}

// A result of 0 can mean that the item is missing or that it is sold in another currency: an item
// for 30 coins costs 0 diamonds here.
std::uint32_t ShopItemInfoManager::priceIn(int currency, std::uint32_t itemClassId) const {
    const auto* item = informationForClassId(itemClassId);
    return item && item->currency_type() == currency ? priceOf(*item) : 0;
}

std::uint32_t ShopItemInfoManager::diamondForClassId(std::uint32_t itemClassId) const {
    return priceIn(common::DIAMOND, itemClassId);
}

std::uint32_t ShopItemInfoManager::coinForClassId(std::uint32_t itemClassId) const {
    return priceIn(common::COIN, itemClassId);
}

std::string ShopItemInfoManager::nameForClassId(std::uint32_t itemClassId) const {
    const auto* item = informationForClassId(itemClassId);
    return item ? item->item_name() : std::string();
}

bool RedeemItems::isExists(std::uint32_t itemClassId) const {
    return findRecord(message().items(), &RedeemItem_Information::item_class_id, itemClassId) != nullptr;
}

}  // namespace qorv::asset_mgr
