#pragma once
#include <cstdint>
#include <optional>

#include "control/Icons.h"

namespace qorv::pb::entity::game::shop_data {
class ShopItem_Information;
}

namespace qorv::control {

/// Mixin for rows, cards and popups that show the price of an item. During a sale, they show both the sale price and
/// the original price. The layout needs the timelines (animations) "normal" and "promotion_normal". After setting the
/// price, the subclass must play the timeline that `priceTimeline` returns.
class PriceLabels {
protected:
    template <class Self>
    static void bindPrice(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(normalPriceLabel_), LAYOUT_MEMBER(normalPriceIcon_),
                         LAYOUT_MEMBER(promotionPriceLabel_), LAYOUT_MEMBER(promotionPriceIcon_),
                         LAYOUT_MEMBER(originPriceLabel_), LAYOUT_MEMBER(originPriceIcon_)});
        binding.template widgetClasses<CurrencyIcon>();
    }
    void initPrice();
    /// Shows a price with thousands separators. The markets use this function, because their prices are high.
    void showPrice(int currencyType, std::uint32_t price, std::optional<std::uint32_t> salePrice);
    /// Shows the price of a shop item, without thousands separators.
    void showShopItemPrice(const pb::entity::game::shop_data::ShopItem_Information& item);
    bool isOnSale() const { return isOnSale_; }
    const char* priceTimeline() const { return isOnSale_ ? "promotion_normal" : "normal"; }

private:
    using AmountSetter = void (*)(engine::TextLabel* label, std::uint32_t amount);
    void showPrices(AmountSetter setAmount, int currencyType, std::uint32_t price,
                    std::optional<std::uint32_t> salePrice);

    bool isOnSale_ = false;
    Owned<engine::TextLabel> normalPriceLabel_, promotionPriceLabel_, originPriceLabel_;
    Owned<CurrencyIcon> normalPriceIcon_, promotionPriceIcon_, originPriceIcon_;
};

}  // namespace qorv::control
