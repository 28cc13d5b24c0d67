#pragma once
#include <cstdint>
#include <optional>

#include "control/Icons.h"

namespace qorv::pb::entity::game::shop_data {
class ShopItem_Information;
}

namespace qorv::control {

/// Mixin for rows, cards and popups that show the price of an item. During a sale, they show both the sale price and
/// the original price. The layout needs the timelines "normal" and "promotion_normal". After setting the price, the
/// subclass must run the timeline that `priceTimeline` returns.
class PriceBlock {
protected:
    template <class Self>
    static void bindPrice(Binding<Self>& b) {
        b.members({{"normalPriceLabel_", &PriceBlock::normalPriceLabel_},
                   {"normalPriceIcon_", &PriceBlock::normalPriceIcon_},
                   {"promotionPriceLabel_", &PriceBlock::promotionPriceLabel_},
                   {"promotionPriceIcon_", &PriceBlock::promotionPriceIcon_},
                   {"originPriceLabel_", &PriceBlock::originPriceLabel_},
                   {"originPriceIcon_", &PriceBlock::originPriceIcon_}});
        b.template embeds<CurrencyIcon>();
    }
    void finishPrice();
    /// Shows a price with thousands separators. The markets use this function, because their prices are high.
    void showPrice(int currencyType, std::uint32_t price, std::optional<std::uint32_t> salePrice);
    /// Shows the price of a shop item, without thousands separators.
    void showPriceOf(const pb::entity::game::shop_data::ShopItem_Information& item);
    bool isOnSale() const { return isOnSale_; }
    const char* priceTimeline() const { return isOnSale_ ? "promotion_normal" : "normal"; }

private:
    using Write = void (*)(engine::TextLabel* label, const std::uint32_t& number, const std::string& prefix,
                           const std::string& suffix);
    void show(Write write, int currencyType, std::uint32_t price, std::optional<std::uint32_t> salePrice);

    bool isOnSale_ = false;
    Owned<engine::TextLabel> normalPriceLabel_, promotionPriceLabel_, originPriceLabel_;
    Owned<CurrencyIcon> normalPriceIcon_, promotionPriceIcon_, originPriceIcon_;
};

}  // namespace qorv::control
