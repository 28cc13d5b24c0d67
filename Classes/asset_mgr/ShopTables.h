// Game-data tables of shop items and redeemable items.
#pragma once
#include "asset_mgr/Table.h"

namespace qorv::pb::entity::game::shop_data {
class RedeemItem_All;
class ShopItem_All;
class ShopItem_Information;
}  // namespace qorv::pb::entity::game::shop_data

namespace qorv::asset_mgr {

class ShopItemInfoManager : public Table<ShopItemInfoManager>,
                            public SimpleProtobufHolder<pb::entity::game::shop_data::ShopItem_All> {
public:
    using Information = pb::entity::game::shop_data::ShopItem_Information;
    static constexpr auto kPath = "%s/information/item/shop_items.bin";

    /// Returns null and logs a warning if the shop doesn't sell the item.
    const Information* informationForClassId(std::uint32_t itemClassId) const;
    /// Returns the current price, including any discount, in the item's own currency.
    static std::uint32_t priceOf(const Information& item);
    /// Returns the price in diamonds, or 0 if the item isn't sold for diamonds. `coinForClassId` does the same for
    /// coins.
    std::uint32_t diamondForClassId(std::uint32_t itemClassId) const;
    std::uint32_t coinForClassId(std::uint32_t itemClassId) const;
    std::string nameForClassId(std::uint32_t itemClassId) const;
    bool load(const std::string& path) override;

    // IDs of the items that the shop shows. Hidden items are not included.
    std::vector<std::uint32_t> propClassIds;
    std::vector<std::uint32_t> packClassIds;

private:
    std::uint32_t priceIn(int currency, std::uint32_t itemClassId) const;
};

class RedeemItems : public Table<RedeemItems>,
                    public SimpleProtobufHolder<pb::entity::game::shop_data::RedeemItem_All> {
public:
    static constexpr auto kPath = "%s/information/item/redeem_items.bin";
    bool isExists(std::uint32_t itemClassId) const;
};

}  // namespace qorv::asset_mgr
