// What a thing costs: its price, or the lower one of a sale with the usual one beside it.
#pragma once
#include <cstdint>
#include <optional>

#include "control/Icons.h"

namespace qorv::pb::entity::game::shop_data {
class ShopItem_Information;
}

namespace qorv::control {

/// A further base of rows, cards and popups. Their layout has the labels and icons of both, under these names, and the
/// timelines "normal" and "promotion_normal", of which they run the one that `priceTimeline` names.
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
    /// In the markets, where prices are high: with grouped thousands.
    void showPrice(int currencyType, std::uint32_t price, std::optional<std::uint32_t> salePrice);
    /// In the shop.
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
