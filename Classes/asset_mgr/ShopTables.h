// What the shop sells, and what can be redeemed.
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

    /// Null, with a warning, when the shop does not know it.
    const Information* informationForClassId(std::uint32_t itemClassId) const;
    /// What it costs now, in its own currency.
    static std::uint32_t priceOf(const Information& item);
    /// The same by class; 0 when it is not sold for diamonds.
    std::uint32_t diamondForClassId(std::uint32_t itemClassId) const;
    std::uint32_t coinForClassId(std::uint32_t itemClassId) const;
    std::string nameForClassId(std::uint32_t itemClassId) const;
    bool load(const std::string& path) override;

    // What the shop shows, without the hidden ones.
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
